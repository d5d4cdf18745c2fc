import { TolvaneApplication } from '../../../device/phone/application'
import { OrientationModule } from '../../../device/screen/orientation'
import type { ActionTypes } from '../actionTypes'
import { type DeviceSettings, readSettings } from '../appLevel/deviceSettings'
import { inBackground } from '../inBackground'
import { type CampaignAndChannel, storage } from './storage'

/** What the device remembers and knows at a launch. Several slices take their share of it. */
export interface LaunchSettings {
  now: number
  /** Launches and returns to the foreground, this one included. */
  numberOfAppSessions: number
  isFirstTimeLaunchApp: boolean
  firstTimeLaunchAppTimestamp: number
  showedAutoSortOverlay: boolean
  showedProductListSwitchOverlay: boolean
  userDidChangeNewFeedSortOrder: boolean
  numberOfSellItemPageSeen: number
  orientation: string
  facebook: CampaignAndChannel
  systemCountryIso: string
  simCountryIso: string
  preferredLanguages: readonly string[]
  /** The settings that somebody has chosen. */
  settings: Partial<DeviceSettings>
}

declare module '../action' {
  interface Actions {
    [ActionTypes.LOAD_APP_OPTIONS_SETTINGS]: { result: LaunchSettings }
  }
}

async function countLaunch(now: number) {
  const [earlierSessions, firstLaunch] = await Promise.all([
    storage.getNumberOfAppSessions(),
    storage.getFirstTimeLaunchAppAtTimestamp(),
  ])
  const numberOfAppSessions = earlierSessions + 1
  inBackground(() => storage.setNumberOfAppSessions(numberOfAppSessions))
  if (!firstLaunch) inBackground(() => storage.setFirstTimeLaunchAppAtTimerstamp(now))
  return {
    numberOfAppSessions,
    isFirstTimeLaunchApp: !firstLaunch,
    firstTimeLaunchAppTimestamp: firstLaunch || now,
  }
}

/** `Promise.all` for named members. */
async function allOf<Reads extends object>(reads: Reads) {
  const entries = await Promise.all(Object.entries(reads).map(async ([name, read]) => [name, await read]))
  return Object.fromEntries(entries) as { [Name in keyof Reads]: Awaited<Reads[Name]> }
}

/** Reads everything side by side, and counts one more launch. */
export async function loadLaunchSettings(): Promise<LaunchSettings> {
  const now = Date.now()
  const { launch, screen, countries, ...others } = await allOf({
    launch: countLaunch(now),
    screen: OrientationModule.getOrientation(),
    countries: TolvaneApplication.getCountryCodeInfo(),
    showedAutoSortOverlay: storage.getShowedAutoSortOverlay(),
    showedProductListSwitchOverlay: storage.getShowedProductListSwitchOverlay(),
    userDidChangeNewFeedSortOrder: storage.getUserDidChangeNewFeedSortOrder(),
    numberOfSellItemPageSeen: storage.getNumberOfSellItemPageSeen(),
    facebook: storage.getFacebookCampaignAndChannel(),
    preferredLanguages: TolvaneApplication.getPreferredLanguages(),
    settings: readSettings(),
  })
  return { now, ...launch, ...screen, ...countries, ...others }
}
