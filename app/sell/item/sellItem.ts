import type { InventoryState } from '../../../contract/listings/listingRecords'
import { MOST_LISTING_ASSETS } from '../../../contract/listings/listings'
import {
  ALL_SPECIFIC_KEYS,
  SPECIFIC_KEYS,
  type SpecificKey,
} from '../../../contract/listings/listingVocabularies'
import type { RecordOf } from '../../../contract/records'
import type { Asset, LatLng, TypedId } from '../../../contract/values'
import { getCurrencySymbolByCurrencyCode } from '../../i18n/currencies'
import { METRES_PER_MILE } from '../../i18n/messageRuntime'
import { fulfilled } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'
import type { RootState } from '../../store/currentStore'
import { type AssetPart, type ItemAsset, UPLOAD_STATE_UPLOADING } from './ItemAsset'

/** What the form holds of a listing's `specific_data`, under the same keys. */
export type SpecificValues = {
  [Key in SpecificKey]: (typeof SPECIFIC_KEYS)[Key] extends 'flag' ? boolean : string | null
}

export interface SellItemState extends SpecificValues {
  /** New with each opening of the form. A posted listing takes it as its id, so it can never be there twice. */
  draftId: string | null
  /** True from a Done that passed validation until the listing has failed or been saved. */
  processing: boolean
  /** The post or edit itself has left. */
  isSubmitted: boolean
  /** A post or edit was sent and failed. If only its answer was lost, the listing was saved all the same. */
  mayBeSaved: boolean
  asOpened: Omit<SellItemState, 'asOpened'> | null
  /** How much of each running upload has been sent, from 0 to 1, by its request id. */
  sentShares: Readonly<Record<number, number>>
  postedProductTypedId: TypedId<'product'> | null
  editSuccess: boolean
  editingProductTypeId: TypedId<'product'> | null
  /** When the edited listing was last changed, in milliseconds. Sales since then are taken off the typed stock. */
  filledAsOf: number | null
  editUseOriginalGeo: boolean
  editAtLeastOneItemAssetAdded: boolean
  editAtLeastOneItemAssetRemoved: boolean
  editAtLeastReorderItemAssetsOnce: boolean
  itemName: string
  itemDescription: string
  itemCurrencyCode: string | null
  itemCurrencySymbol: string
  itemPriceString: string
  itemPriceNumber: number
  itemCategoryTypedId: TypedId<'category'> | null
  itemGeo: LatLng | null
  itemAddress: string | null
  /** The cover first. */
  itemAssets: readonly ItemAsset[]
  carDistanceUnit: 'mi'
  inventoryState: InventoryState
  inventoryString: string
  /** The stock was edited. Otherwise an edit of the listing does not send it. */
  didChangeInventory: boolean
  shouldShowValidationError: boolean
  didChangeLocation: boolean
}

const NO_SPECIFIC_VALUES = Object.fromEntries(
  ALL_SPECIFIC_KEYS.map((key) => [key, SPECIFIC_KEYS[key] === 'flag' ? false : null]),
) as SpecificValues

export const sellItemInitialState: SellItemState = {
  ...NO_SPECIFIC_VALUES,
  property_rental_period: 'weekly',
  job_salary_unit: 'hourly',
  draftId: null,
  processing: false,
  isSubmitted: false,
  mayBeSaved: false,
  asOpened: null,
  sentShares: {},
  postedProductTypedId: null,
  editSuccess: false,
  editingProductTypeId: null,
  filledAsOf: null,
  editUseOriginalGeo: true,
  editAtLeastOneItemAssetAdded: false,
  editAtLeastOneItemAssetRemoved: false,
  editAtLeastReorderItemAssetsOnce: false,
  itemName: '',
  itemDescription: '',
  itemCurrencyCode: null,
  itemCurrencySymbol: '',
  itemPriceString: '',
  itemPriceNumber: 0,
  itemCategoryTypedId: null,
  itemGeo: null,
  itemAddress: null,
  itemAssets: [],
  carDistanceUnit: 'mi',
  inventoryState: 'disabled',
  inventoryString: '',
  didChangeInventory: false,
  shouldShowValidationError: false,
  didChangeLocation: false,
}

