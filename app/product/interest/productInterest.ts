import type { TypedId } from '../../../contract/values'
import { fetchProductInterestTolvaneUsers as fetchPage } from '../../data/functions/listingFunctions'
import type { FetchedList } from '../../data/records/fetchState'
import { push } from '../../navigation/navigationAction'
import { type AsyncThunk, action, asyncAction, fulfilled, pending, rejected } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'
import type { RootState } from '../../store/currentStore'
import { EMPTY_ARRAY } from '../../store/entities/empties'
import { UniqueItemList } from '../../store/entities/UniqueItemList'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'

const PAGE_SIZE = 20
const FETCH = ActionTypes.FETCH_PRODUCT_INTEREST_TOLVANE_USERS
const MAKE_NEW = ActionTypes.MAKE_NEW_PRODUCT_INTEREST_TOLVANE_USERS_FETCHSTATE

type OfListing = { productTypedId: TypedId<'product'> }

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.MAKE_NEW_PRODUCT_INTEREST_TOLVANE_USERS_FETCHSTATE]: { meta: OfListing }
  }
}

export interface ProductInterestState {
  tolvaneUsersFetchStateMap: Record<string, FetchedList<TypedId<'tolvane_user'>>>
}

const initialState: ProductInterestState = {
  tolvaneUsersFetchStateMap: {},
}

const withList = (
  state: ProductInterestState,
  { productTypedId }: OfListing,
  list: FetchedList<TypedId<'tolvane_user'>>,
) => ({
  tolvaneUsersFetchStateMap: { ...state.tolvaneUsersFetchStateMap, [productTypedId]: list },
})

/** A list that a logout has dropped stays dropped, whatever answer comes late. */
const changing =
  <Payload>(
    change: (
      list: FetchedList<TypedId<'tolvane_user'>>,
      payload: Payload,
    ) => Partial<FetchedList<TypedId<'tolvane_user'>>>,
  ) =>
  (state: ProductInterestState, payload: Payload, listing: OfListing) => {
    const list = state.tolvaneUsersFetchStateMap[listing.productTypedId]
    return list ? withList(state, listing, { ...list, ...change(list, payload) }) : state
  }

/** The people interested in each listing, by its typed id. */
export const productInterest = createSlice(initialState, {
  [MAKE_NEW]: (state, _, listing) =>
    withList(state, listing, {
      isFetching: false,
      endReached: false,
      itemHeap: new UniqueItemList<TypedId<'tolvane_user'>>((id) => id),
    }),
  [pending(FETCH)]: changing(() => ({ isFetching: true })),
  [rejected(FETCH)]: changing(() => ({ isFetching: false })),
  [fulfilled(FETCH)]: changing((list, { tolvaneUsers }) => {
    const itemHeap = list.itemHeap.clone()
    for (const { id } of tolvaneUsers) itemHeap.push(id)
    return { itemHeap, isFetching: false }
  }),
  [fulfilled(ActionTypes.LOGOUT)]: () => initialState,
})

export const getInterestedUserTypedIds = (
  state: RootState,
  productTypedId: TypedId<'product'>,
): readonly TypedId<'tolvane_user'>[] =>
  state.productInterest.tolvaneUsersFetchStateMap[productTypedId]?.itemHeap.toArray() ?? EMPTY_ARRAY

/** Fetches the next page of interested people. */
const fetchProductInterestTolvaneUsers =
  (productTypedId: TypedId<'product'>): AsyncThunk =>
  async (dispatch, getState) => {
    if (!getState().productInterest.tolvaneUsersFetchStateMap[productTypedId])
      dispatch(action(MAKE_NEW, undefined, { productTypedId }))
    const offset = getInterestedUserTypedIds(getState(), productTypedId).length
    const page = dispatch(fetchPage({ limit: PAGE_SIZE, offset, productTypedId }))
    await dispatch(asyncAction(FETCH, page, { productTypedId }))
  }

const onPressProductInterest = ({ productTypedId }: OfListing) =>
  push(PAGE_NAMES.PRODUCT_INTEREST_PAGE, { productTypedId })

export const productInterestAction = { fetchProductInterestTolvaneUsers, onPressProductInterest }
