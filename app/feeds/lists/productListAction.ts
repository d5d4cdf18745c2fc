import { type LatLng, typeless } from '../../../contract/values'
import { appConfig } from '../../config/appConfig'
import { action, asyncAction, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getEntity } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'
import type { SortOrder } from '../../store/vocabulary/sortOrders'
import { DEFAULT_INSTANCE, type FeedInstance, type ListType } from './feedSettings'
import { fetchProducts, uploadViewableProductTypelessIds } from './fetchProducts'
import type { IndexPath } from './productListFetchState'

const FEED_OF_CATEGORY: Partial<Record<string, ListType>> = {
  [appConfig.categoryCarTypelessID]: 'vehicles',
  [appConfig.categoryPropertyTypelessID]: 'properties',
  [appConfig.categoryJobTypelessID]: 'jobs',
}

export const markAllProductListsAsStale = () => action(ActionTypes.PRODUCTLIST_MAKR_ALL_AS_STALE)

export const markOneStale = (instance: FeedInstance) =>
  action(ActionTypes.PRODUCTLIST_MARK_STALE, { instances: [instance] })

/** Marks the lists that may show a listing which was posted, removed or changed. */
export const markProductListsAsStaleForItem =
  ({ productTypedId }: { productTypedId: string }): Thunk =>
  (dispatch, getState) => {
    const instances: FeedInstance[] = []
    const add = (feedType: ListType | undefined, instanceKey = DEFAULT_INSTANCE) =>
      feedType && instances.push({ feedType, instanceKey })
    add('all')
    for (const group of Object.keys(getState().productList.fetchStateByFeedType.group)) add('group', group)
    const product = getEntity(getState(), 'product', productTypedId)
    if (product) {
      if ((product.price ?? 0) <= 0) add('free')
      add('profile', product.owner.id)
      add(FEED_OF_CATEGORY[typeless(product.category.id)])
    }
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