/** Price and mileage are missing here: `applySimpleInput` and `computeChangedKeys` treat them apart. */
const SELL_ITEM_COMPARED_KEYS = [
  'itemName',
  'itemDescription',
  'itemCategoryTypedId',
  'itemCurrencyCode',
  'itemCurrencySymbol',
  'itemAddress',
  ...ALL_SPECIFIC_KEYS.filter((key) => key !== 'car_distance'),
  'inventoryState',
  'inventoryString',
] as const

type ComparedFields = Pick<
  SellItemState,
  (typeof SELL_ITEM_COMPARED_KEYS)[number] | 'car_distance' | 'itemPriceNumber'
>

const SELL_ITEM_SIMPLE_INPUT_KEYS = [...SELL_ITEM_COMPARED_KEYS, 'itemGeo'] as const

type InputKey =
  (typeof SELL_ITEM_SIMPLE_INPUT_KEYS)[number] | 'itemPriceNumber' | 'itemPriceString' | 'car_distance'

export type SimpleInput = Partial<Pick<SellItemState, InputKey>> & { carDistanceUnit?: 'm' | 'mi' }

export type Prefill = SimpleInput &
  Pick<SellItemState, 'itemAssets' | 'filledAsOf'> & { editingProductTypeId?: TypedId<'product'> }

export type Upload = { itemAsset: ItemAsset; type: AssetPart }

export type Inventory = { isEverGreen: boolean; inventoryString: string }

export type NamedPlace = LatLng & { name: string }

type NewDraft = { draftId: string }

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.SELLITEM_RESET]: { payload: SimpleInput; meta: NewDraft }
    [ActionTypes.SELLITEM_RESET_WITH_PARTIAL_STATE]: { payload: Prefill; meta: NewDraft }
    [ActionTypes.SELLITEM_UPDATE_SIMPLE_INPUT]: { payload: SimpleInput }
    [ActionTypes.SELLITEM_ADD_ITEM_ASSET]: { payload: { itemAsset: ItemAsset } }
    [ActionTypes.SELLITEM_REMOVE_ITEM_ASSET]: { payload: { itemAsset: ItemAsset } }
    [ActionTypes.SELLITEM_ON_VIDEO_PROCESSED]: { payload: { partialItemAsset: ItemAsset } }
    [ActionTypes.SELLITEM_MARK_ITEM_ASSET_AS_UPLOADING]: { payload: Upload }
    [ActionTypes.SELLITEM_PUT_ITEM_ASSET_UPLOAD_PROGRESS]: { payload: Upload & { share: number } }
    [ActionTypes.SELLITEM_PUT_ITEM_ASSET_UPLOAD_RESULT]: { payload: Upload & { remoteAsset?: Asset } }
    [ActionTypes.SELLITEM_REORDER_ITEM_ASSETS]: { payload: { reorderedItemAssetIDs: readonly number[] } }
    [ActionTypes.SELLITEM_SET_PROCESSING]: { payload: { processing: boolean } }
    [ActionTypes.SELLITEM_WILL_SUBMIT]: Signal
    [ActionTypes.SELLITEM_DID_POST_NEW_ITEM]: { payload: { product: RecordOf<'product'> } }
    [ActionTypes.SELLITEM_SHOW_VALIDATION_ERRORS]: Signal
    [ActionTypes.SELLITEM_TOGGLE_UPDATE_LOCATION]: Signal
    [ActionTypes.SELLITEM_SET_EDIT_SUCCESS]: Signal
    [ActionTypes.SELLITEM_ON_SELECT_GOOGLE_PLACE]: { payload: { place: NamedPlace } }
    [ActionTypes.SELLITEM_UPDATE_INVENTORY]: { payload: Inventory }
  }
}

