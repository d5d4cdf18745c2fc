import type { LatLng, TypedId } from '../../../contract/values'
import { KeyValueStore } from '../../../device/storage/keyValue'
import { DEVICE_SETTINGS } from '../appLevel/deviceSettings'
import type { GeolocationSource, LocatedAddress } from '../appLevel/geolocation'
import { REMOTE_OPTIONS } from '../appLevel/options'
import { type Cases, HI_BUTTON_CASES, pickRandomCase, RADAR_CASES } from '../vocabulary/abCases'
import { STORAGE_PRIV_USER_KEY } from './storageKeys'
import {
  accessors,
  accessorsOf,
  COUNT,
  DATE,
  FLAG,
  json,
  MARK,
  NUMBER,
  storedValue,
  text,
} from './storedValue'

// Every key and the form of every value is fixed here: later versions must read what earlier ones wrote.

export const MAX_SIZE_FOR_STORAGE_GEOLOCATION_DETAILED_LOCATION_LIST = 2000

export interface CachedGeolocation {
  location: LatLng
  cachedAt: Date
  source: GeolocationSource
}

export interface ProductViewHistory {
  productTypedId: TypedId<'product'>
  viewedAtTimestamp: number
  isMyProduct: boolean
}

export interface JoinChatInvitation {
  invitedByTypedId?: TypedId<'tolvane_user'>
  token: string
  topicTypedId: TypedId<'topic'>
}

export interface OpenedUri {
  uri?: string
  query?: Record<string, string>
}

export interface CampaignAndChannel {
  campaign: string | null
  channel: string | null
}

export interface Attribution extends CampaignAndChannel {
  campaignTags: string | null
}

const TEXT = text()

const OLD_PROFILE_KEY = 'profile:key'
const PROFILE_PIC_KEY = 'profilePic:key'
const PROFILE_COVER_PIC_KEY = 'profileCoverPic:key'
const oldProfile = storedValue(OLD_PROFILE_KEY, json<{ _id?: string; display_full_name?: string }>({}))
const profileId = storedValue('profileId:key', TEXT)
const profileName = storedValue('profileDisplayFullname:key', TEXT)
const filterDistance = storedValue('profile:filterDistance:key', NUMBER)

const account = {
  getProfileId: async () => (await profileId.get()) ?? (await oldProfile.get())._id ?? null,
  setProfileId: profileId.set,
  getProfileDisplayFullName: async () =>
    (await profileName.get()) ?? (await oldProfile.get()).display_full_name ?? null,
  setProfileDisplayFullName: profileName.set,
  ...accessors('getProfilePic', 'setProfilePic', PROFILE_PIC_KEY, TEXT),
  ...accessors('getProfileCoverPic', 'setProfileCoverPic', PROFILE_COVER_PIC_KEY, TEXT),
  async getProfileFilterDistance() {
    const distance = await filterDistance.get()
    return distance !== null && distance > 0 ? distance : null
  },
  async setProfileFilterDistance(distance: number | null) {
    if (distance === null) await filterDistance.remove()
    else if (distance > 0) await filterDistance.set(distance)
  },
  setCurrentUsername: storedValue('currentUsername:key', TEXT).set,
  ...accessors('getCurrentCountryCode', 'setCurrentCountryCode', 'currentCountryCode:key', TEXT),
  ...accessors(
    'getLoggedOutIntercomOnce',
    'setLoggedOutIntercomOnce',
    'STORAGE_ET_LOGGED_OUT_INTERCOM_ONCE',
    MARK,
  ),
  removeCurrentProfile: () =>
    KeyValueStore.multiRemove([
      OLD_PROFILE_KEY,
      PROFILE_PIC_KEY,
      PROFILE_COVER_PIC_KEY,
      STORAGE_PRIV_USER_KEY,
    ]),
}

const {
  abTestSignupStep,
  abTestDirectChatBtnActionType,
  iapProductPromotionLocations,
  personalizedFeedEnabled,
  ...namedAlike
} = REMOTE_OPTIONS

const remoteOptions = {
  ...accessorsOf(namedAlike),
  ...accessorsOf({
    ABTestSignupStep: abTestSignupStep,
    ABTestDirectChatBtnActionType: abTestDirectChatBtnActionType,
    IAPProductPromotionLocation: iapProductPromotionLocations,
    PersonalizedFeedEnabledOption: personalizedFeedEnabled,
  }),
}

const hasFilterDefaults = storedValue('filterDefaultValueExists:key', TEXT)

