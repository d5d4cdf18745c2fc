import type { TypedId } from '../../../contract/values'
import { ignore } from '../../../device/core/settling'
import { PhotoPicker } from '../../../device/media/photoPicker'
import { isFileThere } from '../../../device/storage/files'
import { presentSellPage } from '../../account/gates/presentSellPage'
import { backendClient } from '../../data/road/backendClient'
import { presentModal } from '../../navigation/navigationAction'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getMyTypelessId } from '../../store/currentUser'
import { inBackground } from '../../store/inBackground'
import { STORAGE_HALF_WRITTEN_LISTING } from '../../store/storage/storageKeys'
import { json, storedValue } from '../../store/storage/storedValue'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { ItemAsset } from './ItemAsset'
import { isBegun, type SellItemState, sellItemInitialState } from './sellItem'

interface StoredListing {
  ownerId: string
  item: SellItemState
  /** They were choosing photos for it. */
  awaitsPhotos?: boolean
}

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.SELLITEM_TAKE_UP]: { payload: Pick<StoredListing, 'item'> }
  }
}

const storedListing = storedValue(STORAGE_HALF_WRITTEN_LISTING, json<StoredListing, null>(null))

/** For when the system ends the app, or the back end the session. */
export const storeListing = (): AsyncThunk => async (_, getState) => {
  const { sellItem: item } = getState()
  // The profile may have been reset by now.
  const ownerId = backendClient.currentUserId
  const awaitsPhotos = PhotoPicker.isOpen()
  const itemAssets = item.itemAssets.map((held) => held.forNextRun())
  if (ownerId)
    await storedListing.set({ ownerId, awaitsPhotos, item: { ...item, itemAssets, sentShares: {} } })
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

/** Answers whether a form that opens, for a new listing or to edit one, goes on with what was kept. */
export const takeUpKeptListing =
  (editing: TypedId<'product'> | null): AsyncThunk<boolean> =>
  async (dispatch, getState) => {
    const stored = await storedListing.get().catch(ignore)
    if (!stored || !isBegun(stored.item) || stored.ownerId !== getMyTypelessId(getState())) return false
    if (stored.item.editingProductTypeId !== editing) return false
    // By the next start the listing may be another.
    if (editing) await storedListing.remove()
    const media = stored.item.itemAssets.map((held) => new ItemAsset().clone(held))
    const areComplete = await Promise.all(media.map(isComplete))
    const itemAssets = media.filter((_, index) => areComplete[index])
    const item = { ...sellItemInitialState, ...stored.item, itemAssets }
    dispatch(action(ActionTypes.SELLITEM_TAKE_UP, { item }))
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

/** Opens the form again when the app or the session ended over it. Answers whether it did. */
export const returnToStoredListing = (): AsyncThunk<boolean> => async (dispatch, getState) => {
  const stored = await storedListing.get().catch(ignore)
  if (!stored || stored.ownerId !== getMyTypelessId(getState())) return false
  if (!(await addLatePhotos(stored))) return false
  const productTypedId = stored.item.editingProductTypeId
  if (productTypedId) dispatch(presentModal(PAGE_NAMES.EDIT_PRODUCT_PAGE, { productTypedId }))
  else dispatch(presentSellPage({}, 'kept_listing', false))
  return true
}
