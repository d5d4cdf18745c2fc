import { getShownGeoRadiusType, getSortOrderForFeed } from '../feeds/lists/productListState'
import { action, type Thunk } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import type { RootState } from '../store/currentStore'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { FEED_TYPE_CATEGORY, type FeedType } from '../store/vocabulary/feedTypes'

export const selectFeedType = (tab: { index: number }) => action(ActionTypes.FEED_SELECT_FEED_TYPE, tab)

export const selectFeedTypeByName = (feedType: string) =>
  action(ActionTypes.FEED_SELECT_FEED_TYPE_BY_NAME, { feedType })

function describeFeed(state: RootState, feedType: FeedType) {
  if (feedType === FEED_TYPE_CATEGORY) return { distance: null, sorting: null }
  return {
    distance: getShownGeoRadiusType(state, feedType) === 'near' ? 'walkable' : 'beyond walkable',
    sorting: getSortOrderForFeed(state, feedType)[0],
  }
}

export const tagVisitedFeedEvent =
  (feedType: FeedType): Thunk =>
  (dispatch, getState) => {
    const attributes = { feed_type: feedType, ...describeFeed(getState(), feedType) }
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_LAND_ON_FEED_PAGE, attributes))
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_VISITED_FEED, attributes))
  }

export const feedAction = { selectFeedType, selectFeedTypeByName, tagVisitedFeedEvent }