function milesOf({ car_distance: given, carDistanceUnit: unit }: SimpleInput) {
  if (!unit) return given
  const miles = Number.parseFloat(given ?? '') / (unit === 'm' ? METRES_PER_MILE : 1)
  return Number.isFinite(miles) ? `${Math.round(miles)}` : ''
}

export function applySimpleInput(base: SellItemState, input: SimpleInput): SellItemState {
  const given = SELL_ITEM_SIMPLE_INPUT_KEYS.filter((key) => input[key] !== undefined)
  const { itemPriceNumber: price = base.itemPriceNumber } = input
  const itemPriceNumber = Number.isFinite(price) ? price : 0
  return {
    ...base,
    ...Object.fromEntries(given.map((key) => [key, input[key]])),
    itemPriceNumber,
    itemPriceString: input.itemPriceString || `${itemPriceNumber || ''}`,
    car_distance: milesOf(input) ?? base.car_distance,
  }
}

function openedWith(input: SimpleInput, rest: Partial<SellItemState>): SellItemState {
  const asOpened = { ...applySimpleInput(sellItemInitialState, input), ...rest }
  return { ...asOpened, asOpened }
}

export const currencyInput = (itemCurrencyCode: string) => ({
  itemCurrencyCode,
  itemCurrencySymbol: getCurrencySymbolByCurrencyCode(itemCurrencyCode),
})

const requestIdOf = ({ itemAsset, type }: Upload) => itemAsset[`_${type}UploadRequestID`]

/** `change` answers the asset that takes a place; the state stays as it is when it answers none. */
function replaceAsset(state: SellItemState, change: (held: ItemAsset) => ItemAsset | false): SellItemState {
  const itemAssets = state.itemAssets.map((held) => change(held) || held)
  return itemAssets.some((next, index) => next !== state.itemAssets[index]) ? { ...state, itemAssets } : state
}

const isSameClip = (a: ItemAsset, b: ItemAsset) => a.videoID !== undefined && a.videoID === b.videoID

