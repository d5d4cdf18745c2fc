import type { ListingInput, ListingPlace } from '../../../contract/listings/listings'
import type { RecordOf } from '../../../contract/records'
import { type LatLng, type TypedId, typeless } from '../../../contract/values'
import { ignore } from '../../../device/core/settling'
import { isChangingAccount } from '../../account/me/privUser'
import { incrementProductSoldCount } from '../../account/me/userCounters'
import { findDevice } from '../../data/appLevel/geolocationAction'
import { sellEditItem, sellPostItem } from '../../data/functions/listingFunctions'
import { isCategoryJob } from '../../data/records/productStatus'
import { skygearPublicDBQueryAction, uploadAssetAction } from '../../data/road/backendActions'
import { recordQuery } from '../../data/road/recordQuery'
import { errorMessageOf } from '../../data/road/requestFailure'
import { alertUnlessTold } from '../../data/road/telling'
import { applyPrivUserFromReply } from '../../deal/outgoing'
import type { MessageKey } from '../../i18n/translate'
import { prependProduct } from '../../messaging/myProducts'
import { type AsyncThunk, action, type Dispatch, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { alertAction } from '../../store/alerts/alertAction'
import type { RootState } from '../../store/currentStore'
import { sanitizeFilename } from '../../store/entities/assets'
import { updateEntities, updateProductImages } from '../../store/entities/entityActions'
import { getEntity } from '../../store/entities/entitySelectors'
import { crashReporter } from '../../store/tracking/crashReporter'
import { formatPriceForEventTracking } from '../../store/tracking/eventTracking'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { forgetKeptListing } from './keptListing'
import { changesOf, getItemAssetsStat, isSoldHere, type Upload } from './sellItem'
import { serializeToServerInput } from './serverInput'
import { validateSellItemState } from './validation'

const UPLOAD_FAILED = 'page.sell_item.alert.content.upload_media_error'
const NO_PLACE = 'page.sell_item.alert.content.no_place'

/** Progress moves in no more steps than these, since each draws the form again. */
const PROGRESS_STEPS = 50

const setProcessing = (processing: boolean) => action(ActionTypes.SELLITEM_SET_PROCESSING, { processing })

/** Shows an alert, unless the session has just ended: the person has been told of that. */
const tell =
  (mfKeyContent: MessageKey): Thunk =>
  (dispatch, getState) => {
    if (!isChangingAccount(getState().privUser)) dispatch(alertAction.ok({ mfKeyContent }))
  }

/** Lets the form be used again after a press of Done that could not lead to a listing, and says why. */
const giveUp =
  (reason: MessageKey): Thunk =>
  (dispatch, getState) => {
    const isOffline = getState().app.connectivityType === 'none'
    dispatch(tell(isOffline ? 'app.alert.content.device_offline' : reason))
    dispatch(setProcessing(false))
  }

/** False once the form was opened anew or the person has logged out: a late reply is then nobody's. */
const isSameDraft = (a: RootState, b: RootState) => a.sellItem.draftId === b.sellItem.draftId

const _storeSellItemReply =
  (reply: { product: RecordOf<'product'>; product_images: RecordOf<'productImage'>[] }): Thunk =>
  (dispatch) => {
    dispatch(updateEntities([...reply.product_images, reply.product]))
    dispatch(updateProductImages(reply.product_images))
  }

const _didPost =
  (product: RecordOf<'product'>, via?: string): Thunk =>
  (dispatch, getState) => {
    dispatch(incrementProductSoldCount())
    dispatch(prependProduct({ productTypedId: product.id }))
    dispatch(
      tagEvent(TRACKING_EVENTS.EVENT_POSTED_AN_ITEM_FOR_SALE, {
        actualPrice: product.price,
        currency: product.currency,
        price: formatPriceForEventTracking(product.price),
        category: getEntity(getState(), 'category', product.category.id)?.name,
        photosAdded: getState().sellItem.itemAssets.length,
        via,
        ...getItemAssetsStat(getState()),
      }),
    )
    dispatch(action(ActionTypes.SELLITEM_DID_POST_NEW_ITEM, { product }))
  }

const _proceedPostItem =
  (via?: string): AsyncThunk =>
  async (dispatch, getState) => {
    const before = getState()
    const { draftId } = before.sellItem
    // A new listing has its place with it: only an edit leaves that out.
    const listing = serializeToServerInput(before) as ListingInput & ListingPlace
    const reply = await dispatch(sellPostItem({ ...listing, draft_id: draftId ?? undefined }))
    if (!isSameDraft(before, getState())) return
    dispatch(_storeSellItemReply(reply))
    dispatch(_didPost(reply.product, via))
    dispatch(applyPrivUserFromReply(reply))
  }

/**
 * Asks the back end, after one of its answers was lost, whether the listing has been saved. Returns whether a new
 * listing is on sale, which then counts as posted.
 */
export const learnWhatIsStored = (): AsyncThunk<boolean> => async (dispatch, getState) => {
  const before = getState()
  const { draftId, editingProductTypeId } = before.sellItem
  const where = { _id: typeless(editingProductTypeId ?? draftId ?? '') }
  const query = recordQuery('product', { where, include: ['owner', 'category'] })
  const found = await dispatch(skygearPublicDBQueryAction(query)).catch(() => [])
  if (!isSameDraft(before, getState())) return false
  dispatch(updateEntities(found))
  const [posted] = editingProductTypeId ? [] : found
  if (!posted) return false
  dispatch(forgetKeptListing(draftId))
  dispatch(_didPost(posted))
  return true
}

const _proceedEditItem =
  (productTypedId: TypedId<'product'>): AsyncThunk =>
  async (dispatch, getState) => {
    const before = getState()
    const changes = changesOf(before.sellItem)
    if (changes || before.sellItem.mayBeSaved) {
      const reply = await dispatch(
        sellEditItem({ item_id: typeless(productTypedId), ...serializeToServerInput(before) }),
      )
      if (!isSameDraft(before, getState())) return
      dispatch(_storeSellItemReply(reply))
      if (changes) dispatch(tagEvent(TRACKING_EVENTS.EVENT_EDIT_PRODUCT, changes))
    }
    dispatch(action(ActionTypes.SELLITEM_SET_EDIT_SUCCESS))
  }

const REFUSALS = new Map<string | undefined, MessageKey>([
  ['compliance_check_failed', 'page.sell_item.alert.content.compliance_check_failed'],
  ['product_sold', 'page.sell_item.alert.content.sold'],
])

const _proceedIfReady =
  (via?: string): AsyncThunk =>
  async (dispatch, getState) => {
    const before = getState()
    const { draftId, processing, isSubmitted, editingProductTypeId } = before.sellItem
    if (!processing || isSubmitted) return
    const { itemAssetsHaveNoErrors, itemAssetsAreAllUploaded } = validateSellItemState(before)
    if (!itemAssetsHaveNoErrors) dispatch(giveUp(UPLOAD_FAILED))
    // Another batch of uploads, or the search for the place, may still be running. Each comes here too when it ends.
    if (!itemAssetsAreAllUploaded || (isSoldHere(before.sellItem) && !before.sellItem.itemGeo)) return

    dispatch(action(ActionTypes.SELLITEM_WILL_SUBMIT))
    try {
      await dispatch(editingProductTypeId ? _proceedEditItem(editingProductTypeId) : _proceedPostItem(via))
      dispatch(forgetKeptListing(draftId))
    } catch (failure) {
      if (!isSameDraft(before, getState())) return
      dispatch(setProcessing(false))
      const refusal = REFUSALS.get(errorMessageOf(failure))
      if (refusal) return dispatch(tell(refusal))
      dispatch(alertUnlessTold(failure, { mfKeyContent: 'page.sell_item.alert.content.not_saved' }))
      if (!editingProductTypeId)
        crashReporter.captureExceptionWithLineTag(failure, 'sellItemAction#_proceedPostItem#lambda.then')
    }
  }

const upload = (part: Upload, stem: string) => async (dispatch: Dispatch) => {
  const local =
    part.type === 'image'
      ? part.itemAsset.makeSkygearAssetForImage(sanitizeFilename(stem, 'jpg'))
      : part.itemAsset.makeSkygearAssetForVideo(sanitizeFilename(stem, 'mp4'))
  let told: number | undefined
  const onProgress = (sent: number) => {
    const share = Math.floor(sent * PROGRESS_STEPS) / PROGRESS_STEPS
    if (share !== told)
      dispatch(action(ActionTypes.SELLITEM_PUT_ITEM_ASSET_UPLOAD_PROGRESS, { ...part, share }))
    told = share
  }
  dispatch(action(ActionTypes.SELLITEM_MARK_ITEM_ASSET_AS_UPLOADING, part))
  const remoteAsset = await dispatch(
    uploadAssetAction(local, { onProgress, suppressErrorAlert: true }),
  ).catch(ignore)
  onProgress(remoteAsset ? 1 : 0)
  return { ...part, remoteAsset }
}

/** Uploads all that waits, side by side. After a Done, the batch that finds everything uploaded submits. */
export const _uploadItemAssets =
  (via?: string): AsyncThunk =>
  async (dispatch, getState) => {
    const { itemAssets, itemName } = getState().sellItem
    const uploads = itemAssets.flatMap((itemAsset, index) =>
      itemAsset.parts
        .filter((type) => itemAsset[`${type}IsReadyForUpload`]())
        .map((type) => dispatch(upload({ itemAsset, type }, `${itemName}-${index + 1}`))),
    )
    for (const outcome of await Promise.all(uploads))
      dispatch(action(ActionTypes.SELLITEM_PUT_ITEM_ASSET_UPLOAD_RESULT, outcome))
    await dispatch(_proceedIfReady(via))
  }

/** Asks the device where it is now: what the app knows may be from before a journey. */
const _findPlace =
  (via?: string): AsyncThunk =>
  async (dispatch, getState) => {
    const before = getState()
    const put = (itemGeo: LatLng | null) => action(ActionTypes.SELLITEM_UPDATE_SIMPLE_INPUT, { itemGeo })
    dispatch(put(null))
    const here = await dispatch(findDevice())
    if (!isSameDraft(before, getState()) || !getState().sellItem.processing) return
    if (!here) return dispatch(giveUp(NO_PLACE))
    dispatch(put(here))
    await dispatch(_proceedIfReady(via))
  }

export const onDonePress =
  (
    how: { etVia?: string; skipPriceChecking?: boolean } = {},
  ): Thunk<{ shouldShowPriceAlert: boolean; firstMark?: 'top' | 'category' }> =>
  (dispatch, getState) => {
    const { processing, editSuccess, itemCategoryTypedId } = getState().sellItem
    if (processing || editSuccess) return { shouldShowPriceAlert: false }
    dispatch(action(ActionTypes.SELLITEM_SHOW_VALIDATION_ERRORS))
    const { infos, itemPriceIsEmptyOrZero, itemNameIsValid, itemAssetsIsValid } = validateSellItemState(
      getState(),
    )
    // An upload that failed holds nothing up: Done is the way to try it again.
    const problem = infos.find(({ mfKey }) => mfKey !== UPLOAD_FAILED)
    if (problem) {
      dispatch(alertAction.ok({ mfKeyContent: problem.mfKey, mfArgsContent: problem.mfArgs }))
      const firstMark = itemNameIsValid && itemAssetsIsValid ? 'category' : 'top'
      return { shouldShowPriceAlert: false, firstMark }
    }
    if (itemPriceIsEmptyOrZero && !how.skipPriceChecking && !isCategoryJob(itemCategoryTypedId))
      return { shouldShowPriceAlert: true }
    dispatch(setProcessing(true))
    if (isSoldHere(getState().sellItem)) void dispatch(_findPlace(how.etVia))
    void dispatch(_uploadItemAssets(how.etVia))
    return { shouldShowPriceAlert: false }
  }