const settings = {
  ...accessorsOf(DEVICE_SETTINGS),
  ...accessors(
    'getCameraLastSelectedFlashMode',
    'setCameraLastSelectedFlashMode',
    'cameraLastSelectedFlashMode',
    NUMBER,
  ),
  ...accessors(
    'getUserDidChangeNewFeedSortOrder',
    'setUserDidChangeNewFeedSortOrder',
    'STORAGE_USER_DID_CHANGE_NEW_FEED_SORT_ORDER',
    MARK,
  ),
  ...accessors('getFilterStartPrice', 'setFilterStartPrice', 'filterStartPrice:key', COUNT),
  ...accessors('getFilterEndPrice', 'setFilterEndPrice', 'filterEndPrice:key', COUNT),
  async setFilterDefaultValues(): Promise<void> {
    if (await hasFilterDefaults.get()) return
    await Promise.all([settings.setFilterStartPrice(0), settings.setFilterEndPrice(9999)])
    await hasFilterDefaults.set('1')
  },
}

const lastGeolocation = storedValue(
  'geo_location:cache',
  json<{ location: LatLng; cachedAt: string; source?: GeolocationSource }, null>(null),
)
const detailedLocations = storedValue(
  'STORAGE_GEOLOCATION_DETAILED_LOCATION_LIST',
  json<LocatedAddress[]>([]),
)

const locations = {
  ...accessors('getCachedCountryCodeByGPS', 'cacheCountryCodeByGPS', 'countryCode:cache', TEXT),
  cacheLastKnownGeolocation: (location: LatLng, { source }: { source: GeolocationSource }) =>
    lastGeolocation.set({ location, cachedAt: new Date().toISOString(), source }),
  async getCachedLastKnownGeolocation(): Promise<CachedGeolocation | null> {
    const cached = await lastGeolocation.get()
    return cached && { ...cached, cachedAt: new Date(cached.cachedAt), source: cached.source ?? 'device' }
  },
  getDetailedLocationList: detailedLocations.get,
  setDetailedLocationList: (list: LocatedAddress[]) =>
    detailedLocations.set(list.slice(-MAX_SIZE_FOR_STORAGE_GEOLOCATION_DETAILED_LOCATION_LIST)),
}

const appVersions = storedValue('appVersionsHistory', json<string[]>([]))

const counters = {
  ...accessors('getNumberOfAppSessions', 'setNumberOfAppSessions', 'app_sessions:number', COUNT),
  ...accessors(
    'getFirstTimeLaunchAppAtTimestamp',
    'setFirstTimeLaunchAppAtTimerstamp',
    'firstTimeLaunchAppAt',
    COUNT,
  ),
  ...accessors(
    'getNumberOfSellItemPageSeen',
    'setNumberOfSellItemPageSeen',
    'sell_item:number_of_seen',
    COUNT,
  ),
  // Whatever its name says, this getter reads the launch count of the rate-the-app prompt.
  ...accessors(
    'getNumberOfSellItemPageSeenForRateAtStoreDialog',
    'setNumberOfAppSessionsForRateAtStoreDialog',
    'STORAGE_NUMBER_OF_APP_SESSIONS_FOR_RATE_AT_STORE_DIALOG',
    COUNT,
  ),
  ...accessors(
    'getMessageSentCountForRateAtStoreDialog',
    'setMessageSentCountForRateAtStoreDialog',
    'STORAGE_MESSAGE_SENT_COUNT_FOR_RATE_AT_STORE_DIALOG',
    COUNT,
  ),
  ...accessors('getStorageLastActiveDate', 'setStorageLastActiveDate', 'STORAGE_LAST_ACTIVE_DATE', DATE),
  ...accessors(
    'getNPSLastSubmittedDateTimestamp',
    'setNPSLastSubmittedDateTimestamp',
    'STORAGE_NPS_LAST_SUBMITTED_DATE',
    NUMBER,
  ),
  ...accessors('getIsCleanInstall', 'setIsCleanInstall', 'isCleanInstall', {
    decode: (stored) => stored !== 'false',
    encode: FLAG.encode,
  }),
  getAppVersionsHistory: appVersions.get,
  addAppVersionsHistory: (version: string) =>
    appVersions.update((versions) => (versions.includes(version) ? versions : [...versions, version])),
}

const pushPermissionAskedOn = storedValue('push_notification:permission:last_asked_date', TEXT)

function today(): string {
  const now = new Date()
  return `${now.getFullYear()}-${now.getMonth() + 1}-${now.getDate()}`
}

const hints = {
  markPushNotificationPermissionAskedForNow: () => pushPermissionAskedOn.set(today()),
  getPushNotificationPermissionAskedForToday: async () => (await pushPermissionAskedOn.get()) === today(),
  ...accessors(
    'getDoubleTappedToLikeProduct',
    'setDoubleTappedToLikeProduct',
    'doubleTappedToLikeProduct',
    MARK,
  ),
  ...accessors(
    'getShowedProductListSwitchOverlay',
    'setShowedProductListSwitchOverlay',
    'productListSwitch:overlay:showed',
    FLAG,
  ),
  ...accessors('getShowedAutoSortOverlay', 'setShowedAutoSortOverlay', 'autoSort:overlay:showed', FLAG),
  ...accessors(
    'getTeamPlaceHolderIsDismiss',
    'setTeamPlaceHolderIsDismiss',
    'STORAGE_PRODUCT_LIST_TEAM_PLACEHOLDER_DISMISS',
    FLAG,
  ),
}

