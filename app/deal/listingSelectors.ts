import { createSelector } from 'reselect'
import type { RecordOf } from '../../contract/records'
import { type MaybeTypedId, typeless } from '../../contract/values'
import type { RootState } from '../store/currentStore'
import { EMPTY_ARRAY } from '../store/entities/empties'
import { getEntityFromTable, getEntityTable } from '../store/entities/entitySelectors'

type State = Pick<RootState, 'entities'>
type OfListing = { productTypedId?: MaybeTypedId<'product'> }
type ListingSelector<Result> = (state: State, props: OfListing) => Result

export interface ProductImages {
  productImages: readonly RecordOf<'productImage'>[]
  productHasVideo: boolean
  productCoverIsVideo: boolean
}

export interface ProductKeywords {
  isKeywordsFetched: boolean
  keywords: readonly string[]
}

const NO_IMAGES: ProductImages = {
  productImages: EMPTY_ARRAY,
  productHasVideo: false,
  productCoverIsVideo: false,
}
const NO_KEYWORDS: ProductKeywords = { isKeywordsFetched: false, keywords: EMPTY_ARRAY }

export const makeSelectProductImages = (): ListingSelector<ProductImages> =>
  createSelector(
    (state: State, { productTypedId }: OfListing) =>
      state.entities.index.productIdToProductImageIds.get(typeless(productTypedId) ?? ''),
    (state: State) => getEntityTable(state, 'productImage'),
    (idsByOrder, table) => {
      if (!idsByOrder) return NO_IMAGES
      const productImages = Object.keys(idsByOrder).flatMap(
        (_, order) => getEntityFromTable(table, idsByOrder[order]) ?? [],
      )
      return {
        productImages,
        productHasVideo: productImages.some((image) => image.video),
        productCoverIsVideo: Boolean(productImages[0]?.video),
      }
    },
  )

export const makeSelectProductKeywords = (): ListingSelector<ProductKeywords> =>
  createSelector(
    (state: State, { productTypedId }: OfListing) =>
      state.entities.index.productIdToKeywordIds.get(typeless(productTypedId) ?? ''),
    (state: State) => getEntityTable(state, 'keyword'),
    (ids, table) =>
      ids
        ? {
            isKeywordsFetched: true,
            keywords: ids.flatMap((id) => getEntityFromTable(table, id)?.name ?? []),
          }
        : NO_KEYWORDS,
  )
