import type { AnonymousSwitches, OwnRecords, UserChanges } from '../../../contract/people/account'
import { type DmControl, PRIVACY_SWITCHES } from '../../../contract/people/peopleRecords'
import type { RecordOf } from '../../../contract/records'
import { toWire } from '../../../contract/wire/wire'
import { ignore } from '../../../device/core/settling'
import { KeyValueStore } from '../../../device/storage/keyValue'
import { updateAUserWithAttributes, updateUser } from '../../data/functions/accountFunctions'
import { backendClient } from '../../data/road/backendClient'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { updateEntities } from '../../store/entities/entityActions'
import { PrivUserRecordStore } from '../../store/storage/privUserRecordStore'
import { STORAGE_ANONYMOUST_USER_KEY } from '../../store/storage/storageKeys'
import { returnUnfinished } from '../session/unfinished'
import { meTolvaneUser } from './meTolvaneUser'

export interface MyRecords {
  tolvaneUser: RecordOf<'tolvane_user'>
  privUser: RecordOf<'priv_user'>
}

export const updatePrivUser =
  (update: { privUserRecord: RecordOf<'priv_user'>; isLoadedFromRemote: boolean }): AsyncThunk =>
  async (dispatch, getState) => {
    const { privUserRecord: record } = update
    const known = getState().privUser
    // Replies may arrive out of order: an older record must not replace a newer one.
    if (record._id === known._id && record.updatedAt.getTime() < known.updatedAt) return
    dispatch(action(ActionTypes.UPDATE_PRIV_USER, update))
    await PrivUserRecordStore.persistToStorage(record)
  }

/** Applies any reply that carries my two records. */
export const handleUpdateUserOrUpsertUserResponse =
  ({ tolvane_user: tolvaneUser, priv_user: privUser }: OwnRecords): AsyncThunk<MyRecords> =>
  async (dispatch) => {
    // A reply that was under way during a login or logout must not bring the earlier person back.
    if (privUser._id === backendClient.currentUserId) {
      dispatch(updateEntities([tolvaneUser]))
      await Promise.all([
        meTolvaneUser.updateCurrentUser(tolvaneUser),
        dispatch(updatePrivUser({ privUserRecord: privUser, isLoadedFromRemote: true })),
        returnUnfinished(privUser._id),
      ])
    }
    return { tolvaneUser, privUser }
  }

/** The attributes that travel under another name. All others keep theirs. */
const WIRE_KEYS = {
  campaignTags: 'campaign_tags',
  facebookEmail: 'facebook_email',
  fullName: 'full_name',
  intercomId: 'intercom_id',
  shopName: 'shop_name',
  websiteUrl: 'website_url',
  paypalClientMetaId: 'paypal_client_meta_id',
  profilePicAssetName: 'profile_pic_asset_name',
  profileCoverPicAssetName: 'profile_cover_pic_asset_name',
} as const satisfies Record<string, keyof UserChanges>

type Renamed = keyof typeof WIRE_KEYS
type KeptAttributes = Omit<UserChanges, (typeof WIRE_KEYS)[Renamed] | 'geo' | 'language_code'>

/** An attribute that is null or absent stays as it is; the empty text is a value. */
export type UserAttributes = { [Name in Renamed]?: string | null } & {
  [Name in keyof KeptAttributes]?: KeptAttributes[Name] | null
}

function changesOf({ intercomId, ...others }: UserAttributes): UserChanges {
  const given = Object.entries({ ...others, intercomId: intercomId || null }).filter(
    ([, value]) => value !== null && value !== undefined,
  )
  return Object.fromEntries(given.map(([name, value]) => [WIRE_KEYS[name as Renamed] ?? name, value]))
}

function privacySwitchesOf(changes: UserChanges): Partial<Record<string, boolean | DmControl[]>> {
  const given = PRIVACY_SWITCHES.filter((name) => name in changes)
  return {
    ...Object.fromEntries(given.map((name) => [name, changes[name]])),
    ...(changes.dm_control && { dm_control: [changes.dm_control].flat() }),
  }
}

const changeUser =
  (changes: UserChanges): AsyncThunk<MyRecords> =>
  async (dispatch) =>
    dispatch(handleUpdateUserOrUpsertUserResponse(await dispatch(updateUser(changes))))

/** Sets switches back to what the server last sent, which the device's copy of my record has kept. */
const takeBack =
  (names: string[]): AsyncThunk =>
  async (dispatch, getState) => {
    const saved = await PrivUserRecordStore.getFromStorage().catch(ignore)
    if (!saved || saved._id !== getState().privUser._id) return
    const values = new Map(Object.entries(saved))
    const switches = Object.fromEntries(names.map((name) => [name, values.get(name) ?? null]))
    dispatch(action(ActionTypes.PRIV_USER_MERGE_ATTRIBUTES, switches))
  }

/**
 * The one way to change my profile and settings. The privacy switches move before the server answers, and back
 * when the save fails.
 */
export const updateWithAttributes =
  (attributes: UserAttributes): AsyncThunk<MyRecords> =>
  async (dispatch, getState) => {
    const changes = changesOf(attributes)
    const switches = privacySwitchesOf(changes)
    const names = Object.keys(switches)
    if (names.length > 0) dispatch(action(ActionTypes.PRIV_USER_MERGE_ATTRIBUTES, switches))
    const geo = getState().geolocation.lastKnownGeolocation
    try {
      return await dispatch(changeUser({ ...changes, geo: geo ? { lat: geo.lat, lng: geo.lng } : undefined }))
    } catch (failure) {
      if (names.length > 0) await dispatch(takeBack(names))
      throw failure
    }
  }

export const updateLanguage = (languageCode: string) => changeUser({ language_code: languageCode })

export const updateAnonymousUser =
  (switches: AnonymousSwitches): AsyncThunk =>
  async (dispatch, getState) => {
    const { a_user } = await dispatch(updateAUserWithAttributes(switches))
    const known = getState().anonymousUser
    if (a_user._id === known._id && a_user.updatedAt.getTime() < known.updatedAt) return
    dispatch(action(ActionTypes.ANONYMOUS_USER_UPDATE, a_user))
    await KeyValueStore.setItem(STORAGE_ANONYMOUST_USER_KEY, JSON.stringify(toWire(a_user)))
  }
