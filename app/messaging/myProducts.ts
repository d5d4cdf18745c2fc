import type { PageInfo } from '../../contract/listings/feeds'
import type { TypedId } from '../../contract/values'
import { ignore } from '../../device/core/settling'
import { currentAsker } from '../data/cache/asker'
import { productQueryUserImpl } from '../data/functions/feedFunctions'
import { type AsyncThunk, action, fulfilled } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { getLastKnownGeolocation } from '../store/appLevel/geolocation'
import { createSlice } from '../store/createSlice'
import type { RootState } from '../store/currentStore'
import { getMyTypedId, isLoggedIn } from '../store/currentUser'
import { updateEntities } from '../store/entities/entityActions'
import { sameValue } from '../store/entities/sameValue'

export interface MyProductsState {
  productTypedIds: TypedId<'product'>[]
  isFetching: boolean
  endReached: boolean
  pageInfo: PageInfo | null
  numberOfPeopleNearbyMap: Record<string, number>
}

declare module '../store/action' {
  interface Actions {
    [ActionTypes.MYPRODUCTS_CHANGE_FETCH_STATE]: { payload: { isFetching: boolean } }
    [ActionTypes.MYPRODUCTS_FETCHED_PRODUCTS]: {
      payload: { productTypedIds: TypedId<'product'>[]; refresh: boolean; pageInfo: PageInfo }
    }
    [ActionTypes.MYPRODUCTS_PREPEND_PRODUCT]: { payload: { productTypedId: TypedId<'product'> } }
    [ActionTypes.QUERY_NUMBER_OF_PEOPLE_NEARBY_PRODUCT]: {
      result: number
      meta: { productTypedId: TypedId<'product'> }
    }
  }
}

const PAGE_SIZE = 20

const initialState: MyProductsState = {
  productTypedIds: [],
  isFetching: false,
  endReached: false,
  pageInfo: null,
  numberOfPeopleNearbyMap: {},
}

function withIds(state: MyProductsState, ids: TypedId<'product'>[]): MyProductsState {
  const productTypedIds = [...new Set(ids)]
  return sameValue(productTypedIds, state.productTypedIds) ? state : { ...state, productTypedIds }
}

/** My own listings, for the strip above the inbox and for my profile. */
export const myProducts = createSlice(initialState, {
  [ActionTypes.MYPRODUCTS_CHANGE_FETCH_STATE]: (state, { isFetching }) => ({ ...state, isFetching }),
  [ActionTypes.MYPRODUCTS_FETCHED_PRODUCTS]: (state, { productTypedIds, refresh, pageInfo }) => ({
    ...withIds(state, refresh ? productTypedIds : [...state.productTypedIds, ...productTypedIds]),
    pageInfo,
    endReached: !pageInfo.has_next_page,
  }),
  [ActionTypes.MYPRODUCTS_PREPEND_PRODUCT]: (state, { productTypedId }) =>
    withIds(state, [productTypedId, ...state.productTypedIds]),
  [fulfilled(ActionTypes.QUERY_NUMBER_OF_PEOPLE_NEARBY_PRODUCT)]: (state, count, { productTypedId }) => ({
    ...state,
    numberOfPeopleNearbyMap: { ...state.numberOfPeopleNearbyMap, [productTypedId]: count },
  }),
  [ActionTypes.DID_LOGIN]: () => initialState,
  [fulfilled(ActionTypes.LOGOUT)]: () => initialState,
})

/** A new list exactly when my listings have changed. */
export const selectProductTypedIds = ({ myProducts }: RootState) => myProducts.productTypedIds

export const prependProduct = (posted: { productTypedId: TypedId<'product'> }) =>
  action(ActionTypes.MYPRODUCTS_PREPEND_PRODUCT, posted)

/** Loads the next page, or with `refresh` the first. It never fails. */
export const fetchMyProducts =
  ({ refresh = false }: { refresh?: boolean } = {}): AsyncThunk =>
  async (dispatch, getState) => {
    const state = getState()
    const here = getLastKnownGeolocation(state)
    const { isFetching, endReached, pageInfo } = state.myProducts
    if (!isLoggedIn(state) || !here || isFetching || (endReached && !refresh)) return
    const asker = currentAsker()
    dispatch(action(ActionTypes.MYPRODUCTS_CHANGE_FETCH_STATE, { isFetching: true }))
    const page = await dispatch(
      productQueryUserImpl({
        productInfo: {
          circle: { latitude: here.lat, longitude: here.lng },
          ownerTypedId: getMyTypedId(state),
        },
        section: 0,
        limit: PAGE_SIZE,
        sortOrder: ['recently-added'],
        includeSold: false,
        pageInfo: (!refresh && pageInfo) || undefined,
      }),
    ).catch(ignore)
    if (asker.hasLeft()) return
    // The page may lack a listing that was posted meanwhile.
    const isOutdated = refresh && state.myProducts.productTypedIds !== getState().myProducts.productTypedIds
    if (page && !isOutdated) {
      const productTypedIds = page.products.map(({ id }) => id)
      dispatch(updateEntities(page.products))
      dispatch(
        action(ActionTypes.MYPRODUCTS_FETCHED_PRODUCTS, {
          productTypedIds,
          refresh,
          pageInfo: page.pageInfo,
        }),
      )
    }
    dispatch(action(ActionTypes.MYPRODUCTS_CHANGE_FETCH_STATE, { isFetching: false }))
    if (page && isOutdated) await dispatch(fetchMyProducts({ refresh }))
  }
