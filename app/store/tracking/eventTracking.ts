import {
  BranchModule,
  FacebookModule,
  FirebaseAnalytics,
  IntercomModule,
  NativeEventTrackingModule,
  SkygearModule,
} from '../../../device/reports/tracking'
import { store } from '../currentStore'
import { inBackground } from '../inBackground'

export type TrackingAttributes = Readonly<Record<string, unknown>>

export interface TrackedUserInfo {
  name?: string
  firstName?: string
  lastName?: string
  username?: string
  email?: string
  campaign?: string
  channel?: string
  campaignTags?: string
}

/** One bit for each sink. Join them with `|`; take one out of `targetAll` with `^`. */
export const {
  targetIntercom,
  targetBranchIO,
  targetFacebook,
  targetFirebase,
  targetSkygear,
  targetAll,
  targetDefault,
} = NativeEventTrackingModule

/** Two of the sinks take texts and numbers only. */
export function normalizeTrackingAttributes(attributes: TrackingAttributes): Record<string, string | number> {
  const normalize = (value: unknown) =>
    typeof value === 'number' || typeof value === 'boolean' ? Number(value) : String(value ?? 'unspecified')
  return Object.fromEntries(Object.entries(attributes).map(([name, value]) => [name, normalize(value)]))
}

/** Leaves out the members that hold nothing. */
export function known<Members extends object>(members: Members) {
  const entries = Object.entries(members).filter(
    ([, value]) => value !== null && value !== undefined && value !== '',
  )
  return Object.fromEntries(entries) as { [Name in keyof Members]?: NonNullable<Members[Name]> }
}

function whoAndWhere(): TrackingAttributes {
  const { privUser, geolocation } = store.getState()
  const position = geolocation.lastKnownGeolocation
  return known({
    user_id: privUser._id,
    geo_location_latitude: position?.lat,
    geo_location_longitude: position?.lng,
  })
}

/** The sinks of `target` that the person has not switched off. */
function allowed(target: number): number {
  const { trackIntercom, trackFacebook, trackFirebase, trackSkygear } = store.getState().privUser
  const refused =
    (trackIntercom ? 0 : targetIntercom) |
    (trackFacebook ? 0 : targetFacebook) |
    (trackFirebase ? 0 : targetFirebase) |
    (trackSkygear ? 0 : targetSkygear)
  return target & ~refused
}

const SINKS: [bit: number, send: (name: string, attributes: TrackingAttributes) => unknown][] = [
  [targetIntercom, (name, attributes) => IntercomModule.trackEvent(name, attributes)],
  [targetBranchIO, (name, attributes) => BranchModule.userCompletedAction(name, attributes)],
  [
    targetFacebook,
    (name, attributes) => FacebookModule.tagEvent(name, normalizeTrackingAttributes(attributes)),
  ],
  [targetSkygear, (name, attributes) => SkygearModule.tagEvent(name, { ...attributes, ...whoAndWhere() })],
  [
    targetFirebase,
    (name, attributes) => FirebaseAnalytics.tagEvent(name, normalizeTrackingAttributes(attributes)),
  ],
]

function tagEvent(name: string, attributes: TrackingAttributes = {}, target: number = targetDefault): void {
  for (const [bit, send] of SINKS) {
    if (allowed(target & bit)) inBackground(() => send(name, attributes))
  }
}

function tagScreen(name: string, target: number = targetDefault): void {
  if (allowed(target & targetIntercom)) inBackground(() => IntercomModule.trackScreen(name))
}

function tagABTestCase(
  name: string,
  attributes: TrackingAttributes = {},
  target: number = targetSkygear,
): void {
  tagEvent(name, attributes, target & (targetSkygear | targetFacebook))
}

async function initUser({ userId, userInfo }: { userId: string; userInfo: TrackedUserInfo }): Promise<void> {
  const { name, email, username: _, ...custom } = userInfo
  const custom_attributes = Object.keys(custom).length > 0 ? custom : undefined
  await Promise.all([
    BranchModule.setIdentity(userId, userInfo),
    allowed(targetIntercom) &&
      IntercomModule.registerUser(userId, known({ userId, name, email, custom_attributes })),
    allowed(targetFacebook) && FacebookModule.setUser(userId, userInfo),
  ])
}

const PRICE_BOUNDS = [5, 10, 20, 30, 50, 100, 150, 200, 300, 500]

/** Events carry a price as its bucket, such as "10 - 19.99". */
export function formatPriceForEventTracking(price: number | string | null | undefined): string | undefined {
  const amount = Number.parseFloat(String(price))
  if (Number.isNaN(amount)) return undefined
  const low = PRICE_BOUNDS.filter((bound) => bound <= amount).at(-1)
  const high = PRICE_BOUNDS.find((bound) => bound > amount)
  if (low === undefined) return `< ${high}`
  return high === undefined ? `>= ${low}` : `${low} - ${(high - 0.01).toFixed(2)}`
}

/**
 * The one place where analytics leave the app: a sink that the person has switched off learns nothing. Screens
 * and actions go through `trackEventAction`, which waits until those choices are known.
 */
export const EventTracking = { initUser, tagEvent, tagScreen, tagABTestCase }
