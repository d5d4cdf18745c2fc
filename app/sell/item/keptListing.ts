import type { MaybeId, TypedId } from '../../../contract/values'
import { uuid } from '../../../device/core/ids'
import { ignore } from '../../../device/core/settling'
import { PhotoPicker } from '../../../device/media/photoPicker'
import { isFileThere } from '../../../device/storage/files'
import { presentSellPage } from '../../account/gates/presentSellPage'
import { type KeptListing, keptListings } from '../../account/session/unfinished'
import { backendClient } from '../../data/road/backendClient'
import { presentModal } from '../../navigation/navigationAction'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getMyTypelessId } from '../../store/currentUser'
import { inBackground } from '../../store/inBackground'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { ItemAsset } from './ItemAsset'
import { isBegun, type SellItemState, sellItemInitialState } from './sellItem'

declare module '../../account/session/unfinished' {
  interface KeptListing {
    item: SellItemState
    /** The owner was choosing photos for the listing when the app ended. */
    awaitsPhotos?: boolean
  }
}

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.SELLITEM_TAKE_UP]: { payload: Pick<KeptListing, 'item'> }
  }
}

/** Puts `next` in front, or nothing, in place of what was kept of this draft. */
const replace = (draftId: string | null, ...next: KeptListing[]) =>
  keptListings.update((listings) => [...next, ...listings.filter(({ item }) => item.draftId !== draftId)])

const keep = (listing: KeptListing) => replace(listing.item.draftId, listing)

const listingsOf = async (ownerId: MaybeId) =>
  ((await keptListings.get().catch(ignore)) ?? []).filter((listing) => listing.ownerId === ownerId)

/** Keeps what is being written in case the system ends the app, or the back end the session. */
export const keepListing = (): AsyncThunk => async (_, getState) => {
  const { sellItem: item } = getState()
  // The profile may have been reset by now.
  const ownerId = backendClient.currentUserId
  const awaitsPhotos = PhotoPicker.isOpen()
  const itemAssets = item.itemAssets.map((held) => held.forNextRun())
  // The next run cannot know whether a Done that is on its way now will have arrived.
  const mayBeSaved = item.mayBeSaved || item.processing
  const asLeft = { ...item, itemAssets, sentShares: {}, processing: false, isSubmitted: false, mayBeSaved }
  if (ownerId) await keep({ ownerId, awaitsPhotos, item: asLeft })
}

/** To be called once the listing is posted or given up. */
export const forgetKeptListing =
  (draftId: string | null): Thunk =>
  () =>
    inBackground(() => replace(draftId))

/** The device may have thrown a file away, or not have finished a clip. */
const isComplete = async (held: ItemAsset) => {
  const parts = held.parts.map((part) => {
    const url = held[`${part}FileURL`]
    return url ? isFileThere(url) : held[`${part}SkygearAsset`] !== undefined
  })
  return !(await Promise.all(parts)).includes(false)
}

/** An edit of a listing that may have been edited elsewhere meanwhile: only what was changed here counts. */
function edited(fresh: SellItemState, { asOpened, ...kept }: SellItemState): SellItemState {
  const before = new Map<string, unknown>(Object.entries(asOpened ?? {}))
  const changes = Object.entries(kept).filter(
    ([key, value]) => JSON.stringify(value) !== JSON.stringify(before.get(key)),
  )
  // A stock that was typed counts as of the time when it was.
  const { filledAsOf } = kept.didChangeInventory ? kept : fresh
  return { ...fresh, ...Object.fromEntries(changes), filledAsOf }
}

/** Returns whether the form that has been opened, for a new listing or to edit one, goes on with what was kept. */
export const takeUpKeptListing =
  (editing: TypedId<'product'> | null): AsyncThunk<boolean> =>
  async (dispatch, getState) => {
    const listings = await listingsOf(getMyTypelessId(getState()))
    const stored = listings.find(({ item }) => item.editingProductTypeId === editing)
    if (!stored) return false
    const { draftId, mayBeSaved } = stored.item
    // The form may still be open in another tab. So this one gets an id of its own, unless its listing may be on sale.
    if (!mayBeSaved) stored.item.draftId = uuid()
    const goesOn = isBegun(stored.item)
    // An edit is kept no longer: by the next start its listing may have changed.
    await replace(draftId, ...(goesOn && !editing ? [stored] : []))
    if (!goesOn) return false
    const media = stored.item.itemAssets.map((held) => new ItemAsset().clone(held))
    const areComplete = await Promise.all(media.map(isComplete))
    const itemAssets = media.filter((_, index) => areComplete[index])
    const kept = { ...sellItemInitialState, ...stored.item, itemAssets }
    const item = editing ? edited(getState().sellItem, kept) : kept
    dispatch(action(ActionTypes.SELLITEM_TAKE_UP, { item }))
    return true
  }

/** Adds photos that were chosen after the app had ended. Once only: the next ones may be meant for a chat. */
export const addLatePhotos = (): AsyncThunk => async (_, getState) => {
  const stored = (await listingsOf(getMyTypelessId(getState()))).find(({ awaitsPhotos }) => awaitsPhotos)
  if (!stored) return
  const photos = await PhotoPicker.takeLate().catch(() => [])
  const itemAssets = [...stored.item.itemAssets, ...photos.map((photo) => ItemAsset.fromPhoto(photo, true))]
  const editAtLeastOneItemAssetAdded = stored.item.editAtLeastOneItemAssetAdded || photos.length > 0
  const item = { ...stored.item, itemAssets, editAtLeastOneItemAssetAdded }
  await keep({ ...stored, awaitsPhotos: false, item })
}

/** Opens the form again when the app or the session ended over it. Returns whether it did. */
export const returnToKeptListing = (): AsyncThunk<boolean> => async (dispatch, getState) => {
  const [stored] = await listingsOf(getMyTypelessId(getState()))
  if (!stored) return false
  if (!isBegun(stored.item)) {
    await replace(stored.item.draftId)
    return dispatch(returnToKeptListing())
  }
  const productTypedId = stored.item.editingProductTypeId
  if (productTypedId) dispatch(presentModal(PAGE_NAMES.EDIT_PRODUCT_PAGE, { productTypedId }))
  else dispatch(presentSellPage({}, 'kept_listing', false))
  return true
}
