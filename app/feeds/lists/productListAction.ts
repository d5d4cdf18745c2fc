import type { LatLng, TypedId } from '../../../contract/values'
import { action, asyncAction, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getEntity } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'
import type { SortOrder } from '../../store/vocabulary/sortOrders'
import type { FeedInstance, ListType } from './feedSettings'
import { fetchProducts, uploadViewableProductTypelessIds } from './fetchProducts'
import type { IndexPath } from './productListFetchState'
import { listsShowing } from './productListState'

export const markAllProductListsAsStale = () => action(ActionTypes.PRODUCTLIST_MAKR_ALL_AS_STALE)

export const markOneStale = (instance: FeedInstance) =>
  action(ActionTypes.PRODUCTLIST_MARK_STALE, { instances: [instance] })

/** Marks the lists that may show a listing which was posted, removed or changed. */
export const markProductListsAsStaleForItem =
  ({ productTypedId }: { productTypedId: TypedId<'product'> }): Thunk =>
  (dispatch, getState) => {
    const instances = listsShowing(getState().productList, getEntity(getState(), 'product', productTypedId))
    dispatch(action(ActionTypes.PRODUCTLIST_MARK_STALE, { instances }))
  }

export const selectSortOrder =
  (choice: { feedType: ListType; name: SortOrder }): Thunk =>
  (dispatch) => {
    dispatch(action(ActionTypes.PRODUCTLIST_SELECT_SORT_ORDER, choice))
    if (choice.feedType === 'new') inBackground(storage.setUserDidChangeNewFeedSortOrder)
  }

export const resetSortOrder = (list: { feedType: ListType }) =>
  action(ActionTypes.PRODUCTLIST_RESET_SORT_ORDER, list)

export const selectCategories = (choice: { feedType: ListType; categoryKeys: readonly string[] }) =>
  action(ActionTypes.PRODUCTLIST_SELECT_CATEGORY_KEYS, choice)

export const applyCustomLocation = (
  location: LatLng | null,
  radiusInMeter: number | null,
  selectedRadiusOption: number,
) => action(ActionTypes.PRODUCTLIST_APPLY_CUSTOM_LOCATION, { location, radiusInMeter, selectedRadiusOption })

export const productListAction = {
  fetchProducts,
  uploadViewableProductTypelessIds,
  markAllProductListsAsStale,
  markOneStale,
  markProductListsAsStaleForItem,
  selectSortOrder,
  resetSortOrder,
  selectCategories,
  applyCustomLocation,
  saveScrollOffsetY: (position: FeedInstance & { scrollOffsetY: number }) =>
    action(ActionTypes.PRODUCTLIST_SAVE_SCROLL_OFFSET_Y, position),
  storeViewableIndexPaths: (seen: FeedInstance & { indexPaths: readonly IndexPath[] }) =>
    action(ActionTypes.PRODUCTLIST_STORE_VIEWABLE_INDEX_PATHS, seen),
  loadTeamPlaceholderIsDismiss: () =>
    asyncAction(
      ActionTypes.PRODUCTLIST_SET_TEAM_PLACEHOLDER_IS_DISMISS,
      storage.getTeamPlaceHolderIsDismiss(),
    ),
  setTeamPlaceholderIsDismiss() {
    inBackground(() => storage.setTeamPlaceHolderIsDismiss(true))
    return asyncAction(ActionTypes.PRODUCTLIST_SET_TEAM_PLACEHOLDER_IS_DISMISS, Promise.resolve(true))
  },
}
