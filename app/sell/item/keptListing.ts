import type { TypedId } from '../../../contract/values'
import { ignore } from '../../../device/core/settling'
import { PhotoPicker } from '../../../device/media/photoPicker'
import { type HeldFile, holdFile, isFileThere, putBackFile } from '../../../device/storage/files'
import { requireAuth } from '../../account/gates/authGate'
import { presentSellPage } from '../../account/gates/presentSellPage'
import { backendClient } from '../../data/road/backendClient'
import { presentModal } from '../../navigation/navigationAction'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'
import { getMyTypelessId } from '../../store/currentUser'
import { inBackground } from '../../store/inBackground'
import { STORAGE_HALF_WRITTEN_LISTING } from '../../store/storage/storageKeys'
import { json, storedValue } from '../../store/storage/storedValue'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { ItemAsset } from './ItemAsset'
import { isBegun, type SellItemState, sellItemInitialState } from './sellItem'

interface KeptListing {
  ownerId: string
  item: SellItemState
  files: readonly HeldFile[]
}

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.SELLITEM_KEEP]: { payload: KeptListing }
    [ActionTypes.SELLITEM_TAKE_UP]: { payload: KeptListing }
  }
}

const nothing: { kept: KeptListing | null } = { kept: null }

/**
 * What somebody was writing when the back end ended their session. It waits for them in memory alone, while the
 * device is wiped for whoever comes next.
 */
export const keptListing = createSlice(nothing, {
  [ActionTypes.SELLITEM_KEEP]: (_, kept) => ({ kept }),
  [ActionTypes.SELLITEM_TAKE_UP]: () => nothing,
  [ActionTypes.UPDATE_PRIV_USER]: (state, { privUserRecord: me }) =>
    me && !me.is_anonymous && me._id !== state.kept?.ownerId ? nothing : state,
})

export const keepListing = (): AsyncThunk => async (dispatch, getState) => {
  const { sellItem: item } = getState()
  // The profile has been reset by now.
  const ownerId = backendClient.currentUserId
  const urls = item.itemAssets.flatMap(({ imageFileURL, videoFileURL }) => [imageFileURL, videoFileURL])
  // A picture that cannot be read is missed at the next Done, and loses nothing else.
  const held = await Promise.allSettled(urls.filter((url) => url !== undefined).map(holdFile))
  const files = held.flatMap((outcome) => (outcome.status === 'fulfilled' ? [outcome.value] : []))
  if (ownerId) dispatch(action(ActionTypes.SELLITEM_KEEP, { ownerId, item, files }))
}

interface StoredListing extends Omit<KeptListing, 'files'> {
  /** They were choosing photos for it. */
  awaitsPhotos?: boolean
}

const storedListing = storedValue(STORAGE_HALF_WRITTEN_LISTING, json<StoredListing, null>(null))

/** Keeps a new listing for when the system ends the app. An edit starts from the listing as it is by then. */
export const storeListing = (): Thunk => (_, getState) => {
  const { sellItem: item } = getState()
  const ownerId = getMyTypelessId(getState())
  if (!ownerId || item.editingProductTypeId) return
  const itemAssets = item.itemAssets.map((held) => held.forNextRun())
  const awaitsPhotos = PhotoPicker.isOpen()
  inBackground(() =>
    storedListing.set({ ownerId, awaitsPhotos, item: { ...item, itemAssets, sentShares: {} } }),
  )
}

/** Once it is posted or given up. Another one may be waiting in its place. */
export const forgetStoredListing =
  (draftId: string | null): Thunk =>
  () =>
    inBackground(async () => {
      const stored = await storedListing.get()
      if (stored?.item.draftId === draftId) await storedListing.remove()
    })

/** The device may have thrown a file away, or not have finished a clip. */
const isComplete = async (held: ItemAsset) => {
  const parts = held.parts.map((part) => {
    const url = held[`${part}FileURL`]
    return url ? isFileThere(url) : held[`${part}SkygearAsset`] !== undefined
  })
  return !(await Promise.all(parts)).includes(false)
}

const readStoredListing: AsyncThunk<KeptListing | null> = async () => {
  const stored = await storedListing.get().catch(ignore)
  if (!stored || !isBegun(stored.item)) return null
  const media = stored.item.itemAssets.map((held) => new ItemAsset().clone(held))
  const areComplete = await Promise.all(media.map(isComplete))
  const itemAssets = media.filter((_, index) => areComplete[index])
  return { ...stored, item: { ...sellItemInitialState, ...stored.item, itemAssets }, files: [] }
}

/** Answers whether a form that opens, for a new listing or to edit one, goes on with what was kept. */
export const takeUpKeptListing =
  (editing: TypedId<'product'> | null): AsyncThunk<boolean> =>
  async (dispatch, getState) => {
    const kept = getState().keptListing.kept ?? (await dispatch(readStoredListing))
    if (!kept || kept.ownerId !== getMyTypelessId(getState())) return false
    if (kept.item.editingProductTypeId !== editing) return false
    await Promise.allSettled(kept.files.map(putBackFile))
    dispatch(action(ActionTypes.SELLITEM_TAKE_UP, kept))
    return true
  }

/** Adds what was chosen after the app had ended. Answers whether there is a listing to go on with. */
async function addLatePhotos({ item, ...stored }: StoredListing) {
  const photos = stored.awaitsPhotos ? await PhotoPicker.takeLate().catch(() => []) : []
  if (photos.length === 0) return isBegun(item)
  const itemAssets = [...item.itemAssets, ...photos.map((photo) => ItemAsset.fromPhoto(photo, true))]
  const whole = { ...item, itemAssets, editAtLeastOneItemAssetAdded: true }
  await storedListing.set({ ...stored, awaitsPhotos: false, item: whole })
  return true
}

const via = 'kept_listing'

/** Opens the form again when the system ended the app over it. Answers whether it did. */
export const returnToStoredListing = (): AsyncThunk<boolean> => async (dispatch, getState) => {
  const stored = await storedListing.get().catch(ignore)
  if (!stored || stored.ownerId !== getMyTypelessId(getState())) return false
  if (!(await addLatePhotos(stored))) return false
  dispatch(presentSellPage({}, via, false))
  return true
}

/** Asks the writer to log in again, and then opens the form as they left it. */
export const returnToKeptListing = (): Thunk => (dispatch, getState) => {
  if (!getState().keptListing.kept) return
  const open = () => {
    const { kept } = getState().keptListing
    if (!kept) return
    const productTypedId = kept.item.editingProductTypeId
    if (productTypedId) dispatch(presentModal(PAGE_NAMES.EDIT_PRODUCT_PAGE, { productTypedId }))
    else dispatch(presentSellPage({}, via, false))
  }
  dispatch(requireAuth({ via }, open))
}
