import type { LinkedKind } from '../../../contract/app'
import { parseAddress } from '../../../device/core/address'
import { BranchModule } from '../../../device/outside/links'
import { TolvaneApplication } from '../../../device/phone/application'
import { appConfig } from '../../config/appConfig'
import { resolveUniversalLink, resolveUniversalLinkAuth } from '../../data/functions/appFunctions'
import { getProductIdByWebName, queryTolvaneUserIdByWebName } from '../../data/road/recordOperations'
import { alertUnlessTold } from '../../data/road/telling'
import { alertAction } from '../../store/alerts/alertAction'
import { isLoggedIn } from '../../store/currentUser'
import { type OpenedUri, storage } from '../../store/storage/storage'
import { crashReporter } from '../../store/tracking/crashReporter'
import { openAttributionLink } from './attributionLinks'
import {
  type Opening,
  openDirectChat,
  openGroup,
  openGroupChat,
  openItemChat,
  openNothing,
  openProduct,
  openProfile,
} from './destinations'
import { openGroupByWebName } from './groupInvitations'
import { uriOpenMap, waitForLogin } from './linkHosts'

const OPENERS: Record<LinkedKind, (id: string) => Opening> = {
  topic: (id) => openItemChat(id, 'universal_link'),
  group_topic: (id) => openGroupChat(id, 'universal_link'),
  direct_topic: (id) => openDirectChat(id, 'universal_link'),
  product: openProduct,
  group: openGroup,
  user: openProfile,
}

export const DEAD_LINK = { mfKeyContent: 'interface.dead_link' } as const

/** Never fails: an alert tells of the failure, and nothing opens. */
export const openOrTell =
  (opening: Opening): Opening =>
  (dispatch) =>
    dispatch(opening).catch((failure) => {
      dispatch(alertUnlessTold(failure, DEAD_LINK))
      return false
    })

const inAppScheme = (target: string) => `${appConfig.appUriScheme}://${target}`

/** For addresses whose shape tells the app nothing, such as short links. */
const openResolved =
  (uri: string): Opening =>
  async (dispatch, getState) => {
    const resolve = isLoggedIn(getState()) ? resolveUniversalLinkAuth : resolveUniversalLink
    const { ok, parameters } = await dispatch(resolve(uri))
    if (parameters) return dispatch(openAttributionLink(parameters))
    if (!ok) return false
    const [kind, id] =
      ok.type_primary && ok._id_primary ? [ok.type_primary, ok._id_primary] : [ok.type, ok._id]
    return dispatch(OPENERS[kind]?.(id) ?? openNothing)
  }

const byWebName =
  (findId: typeof getProductIdByWebName, open: (id: string) => Opening) =>
  (webName: string): Opening =>
  async (dispatch) => {
    const id = await dispatch(findId(webName))
    return id ? dispatch(open(id)) : false
  }

/** The first shape that fits a path counts; what it captures is a web name. */
const WEB_PATHS: [shape: RegExp, open: (webName: string) => Opening][] = [
  [/\/i\/([^/]+)\/?$/, byWebName(getProductIdByWebName, openProduct)],
  [/\/groups\/([^/]+)\/?$/, openGroupByWebName],
  [/^\/([^/]+)\/?$/, byWebName(queryTolvaneUserIdByWebName, openProfile)],
]

const SEARCH_PATH = /(?<!\/i)\/search\/?$/

/** Mails link to chats, which only their members can open. In a browser the person often has to log in first. */
const CHAT_PATH = /\/open\/\w*topic\//

const openWebLink =
  (uri: string): Opening =>
  async (dispatch, getState) => {
    const { path, query } = parseAddress(uri)
    if (CHAT_PATH.test(path) && !isLoggedIn(getState())) return dispatch(waitForLogin({ uri, query }))
    if (query.v_ms_eid) return dispatch(openUri({ uri: inAppScheme(query.v_ms_eid) }))
    if (query.v_ms_action === 'search' || SEARCH_PATH.test(path))
      return dispatch(openUri({ uri: inAppScheme(`search${path}`), query }))
    if (query.v_ms_action) return dispatch(openUri({ uri: inAppScheme(query.v_ms_action), query }))
    const [shape, open] = WEB_PATHS.find(([shape]) => shape.test(path)) ?? []
    const isOpened = open && (await dispatch(open(shape?.exec(path)?.[1] ?? '')))
    return isOpened || dispatch(openResolved(uri))
  }

const isOurWebAddress = (uri: string) =>
  [appConfig.universalLinkRootUrl, appConfig.branchRootUrl].some((root) => uri.startsWith(root))

/** Opens an address of the app's scheme or of its web site. Any other opens nothing. */
export function openUri({ uri = '', query }: OpenedUri): Opening {
  if (isOurWebAddress(uri)) return openWebLink(uri)
  const address = parseAddress(uri)
  const host = address.scheme === appConfig.appUriScheme ? uriOpenMap.get(address.host) : undefined
  return host?.({ uri, pathname: address.path, query: { ...address.query, ...query } }) ?? openNothing
}

/**
 * Opens the link that the device holds, from the launch or from later, and makes the device forget it. The
 * person is told when what it names is not there.
 */
export const openWaitingLink = ({ withAddress = true } = {}): Opening =>
  openOrTell(async (dispatch) => {
    const reading = Promise.all([TolvaneApplication.getLastOpenUriDict(), BranchModule.getLastParams()])
    // The link is forgotten at once: one with both an address and parameters is announced twice, and must open once.
    BranchModule.clearLastParams()
    TolvaneApplication.clearLastOpenUriDict()
    const [address, params] = await reading
    const record = withAddress ? address : null
    let failure: unknown
    const attempt = (step: string, opening: Opening) =>
      dispatch(opening).catch((error) => {
        failure = error
        crashReporter.captureExceptionWithLineTag(error, `TolvaneAppAll#${step} reject`)
      })
    if (params && (await attempt('_handleDeepLinkParamsIfNeeded', openAttributionLink(params)))) return true
    if (record && (await attempt('_handleUniversalLink', openUri(record)))) return true
    if (failure) throw failure
    const namesSomething = params?.shareId || (record && (record.pathname !== '/' || record.query.v_ms_eid))
    if (namesSomething) throw new Error('Nothing is there')
    return false
  })

/** Goes on with the link that had to wait for a login or for the profile. */
export const resumeLink = (): Opening => async (dispatch) => {
  const kept = await storage.getLastOpenUriBeforeLogin()
  await storage.resetLastOpenUriBeforeLogin()
  if (!kept.uri) return dispatch(openWaitingLink())
  const isOpened = await dispatch(openUri(kept))
  if (!isOpened) dispatch(alertAction.ok(DEAD_LINK))
  return isOpened
}
