import type { TypedId } from '../../../contract/values'
import { type HeldFile, holdFile, putBackFile } from '../../../device/storage/files'
import { requireAuth } from '../../account/gates/authGate'
import { presentSellPage } from '../../account/gates/presentSellPage'
import { backendClient } from '../../data/road/backendClient'
import { presentModal } from '../../navigation/navigationAction'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'
import { getMyTypelessId } from '../../store/currentUser'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import type { SellItemState } from './sellItem'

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

/** Answers whether a form that opens, for a new listing or to edit one, goes on with what was kept. */
export const takeUpKeptListing =
  (editing: TypedId<'product'> | null): AsyncThunk<boolean> =>
  async (dispatch, getState) => {
    const { kept } = getState().keptListing
    if (!kept || kept.ownerId !== getMyTypelessId(getState())) return false
    if (kept.item.editingProductTypeId !== editing) return false
    await Promise.allSettled(kept.files.map(putBackFile))
    dispatch(action(ActionTypes.SELLITEM_TAKE_UP, kept))
    return true
  }

/** Asks the writer to log in again, and then opens the form as they left it. */
export const returnToKeptListing = (): Thunk => (dispatch, getState) => {
  if (!getState().keptListing.kept) return
  const via = 'kept_listing'
  const open = () => {
    const { kept } = getState().keptListing
    if (!kept) return
    const productTypedId = kept.item.editingProductTypeId
    if (productTypedId) dispatch(presentModal(PAGE_NAMES.EDIT_PRODUCT_PAGE, { productTypedId }))
    else dispatch(presentSellPage({}, via, false))
  }
  dispatch(requireAuth({ via }, open))
}
