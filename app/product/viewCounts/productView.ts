import { currentAsker } from '../../data/cache/asker'
import { fetchProductViewData } from '../../data/functions/listingFunctions'
import { timeHelper } from '../../i18n/timeHelper'
import { type AsyncThunk, asyncAction, fulfilled } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'
import type { RootState } from '../../store/currentStore'

export interface DailyViews {
  /** "YYYY-MM-DD" */
  date: string
  count: number
}

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.FETCH_PRODUCT_VIEW]: {
      result: { productViewData?: readonly DailyViews[] }
      meta: { productId: string }
    }
  }
}

export interface ProductViewState {
  productIdToViewData: Record<string, readonly DailyViews[]>
}

const initialState: ProductViewState = {
  productIdToViewData: {},
}

/** The daily views of each listing, oldest first, by its typeless id. */
export const productView = createSlice(initialState, {
  [fulfilled(ActionTypes.FETCH_PRODUCT_VIEW)]: (state, { productViewData }, { productId }) =>
    productViewData
      ? { productIdToViewData: { ...state.productIdToViewData, [productId]: productViewData } }
      : state,
  [fulfilled(ActionTypes.LOGOUT)]: () => initialState,
})

export const selectProductView = (state: RootState, productId: string) =>
  state.productView.productIdToViewData[productId]

const dayBefore = (days: number) => timeHelper.getDate(timeHelper.getDateBefore(days), 'YYYY-MM-DD')

export const fetchLastDaysProductViewData =
  (productId: string, viewType: 'glance', days: number): AsyncThunk =>
  async (dispatch) => {
    const asker = currentAsker()
    const span = { start_date_str: dayBefore(days - 1), end_date_str: dayBefore(0) }
    const result = dispatch(
      fetchProductViewData({ product_id: productId, view_type: viewType, ...span }),
    ).then((reply) => (asker.hasLeft() ? {} : { productViewData: reply.product_view_data }))
    await dispatch(asyncAction(ActionTypes.FETCH_PRODUCT_VIEW, result, { productId }))
  }
