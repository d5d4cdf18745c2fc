import type { ImageSourcePropType } from 'react-native'
import { NO_ID, type TypedId } from '../../contract/values'
import { isWebAddress } from '../core/address'
import { deviceState, facility, recordCall } from '../core/facility'
import { md5Hex } from '../core/ids'
import { ignore } from '../core/settling'
import { copyText, copyTextWithoutToast } from '../outside/clipboard'
import { applicationEvents, clearLastOpenUriDict, getLastOpenUriDict } from '../outside/links'
import { outside } from '../outside/system/outside'
import { afterTap, dismissActionSheet } from '../overlays/dialogs'
import { networkCountry } from '../places/geo'
import { deleteDefaultRealm } from '../storage/realm'
import { fileSystem } from '../storage/system/files'
import { platform } from './platform'
import { facts } from './system/facts'

const activeChat = deviceState((): { typedId?: TypedId } => ({}))

export const TolvaneApplication = facility('TolvaneApplication', {
  EVENT_URI_OPENED: 'uriOpened',
  EVENT_DEEP_LINK_PARAMS_RECEIVED: 'deepLinkParamsReceived',
  EVENT_CLICKED_NOTIFICATION: 'clickedNotification',
  EVENT_VERIFICATION_CODE_DID_RECEIVE: 'verificationCodeDidReceive',
  addListener: applicationEvents.addListener,

  getLastOpenUriDict,
  clearLastOpenUriDict,
  copyText,
  copyTextWithoutToast,
  dismissActionSheet,
  deleteDefaultRealm,

  /** Replaces an earlier download of that name. Resolves with nothing when it failed. */
  async downloadImage(url: string, fileName: string) {
    if (!url || !fileName) throw new Error('Invalid url and file name')
    return isWebAddress(url) ? fileSystem.download(md5Hex(fileName), url).catch(ignore) : undefined
  },
  /** Like `downloadImage`, for a picture that came with the app: on a phone it has no address on the web. */
  unpackImage: (picture: ImageSourcePropType, fileName: string) =>
    fileSystem.unpack(md5Hex(fileName), picture).catch(ignore),
  getStatusBarHeight: (callback: (devicePixels: number) => void) =>
    callback(platform.OS === 'ios' ? 0 : facts.statusBarHeight()),

  /** Notifications of this chat are held back while the app is in front. */
  setActiveChatTypedId(typedId: TypedId) {
    activeChat().typedId = typedId
  },
  getActiveChatTypedId: () => activeChat().typedId,
  clearActiveChatTypedId() {
    activeChat().typedId = NO_ID
  },

  getCountryCodeInfo: async () => ({
    systemCountryIso: facts.region(),
    simCountryIso: (await facts.simCountry()) ?? networkCountry().code,
  }),
  getPreferredLanguages: async () => facts.languages(),
  checkIfAppsInstalled: async () => ({ ...(await outside.shareTargets()), copyLink: true, directChat: true }),

  isInStore: () => outside.isInStore(),
  goToStore: () => outside.openStore('update').catch(ignore),
  goToAppReview: () => afterTap(() => outside.openStore('review')).catch(ignore),
  async showStoreReviewDialog() {
    if (platform.OS === 'android') throw new Error('Not implemented')
    recordCall('TolvaneApplication', 'showStoreReviewDialog')
  },
  checkIfInAppRatingSupported: (): false | Promise<boolean> =>
    platform.OS === 'ios' && Promise.resolve(false),

  /** Where the device can read it, the code comes as `EVENT_VERIFICATION_CODE_DID_RECEIVE`. */
  startSmsRestriever() {
    outside
      .readSmsCode()
      .then((code) => code && applicationEvents.emit('verificationCodeDidReceive', code), ignore)
  },
})