/** The listing that is being written or edited. */
export const sellItem = createSlice(sellItemInitialState, {
  [ActionTypes.SELLITEM_RESET]: (_state, input, draft) => openedWith(input, draft),
  [ActionTypes.SELLITEM_RESET_WITH_PARTIAL_STATE]: (_state, prefill, draft) =>
    openedWith(prefill, {
      ...draft,
      editingProductTypeId: prefill.editingProductTypeId ?? null,
      itemAssets: prefill.itemAssets,
      filledAsOf: prefill.filledAsOf,
    }),
  [fulfilled(ActionTypes.LOGOUT)]: () => sellItemInitialState,
  [ActionTypes.SELLITEM_TAKE_UP]: (_state, { item }) => ({
    ...item,
    processing: false,
    itemAssets: item.itemAssets.map((held) => held.withUploadsToCome()),
  }),
  // The form may open before the writer's position is known, and with it the currency.
  [ActionTypes.UPDATE_CURRENCY](state, { currencyCode }) {
    const { asOpened, itemCurrencyCode, itemPriceString } = state
    const isChosen = itemCurrencyCode !== asOpened?.itemCurrencyCode || asOpened?.itemName
    if (!asOpened || isChosen || itemPriceString) return state
    const currency = currencyInput(currencyCode)
    return { ...state, ...currency, asOpened: { ...asOpened, ...currency } }
  },
  [ActionTypes.SELLITEM_UPDATE_SIMPLE_INPUT]: applySimpleInput,

  [ActionTypes.SELLITEM_ADD_ITEM_ASSET](state, { itemAsset }) {
    const edited = replaceAsset(
      state,
      (held) => isSameClip(held, itemAsset) && held.withVideoThumbnailChange(itemAsset),
    )
    const itemAssets = edited === state ? [...state.itemAssets, itemAsset] : edited.itemAssets
    return { ...state, itemAssets, editAtLeastOneItemAssetAdded: true }
  },
  [ActionTypes.SELLITEM_REMOVE_ITEM_ASSET](state, { itemAsset }) {
    const itemAssets = state.itemAssets.filter(({ id }) => id !== itemAsset.id)
    if (itemAssets.length === state.itemAssets.length) return state
    return { ...state, itemAssets, editAtLeastOneItemAssetRemoved: true }
  },
  [ActionTypes.SELLITEM_REORDER_ITEM_ASSETS](state, { reorderedItemAssetIDs: ids }) {
    const itemAssets = ids.flatMap((id) => state.itemAssets.find((held) => held.id === id) ?? [])
    return itemAssets.length < ids.length
      ? state
      : { ...state, itemAssets, editAtLeastReorderItemAssetsOnce: true }
  },
  [ActionTypes.SELLITEM_ON_VIDEO_PROCESSED]: (state, { partialItemAsset: clip }) =>
    replaceAsset(state, (held) => isSameClip(held, clip) && held.withVideoReady(clip)),

  [ActionTypes.SELLITEM_MARK_ITEM_ASSET_AS_UPLOADING]: (state, { itemAsset, type }) =>
    replaceAsset(
      state,
      (held) =>
        held.id === itemAsset.id &&
        held[`${type}IsReadyForUpload`]() &&
        (type === 'image' ? held.markImageAsUploading() : held.markVideoAsUploading()),
    ),
  [ActionTypes.SELLITEM_PUT_ITEM_ASSET_UPLOAD_PROGRESS]: (state, upload) => ({
    ...state,
    sentShares: { ...state.sentShares, [requestIdOf(upload)]: upload.share },
  }),
  [ActionTypes.SELLITEM_PUT_ITEM_ASSET_UPLOAD_RESULT]: (state, { itemAsset, type, remoteAsset }) =>
    replaceAsset(
      state,
      (held) =>
        requestIdOf({ itemAsset: held, type }) === requestIdOf({ itemAsset, type }) &&
        held[`${type}UploadState`] === UPLOAD_STATE_UPLOADING &&
        (type === 'image'
          ? held.markImageUploadResult(remoteAsset)
          : held.markVideoUploadResult(remoteAsset)),
    ),

  [ActionTypes.SELLITEM_SHOW_VALIDATION_ERRORS]: (state) =>
    state.shouldShowValidationError ? state : { ...state, shouldShowValidationError: true },
  [ActionTypes.SELLITEM_SET_PROCESSING]: (state, { processing }) =>
    state.processing === processing
      ? state
      : {
          ...state,
          processing,
          isSubmitted: false,
          mayBeSaved: state.mayBeSaved || state.isSubmitted,
        },
  [ActionTypes.SELLITEM_WILL_SUBMIT]: (state) => ({ ...state, isSubmitted: true }),
  [ActionTypes.SELLITEM_DID_POST_NEW_ITEM]: (state, { product }) => ({
    ...state,
    postedProductTypedId: product.id,
  }),
  [ActionTypes.SELLITEM_SET_EDIT_SUCCESS]: (state) => ({ ...state, processing: false, editSuccess: true }),

  [ActionTypes.SELLITEM_TOGGLE_UPDATE_LOCATION]: (state) => ({
    ...state,
    editUseOriginalGeo: !state.editUseOriginalGeo,
  }),
  [ActionTypes.SELLITEM_ON_SELECT_GOOGLE_PLACE]: (state, { place: { lat, lng, name } }) => ({
    ...state,
    itemGeo: { lat, lng },
    itemAddress: name,
    didChangeLocation: true,
  }),
  [ActionTypes.SELLITEM_UPDATE_INVENTORY](state, { isEverGreen, inventoryString }): SellItemState {
    const inventoryState = isEverGreen ? 'ever_green' : inventoryString ? 'quantity' : 'disabled'
    const isSame = inventoryState === state.inventoryState && inventoryString === state.inventoryString
    return isSame ? state : { ...state, inventoryState, inventoryString, didChangeInventory: true }
  },
})