const joinChat = storedValue('STORAGE_JOIN_CHAT_AFTER_SIGNUP', json<JoinChatInvitation, null>(null))
const joinGroup = storedValue('joinGroupAfterSignup_v2', TEXT)
const lastOpenUri = storedValue('lastOpenUriBeforeLogin', json<OpenedUri>({}))

const afterSignup = {
  getJoinChatAfterSignup: joinChat.get,
  setJoinChatAfterSignup: joinChat.set,
  removeJoinChatAfterSignup: joinChat.remove,
  getJoinGroupAfterSignup: joinGroup.get,
  setJoinGroupAfterSignup: joinGroup.set,
  removeJoinGroupAfterSignup: joinGroup.remove,
  getLastOpenUriBeforeLogin: lastOpenUri.get,
  setLastOpenUriBeforeLogin: lastOpenUri.set,
  resetLastOpenUriBeforeLogin: lastOpenUri.remove,
  ...accessors(
    'getFacebookCampaignAndChannel',
    'setFacebookCampaignAndChannel',
    'facebookCampaignChannel',
    json<CampaignAndChannel>({ campaign: null, channel: null }),
  ),
  ...accessors(
    'getBranchChannelCampaignAndTags',
    'setBranchChannelCampaignAndTags',
    'STORAGE_BRANCH_CHANNEL_CAMPAIGN_TAGS',
    json<Attribution>({ campaign: null, channel: null, campaignTags: null }),
  ),
}

const chatboxTexts = storedValue('chat:chatbox_text:map', json<Record<string, string>>({}))

const setChatboxTextWithTopicId = (persistenceKey: string, draft: string) =>
  chatboxTexts.update(({ [persistenceKey]: _, ...others }) =>
    draft ? { ...others, [persistenceKey]: draft } : others,
  )

const productViews = storedValue('viewHistory:product:new', json<ProductViewHistory[]>([]))

const addProductViewHistories = (added: ProductViewHistory[]) =>
  productViews.update((views) => [...views, ...added])

const isSameView = (a: ProductViewHistory, b: ProductViewHistory) =>
  a.productTypedId === b.productTypedId && a.viewedAtTimestamp === b.viewedAtTimestamp

const lists = {
  getChatboxTextMap: chatboxTexts.get,
  getChatboxTextWithTopicId: async (persistenceKey: string) =>
    (await chatboxTexts.get())[persistenceKey] ?? null,
  setChatboxTextWithTopicId,
  clearChatboxTextWithTopicId: (persistenceKey: string) => setChatboxTextWithTopicId(persistenceKey, ''),
  getProductViewHistories: productViews.get,
  addProductViewHistories,
  addProductViewHistory: (
    productTypedId: TypedId<'product'>,
    viewedAtTimestamp: number,
    isMyProduct: boolean,
  ) => addProductViewHistories([{ productTypedId, viewedAtTimestamp, isMyProduct }]),
  /** Forgets every view, or only those that were `sent`, so that one added during the upload stays. */
  removeProductHistories: (sent?: ProductViewHistory[]) =>
    productViews.update((views) =>
      sent ? views.filter((view) => !sent.some((one) => isSameView(one, view))) : [],
    ),
  ...accessors('getSavedContactsHash', 'setSavedContactsHash', 'savedContactsHash', TEXT),
  ...accessors('getSerializedReducerFriends', 'setSerializedReducerFriends', 'reducer:friends', TEXT),
}

/** A case is drawn once for each installation, and again only when the stored one is no longer offered. */
async function _getOrAssignABTest<Case extends string>(key: string, cases: Cases<Case>): Promise<Case> {
  let assigned = pickRandomCase(cases)
  await storedValue(key, TEXT).update((stored) => {
    assigned = cases.find((offered) => offered === stored) ?? assigned
    return assigned
  })
  return assigned
}

/** The app's road to the device's key-value store. */
export const storage = {
  ...account,
  ...remoteOptions,
  ...settings,
  ...locations,
  ...counters,
  ...hints,
  ...afterSignup,
  ...lists,
  getOrAssignAbTestHiButton: () => _getOrAssignABTest('STROAGE_AB_TEST_HI_CHAT_BUTTON', HI_BUTTON_CASES),
  getOrAssignAbTestRadar: () => _getOrAssignABTest('STORAGE_AB_TEST_RADAR_WITH_FIRST_INSTALL', RADAR_CASES),
  clearStorage: () => KeyValueStore.clear(),
}

let doubleTapToLikeProductHintShown = false

/** What is remembered for this run of the app only. */
export const SessionStorage = {
  getDoubleTapToLikeProductHintShown: () => doubleTapToLikeProductHintShown,
  setDoubleTapToLikeProductHintShown(isShown: boolean) {
    doubleTapToLikeProductHintShown = isShown
  },
}
