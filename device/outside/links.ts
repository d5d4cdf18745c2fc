import { isWebAddress, parseAddress, returnOf } from '../core/address'
import { deviceEvents, deviceState, facility, recordCall } from '../core/facility'
import { ignore } from '../core/settling'
import { type NotificationData, notifications } from '../notifications/system/notifications'
import { outside } from './system/outside'

export interface UriRecord {
  uri: string
  query: Record<string, string>
  pathname: string
}

const TEXT_PARAMS = [
  'shareId',
  'token',
  'invited_by',
  'tolvane_type',
  '$canonical_identifier',
  '~campaign',
  '~channel',
] as const
const FLAG_PARAMS = ['isExplicitShare', 'tolvane_chat', 'tolvane_mutual_aid'] as const

export type DeepLinkParams = Partial<
  Record<(typeof TEXT_PARAMS)[number], string> &
    Record<(typeof FLAG_PARAMS)[number], boolean> & { '~tags': string[] }
>

interface Link {
  record: UriRecord | null
  params: DeepLinkParams | null
  /** What a page of PayPal has led back with. */
  returned?: Record<string, string>
}

function paramsOf(fragment: Record<string, string>) {
  const params: DeepLinkParams = {}
  for (const name of TEXT_PARAMS) if (fragment[name]) params[name] = fragment[name]
  for (const name of FLAG_PARAMS) if (fragment[name]) params[name] = fragment[name] === 'true'
  if (fragment['~tags']) params['~tags'] = fragment['~tags'].split(',')
  return Object.keys(params).length > 0 ? params : null
}

/**
 * Nothing is to be opened for the bare root, nor for an address that ends a visit to the browser: the visit itself
 * waits for that. A browser that has lost the visit brings its end in the fragment.
 */
function parseLink(address: string): Link {
  const { host, path, query, fragment } = parseAddress(address)
  const end = fragment.return ?? address
  if (returnOf(end)) return { record: null, params: null, returned: parseAddress(end).query }
  const pathname = path || '/'
  const isRoot = (isWebAddress(address) || !host) && pathname === '/' && Object.keys(query).length === 0
  return {
    record: isRoot ? null : { uri: address.replace(/#.*/s, ''), query, pathname },
    params: paramsOf(fragment),
  }
}

const launchLink = deviceState(async () => parseLink((await outside.launchLink().catch(ignore)) ?? ''))

/** What has replaced the members of the launch link since. */
const later = deviceState((): Partial<Link> => ({}))

const currentLink = async (): Promise<Link> => {
  const changes = { ...later() }
  return { ...(await launchLink()), ...changes }
}

/** The events of `TolvaneApplication`: all that reaches the running app from outside. */
export const applicationEvents = deviceEvents<{
  uriOpened: [UriRecord]
  deepLinkParamsReceived: [Record<string, never>]
  clickedNotification: [NotificationData]
  verificationCodeDidReceive: [code: string]
}>(({ emit }) => {
  outside.watchLinks(receiveLink)
  notifications.watchTaps((data) => emit('clickedNotification', data))
})

export function receiveLink(address: string) {
  const { record, params, returned } = parseLink(address)
  if (returned) later().returned = returned
  if (!record && !params) return
  // Kept like the launch link, since the app may not be ready to open it.
  Object.assign(later(), { record, params })
  if (record) applicationEvents.emit('uriOpened', record)
  if (params) applicationEvents.emit('deepLinkParamsReceived', {})
}

export const getLastOpenUriDict = async () => (await currentLink()).record

export function clearLastOpenUriDict() {
  later().record = null
  outside.forgetLink()
}

/** What the latest visit to PayPal led back with, which may have ended while nobody waited for it. */
export async function takeReturn() {
  const { returned = {} } = await currentLink()
  later().returned = {}
  return returned
}

export const BranchModule = facility('BranchModule', {
  getLastParams: async () => (await currentLink()).params,
  clearLastParams() {
    later().params = null
  },
  setIdentity: async (userId: string, info?: object) =>
    recordCall('BranchModule', 'setIdentity', { userId, info }),
  userCompletedAction: (name: string, attributes?: object) =>
    recordCall('BranchModule', 'userCompletedAction', { name, attributes }),
  logout: () => recordCall('BranchModule', 'logout'),
})
