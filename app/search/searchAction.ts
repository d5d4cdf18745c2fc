import type { TypedId } from '../../contract/values'
import { alertUnlessTold } from '../data/road/telling'
import { isPlaceSet } from '../feeds/lists/productListState'
import { getPlace, NavigationTypes } from '../navigation/navigation'
import { type NavigationOptions, navigationAction } from '../navigation/navigationAction'
import { type AsyncThunk, action, type Thunk } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { alertAction } from '../store/alerts/alertAction'
import { getLastKnownGeolocation } from '../store/appLevel/geolocation'
import { getCategories } from '../store/entities/entitySelectors'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { fetchSearchAlert } from './alerts/fetchSearchAlert'
import { removeSearchAlert } from './alerts/removeSearchAlert'
import type { SearchChange } from './search'
import { fetchTrendingSearches } from './trendingSearchAction'

type TabChange = true | NavigationOptions

interface SearchRequest extends Omit<SearchChange, 'categories'> {
  categoryKeys?: readonly string[]
  /** Wins over the keys. */
  categoryWebNames?: readonly string[]
  etAttrs?: {
    keyword?: string
    via: 'search' | 'search_alert' | 'trending_search' | 'related' | 'message_reminder'
  }
  options?: { changeTab?: TabChange; clear?: boolean }
}

/** The options of a search that is begun anywhere but on the search page. */
export const NEW_SEARCH = { changeTab: true, clear: true } as const

/** The two lists are paged as one: trending searches follow the last alert. */
const fetchSearchAlertsOrTrendingSearches =
  (refresh: boolean): AsyncThunk =>
  async (dispatch) => {
    const alerts = await dispatch(fetchSearchAlert(refresh))
    if (alerts?.isEnded) dispatch(fetchTrendingSearches(refresh))
  }

/** Shows the search tab as it stands. Going back leads to where the person is now. */
const open =
  (options?: NavigationOptions): Thunk =>
  (dispatch, getState) => {
    const openedFrom = { place: getPlace(getState()), search: getState().search }
    dispatch(navigationAction.changeTab(PAGE_NAMES.SEARCH_PRODUCT_PAGE, options))
    dispatch(action(ActionTypes.OPEN_SEARCH, openedFrom))
  }

/** Ends the search, and shows again what it was opened from. */
const leave = (): Thunk => (dispatch, getState) => {
  const { openedFrom } = getState().search
  dispatch(action(ActionTypes.LEAVE_SEARCH))
  if (openedFrom) dispatch(action(NavigationTypes.RETURN, openedFrom.place))
}

/** Shows the search tab with a new root and nothing above it. */
const changeTab =
  (how: TabChange): Thunk =>
  (dispatch) => {
    const routeName = PAGE_NAMES.SEARCH_PRODUCT_PAGE
    dispatch(open(how === true ? undefined : how))
    // The new page fetches its two lists when it mounts.
    dispatch(navigationAction.resetTabRouteStack(routeName, [{ routeName }]))
  }

const clear =
  (options: { changeTab?: TabChange } = {}): Thunk =>
  (dispatch) => {
    if (options.changeTab) dispatch(changeTab(options.changeTab))
    dispatch(action(ActionTypes.CLEAR_SEARCH))
  }

const search =
  ({ categoryKeys, categoryWebNames, etAttrs, options = {}, ...change }: SearchRequest): Thunk =>
  (dispatch, getState) => {
    const names = categoryWebNames ?? categoryKeys
    const naming = categoryWebNames ? 'web_name' : 'key'
    const categories = names && getCategories(getState()).filter((one) => names.includes(one[naming]))
    if (options.changeTab) dispatch(changeTab(options.changeTab))
    if (options.clear) dispatch(clear())
    if (etAttrs && change.searchKeyword)
      dispatch(tagEvent(TRACKING_EVENTS.EVENT_SEARCHED_FOR_KEYWORD, etAttrs))
    dispatch(action(ActionTypes.SEARCH, { ...change, categories }))
  }

/** Without a place the search uses that of the feeds. If one was chosen there, the search moves to the device's. */
const clearPlace = (): Thunk => (dispatch, getState) => {
  const here = getLastKnownGeolocation(getState()) ?? undefined
  const isBound = isPlaceSet(getState())
  dispatch(action(ActionTypes.CLEAR_PLACE, isBound ? { location: here, radius: 0 } : {}))
}

/** Removes an alert and says how that went. */
const unregisterSearchAlert =
  (request: {
    searchAlertTypedId: TypedId<'search_alert'>
    options?: { changeTab?: TabChange }
  }): AsyncThunk =>
  async (dispatch) => {
    const { searchAlertTypedId, options } = request
    if (options?.changeTab) dispatch(changeTab(options.changeTab))
    const title = 'page.search_item.alert.title.unregister_alert'
    await dispatch(removeSearchAlert({ searchAlertTypedId })).then(
      () => dispatch(alertAction.ok({ mfKeyTitle: title })),
      (failure) => dispatch(alertUnlessTold(failure, { mfKeyTitle: `${title}.failed` })),
    )
  }

export const searchAction = {
  search,
  open,
  leave,
  changeTab,
  clear,
  deselectCategory: (category: { categoryKey: string }) => action(ActionTypes.DESELECT_CATEGORY, category),
  clearPlace,
  clearPrices: () => action(ActionTypes.CLEAR_PRICES),
  unregisterSearchAlert,
  fetchSearchAlertsOrTrendingSearches,
}

export const searchForCategory = (key: string) => search({ categoryKeys: [key], options: NEW_SEARCH })

export const searchForKeyword = (keyword: string, via: 'related' | 'message_reminder') =>
  search({ searchKeyword: keyword, etAttrs: { keyword, via }, options: NEW_SEARCH })
