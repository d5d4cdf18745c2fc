import type { RecordOf } from '../../../contract/records'
import type { TypedId } from '../../../contract/values'
import type { Subscription } from '../../../device/core/emitter'
import { uuid } from '../../../device/core/ids'
import { ignore } from '../../../device/core/settling'
import {
  type EditedClip,
  VideoCompositionModule,
  type VideoThumbnail,
} from '../../../device/media/videoComposition'
import { fetchAll } from '../../deal/chats/itemChat'
import { decimalsOfCurrency } from '../../i18n/currencies'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'
import type { TakenPicture } from '../camera/TakePicPage'
import { ItemAsset } from './ItemAsset'
import { forgetKeptListing, keepListing, takeUpKeptListing } from './keptListing'
import { currencyInput, type Inventory, type NamedPlace, type SimpleInput } from './sellItem'
import { _makePartialStateFromProduct } from './serverInput'
import { _uploadItemAssets, learnWhatIsStored, onDonePress } from './submit'

const updateSimpleInput = (input: SimpleInput) => action(ActionTypes.SELLITEM_UPDATE_SIMPLE_INPUT, input)

/** The new currency may have fewer decimals than the price was typed with. */
const updateCurrency =
  (code: string): Thunk =>
  (dispatch, getState) => {
    const itemPriceNumber = Number(getState().sellItem.itemPriceNumber.toFixed(decimalsOfCurrency(code)))
    dispatch(updateSimpleInput({ ...currencyInput(code), itemPriceNumber }))
  }

const reset = (): Thunk => (dispatch, getState) => {
  dispatch(
    action(ActionTypes.SELLITEM_RESET, currencyInput(getState().app.currencyCode), { draftId: uuid() }),
  )
}

/** Fetches the listing anew: a form filled from an old copy would save old values again. Undefined after a failure. */
const fetchListing =
  (productTypedId: TypedId<'product'>): AsyncThunk<RecordOf<'product'> | undefined> =>
  async (dispatch) =>
    (await dispatch(fetchAll({ productTypedId, skipEnsureTopic: true })).catch(ignore))?.product

const startFrom =
  (productTypedId: TypedId<'product'>, editingProductTypeId?: TypedId<'product'>): Thunk =>
  (dispatch, getState) => {
    const prefill = { ..._makePartialStateFromProduct(getState(), productTypedId), editingProductTypeId }
    dispatch(action(ActionTypes.SELLITEM_RESET_WITH_PARTIAL_STATE, prefill, { draftId: uuid() }))
  }

const addImage = ({ isFromLibrary, ...photo }: TakenPicture) =>
  action(ActionTypes.SELLITEM_ADD_ITEM_ASSET, { itemAsset: ItemAsset.fromPhoto(photo, isFromLibrary) })

const addMultipleImages =
  (pictures: readonly TakenPicture[]): Thunk =>
  (dispatch) => {
    for (const picture of pictures) dispatch(addImage(picture))
  }

const onClipFinished =
  ({ videoId, videoUrl, videoSize }: EditedClip): Thunk =>
  (dispatch) => {
    const clip = { videoID: videoId, videoFileURL: videoUrl, videoFileSize: videoSize }
    dispatch(
      action(ActionTypes.SELLITEM_ON_VIDEO_PROCESSED, {
        partialItemAsset: ItemAsset.partialFromVideoFile(clip),
      }),
    )
    void dispatch(_uploadItemAssets())
  }

/** The one listener for all clips; each finds its asset by its id. */
let finishedClips: Subscription | undefined

/** A clip is large, so it leaves while the person still fills in the form. */
const addVideoThumbnail =
  ({ image: { imageUrl, imageSize, ...size }, videoId }: VideoThumbnail): Thunk =>
  (dispatch) => {
    finishedClips?.remove()
    finishedClips = VideoCompositionModule.addListener(
      VideoCompositionModule.EVENT_ON_VIDEO_CROPPED_ROTATED,
      (clip) => dispatch(onClipFinished(clip)),
    )
    const cover = { ...size, imageFileURL: imageUrl, imageFileSize: imageSize, videoID: videoId }
    dispatch(action(ActionTypes.SELLITEM_ADD_ITEM_ASSET, { itemAsset: ItemAsset.fromVideoThumbnail(cover) }))
    void dispatch(_uploadItemAssets())
  }

const didSeeSellItemPage = (): Thunk => (dispatch, getState) => {
  dispatch(action(ActionTypes.APP_DID_SEE_SELL_ITEM_PAGE))
  inBackground(() => storage.setNumberOfSellItemPageSeen(getState().app.numberOfSellItemPageSeen))
}

export const sellItemAction = {
  reset,
  fetchListing,
  editItem: (productTypedId: TypedId<'product'>) => startFrom(productTypedId, productTypedId),
  cloneItem: (productTypedId: TypedId<'product'>) => startFrom(productTypedId),
  keepListing,
  forgetKeptListing,
  takeUpKeptListing,
  learnWhatIsStored,
  didSeeSellItemPage,
  updateSimpleInput,
  updateCurrency,
  addImage,
  addMultipleImages,
  addVideoThumbnail,
  deleteItemAsset: (itemAsset: ItemAsset) => action(ActionTypes.SELLITEM_REMOVE_ITEM_ASSET, { itemAsset }),
  reorderItemAssets: (reorderedItemAssetIDs: readonly number[]) =>
    action(ActionTypes.SELLITEM_REORDER_ITEM_ASSETS, { reorderedItemAssetIDs }),
  toggleUpdateLocation: () => action(ActionTypes.SELLITEM_TOGGLE_UPDATE_LOCATION),
  onSelectGooglePlace: (place: NamedPlace) => action(ActionTypes.SELLITEM_ON_SELECT_GOOGLE_PLACE, { place }),
  updateInventory: (inventory: Inventory) => action(ActionTypes.SELLITEM_UPDATE_INVENTORY, inventory),
  onDonePress,
}
