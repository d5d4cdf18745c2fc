import type { ListingEdit, ListingPlace, ListingStock } from '../../../contract/listings/listings'
import {
  SPECIFIC_KEYS,
  type SpecificKey,
  specificKeysOf,
} from '../../../contract/listings/listingVocabularies'
import { type TypedId, toLatLng, typeless } from '../../../contract/values'
import { isCategoryJob } from '../../data/records/productStatus'
import { makeSelectProductImages } from '../../deal/listingSelectors'
import { getCurrencySymbolByCurrencyCode } from '../../i18n/currencies'
import { METRES_PER_MILE } from '../../i18n/messageRuntime'
import type { RootState } from '../../store/currentStore'
import { getEntity } from '../../store/entities/entitySelectors'
import { ItemAsset } from './ItemAsset'
import {
  isInventoryStateQuantity,
  keepsStoredStock,
  type Prefill,
  placeToSend,
  type SellItemState,
} from './sellItem'
import { cloneSpecificData } from './specificData'

function present<Value>(value: Value | null | undefined, what: string): Value {
  if (value === null || value === undefined) throw new Error(`The listing has no ${what}`)
  return value
}

/** Undefined for a text that begins with no number. */
function numberIn(text: string, kind: 'integer' | 'decimal', factor = 1) {
  const number = kind === 'integer' ? Number.parseInt(text, 10) : Number.parseFloat(text)
  return Number.isFinite(number) ? number * factor : undefined
}

function wireValueOf(item: SellItemState, key: SpecificKey) {
  const kind = SPECIFIC_KEYS[key]
  const held = item[key]
  if (kind !== 'integer' && kind !== 'decimal') return held
  return numberIn(`${held}`, kind, key === 'car_distance' ? METRES_PER_MILE : 1)
}

function placeOf({ itemGeo, itemAddress }: Pick<SellItemState, 'itemGeo' | 'itemAddress'>): ListingPlace {
  const { lat, lng } = present(itemGeo, 'place')
  return { item_geo_lat: lat, item_geo_lng: lng, item_address: itemAddress }
}

function stockOf(state: RootState): ListingStock {
  const { inventoryState: inventory_state, inventoryString } = state.sellItem
  const inventory = isInventoryStateQuantity(state) ? numberIn(inventoryString, 'integer') : undefined
  return { inventory_state, ...(inventory !== undefined && { inventory }) }
}

/** For a sell item that passed validation, and whose media are uploaded. */
export function serializeToServerInput(
  state: RootState,
): Omit<ListingEdit, 'item_id'> & { item_id?: string } {
  const item = state.sellItem
  const place = placeToSend(item)
  const categoryId = typeless(present(item.itemCategoryTypedId, 'category'))
  const specific = specificKeysOf(categoryId, item.car_selling_car).map((key) => [
    key,
    wireValueOf(item, key),
  ])
  return {
    item_name: item.itemName,
    item_description: item.itemDescription,
    item_currency_code: present(item.itemCurrencyCode, 'currency'),
    item_price: item.itemPriceNumber,
    item_category_id: categoryId,
    version: '2',
    ...(!keepsStoredStock(item) && stockOf(state)),
    ...(place && placeOf(place)),
    ...(item.editingProductTypeId && {
      item_id: typeless(item.editingProductTypeId),
      stock_as_of: item.filledAsOf ?? undefined,
    }),
    item_assets: item.itemAssets.map((held) => ({
      image_width: held.imageWidth ?? 0,
      image_height: held.imageHeight ?? 0,
      image_asset_name: present(held.imageSkygearAsset, 'uploaded picture').name,
      video_asset_name: held.isVideo ? present(held.videoSkygearAsset, 'uploaded video').name : null,
    })),
    ...Object.fromEntries(specific.filter(([, value]) => value !== undefined)),
  }
}

/** A stored listing as the form holds it. */
export function _makePartialStateFromProduct(state: RootState, productTypedId: TypedId<'product'>): Prefill {
  const product = present(getEntity(state, 'product', productTypedId), 'record')
  const { productImages } = makeSelectProductImages()(state, { productTypedId })
  return cloneSpecificData(product, {
    itemName: product.name,
    itemDescription: product.description,
    itemCurrencyCode: product.currency,
    itemCurrencySymbol: getCurrencySymbolByCurrencyCode(product.currency),
    itemPriceNumber: isCategoryJob(product.category.id) ? 0 : (product.price ?? 0),
    itemCategoryTypedId: product.category.id,
    itemGeo: product.geo && toLatLng(product.geo),
    itemAddress: product.location ?? '',
    inventoryState: product.inventory_state,
    // A copy of a sold-out listing begins with one in stock.
    inventoryString: `${product.inventory === 0 ? 1 : (product.inventory ?? '')}`,
    itemAssets: productImages.map(ItemAsset.fromProductImageRecord),
    filledAsOf: product.updatedAt.getTime(),
  })
}
