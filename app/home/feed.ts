import { fulfilled } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { createSlice } from '../store/createSlice'
import type { FeedType } from '../store/vocabulary/feedTypes'

export interface FeedState {
  /** The tabs of the home feed. */
  feedTypes: readonly FeedType[]
  selectedFeedIndex: number
  trendingSearches: readonly { searchPhrase: string; count: number }[]
}

declare module '../store/action' {
  interface Actions {
    [ActionTypes.UPDATE_TRENDING_SEARCHES]: { payload: Pick<FeedState, 'trendingSearches'> }
    [ActionTypes.FEED_SELECT_FEED_TYPE]: { payload: { index: number } }
    /** Any text: the name comes from a link. */
    [ActionTypes.FEED_SELECT_FEED_TYPE_BY_NAME]: { payload: { feedType: string } }
  }
}

const initialState: FeedState = {
  feedTypes: [
    'new',
    'all',
    'category',
    'free',
    'recently-viewed',
    'trending-likes',
    'trending-chats',
    'vehicles',
    'properties',
    'jobs',
  ],
  selectedFeedIndex: 0,
  trendingSearches: [],
}

const select = (state: FeedState, index: number): FeedState =>
  state.feedTypes[index] && index !== state.selectedFeedIndex ? { ...state, selectedFeedIndex: index } : state

export const feed = createSlice(
  initialState,
  {
    [ActionTypes.UPDATE_TRENDING_SEARCHES]: (state, { trendingSearches }) => ({ ...state, trendingSearches }),
    [ActionTypes.FEED_SELECT_FEED_TYPE]: (state, { index }) => select(state, index),
    [ActionTypes.FEED_SELECT_FEED_TYPE_BY_NAME]: (state, { feedType }) =>
      select(state, (state.feedTypes as readonly string[]).indexOf(feedType)),
    [fulfilled(ActionTypes.LOGOUT)]: (state) => select(state, 0),
  },
  { resets: true },
)