const hasMoved = (item: SellItemState) => item.didChangeLocation || !item.editUseOriginalGeo

/** Whether the listing is to be sold from where its seller presses Done. */
export const isSoldHere = (item: SellItemState) =>
  !item.didChangeLocation && !(item.editingProductTypeId && item.editUseOriginalGeo)

/**
 * The place that the back end is told. Null leaves an edited listing where it is. If an edit whose answer was lost may
 * have moved that, it is moved back.
 */
export function placeToSend(item: SellItemState): Pick<SellItemState, 'itemGeo' | 'itemAddress'> | null {
  if (isSoldHere(item)) return { itemGeo: item.itemGeo, itemAddress: null }
  if (item.didChangeLocation) return item
  return item.mayBeSaved ? item.asOpened : null
}

export const keepsStoredStock = (item: SellItemState) =>
  item.editingProductTypeId !== null && !item.didChangeInventory

export const computeChangedKeys = (a: ComparedFields, b: ComparedFields) =>
  [...SELL_ITEM_COMPARED_KEYS, 'car_distance' as const, 'itemPriceNumber' as const].filter(
    (key) => a[key] !== b[key],
  )

/** What the person has done since the form was opened, as the event of an edit tells it; null for nothing. */
export function changesOf(item: SellItemState) {
  const keys = computeChangedKeys(item, item.asOpened ?? item)
  const changes = Object.entries({
    name_changed: keys.includes('itemName'),
    description_changed: keys.includes('itemDescription'),
    photo_added: item.editAtLeastOneItemAssetAdded,
    photo_removed: item.editAtLeastOneItemAssetRemoved,
    price_changed: keys.includes('itemPriceNumber'),
    category_changed: keys.includes('itemCategoryTypedId'),
    location_changed: hasMoved(item),
  })
  const isChanged = keys.length > 0 || item.editAtLeastReorderItemAssetsOnce || changes.some(([, did]) => did)
  return isChanged ? Object.fromEntries(changes.map(([name, did]) => [name, did ? 'yes' : 'no'])) : null
}

/** Whether leaving the form would lose something that the person has done. */
export const isBegun = (item: SellItemState) => item.mayBeSaved || changesOf(item) !== null

export const isInventoryStateQuantity = (state: RootState) => state.sellItem.inventoryState === 'quantity'

export const getMaxNumberOfProductPhotos = () => MOST_LISTING_ASSETS

export const getNumberOfPhotosCanBeAdded = (state: RootState) =>
  Math.max(0, MOST_LISTING_ASSETS - state.sellItem.itemAssets.length)

export function getItemAssetsStat({ sellItem: { itemAssets } }: RootState) {
  const photos = itemAssets.filter(({ isVideo }) => !isVideo)
  return {
    containsVideo: photos.length < itemAssets.length,
    coverIsVideo: itemAssets[0]?.isVideo ?? false,
    containsLibraryPhotos: photos.some((photo) => photo.imageIsFromLibrary),
    containsCameraPhotos: photos.some((photo) => !photo.imageIsFromLibrary),
  }
}

/** The share of the new media's bytes that has been sent; null when there are none. */
export function getUploadProgress({ sellItem: { itemAssets, sentShares } }: RootState): number | null {
  let sent = 0
  let total = 0
  for (const itemAsset of itemAssets) {
    for (const type of itemAsset.parts) {
      const size = itemAsset[`${type}FileSize`] ?? 0
      total += size
      sent += size * (sentShares[requestIdOf({ itemAsset, type })] ?? 0)
    }
  }
  return total > 0 ? sent / total : null
}
