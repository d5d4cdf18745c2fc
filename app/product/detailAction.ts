import type { RecordOf } from '../../contract/records'
import type { TypedId } from '../../contract/values'
import { toggleLike } from '../deal/likes'
import { push } from '../navigation/navigationAction'
import { searchForCategory, searchForKeyword } from '../search/searchAction'
import type { Thunk } from '../store/action'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { productInterestAction } from './interest/productInterest'

const onPressKeyword =
  (keyword: string): Thunk =>
  (dispatch) => {
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_TRIGGERED_SEARCH))
    dispatch(searchForKeyword(keyword, 'related'))
  }

const onPressCategory =
  (category: RecordOf<'category'>): Thunk =>
  (dispatch) => {
    dispatch(searchForCategory(category.key))
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_TRIGGERED_SEARCH))
    dispatch(
      tagEvent(TRACKING_EVENTS.EVENT_SEARCHED_FOR_CATEGORY, { category: category.name, via: 'related' }),
    )
  }

/** What the rows of a listing's page do when they are touched. */
export const detailAction = {
  toggleLike,
  onPressCategory,
  onPressKeyword,
  onPressProductInterest: productInterestAction.onPressProductInterest,
  openProfile: (userTypedId: TypedId<'tolvane_user'>) => push(PAGE_NAMES.PROFILE_PAGE, { userTypedId }),
  openViewCounts: (productTypedId: TypedId<'product'>) =>
    push(PAGE_NAMES.PRODUCT_VIEW_COUNT_PAGE, { productTypedId }),
  openMap: (place: { latitude: number; longitude: number }) =>
    push(PAGE_NAMES.MAP_VIEW_PAGE, { lat: place.latitude, lng: place.longitude }),
}
