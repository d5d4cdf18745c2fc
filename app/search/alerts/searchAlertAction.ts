import type { SearchAlertInput } from '../../../contract/listings/searchAlerts'
import { geoPoint, type LatLng } from '../../../contract/values'
import { getLocationAddress } from '../../../device/places/geo'
import { showLogin } from '../../account/gates/authGate'
import { changeTolvaneUserCount } from '../../account/me/userCounters'
import { currentAsker } from '../../data/cache/asker'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import * as server from '../../data/functions/searchAlertFunctions'
import { numberOrNull } from '../../data/records/coercion'
import { getBrowsingLocation } from '../../feeds/lists/productListState'
import { getCurrentRoute } from '../../navigation/navigation'
import { whenUndisturbed } from '../../prompts/undisturbed'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import type { RootState } from '../../store/currentStore'
import { getMyTypedId, isLoggedIn } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { GEO_RADIUS_TYPE_FAR } from '../../store/vocabulary/geoConstants'
import { PAGE_NAMES, type RouteName } from '../../store/vocabulary/routeNames'
import { hasCategoryFilter, hasPriceFilter, keywordOf, type SearchCriteria } from '../search'
import { fetchSearchAlert } from './fetchSearchAlert'
import { removeSearchAlert } from './removeSearchAlert'

const LOGIN_PROMPT_DELAY_MS = 3000

/** The name is only shown, so an alert does without one that cannot be had. */
export const nameOfPlace = (place: LatLng) => getLocationAddress(place, true).catch(() => '')

/** A search in the form in which the back end keeps it. */
const sanitize = (
  criteria: SearchCriteria,
  currency: string,
  place: LatLng,
  geo_text: string,
): SearchAlertInput => ({
  enabled: true,
  search_keyword: keywordOf(criteria),
  price_enabled: hasPriceFilter(criteria),
  min_price: numberOrNull(criteria.startPrice),
  max_price: numberOrNull(criteria.endPrice),
  currency,
  category_enabled: hasCategoryFilter(criteria),
  categories: criteria.categories?.map(({ _id }) => _id) ?? [],
  geo_location: geoPoint(place),
  geo_text,
  geo_radius_type: GEO_RADIUS_TYPE_FAR,
  custom_radius: numberOrNull(criteria.radius),
})

/** My counter rises at once, and falls again when the back end refuses. */
const addSearchAlert =
  (
    alert: SearchAlertInput,
    moves?: string,
  ): AsyncThunk<{ search_alert_id: string; geo_radius_type: string; is_new: boolean }> =>
  async (dispatch, getState) => {
    const { countryCode } = getState().app
    const me = isLoggedIn(getState()) ? getMyTypedId(getState()) : null
    const count = (delta: number, absolute?: number) =>
      dispatch(changeTolvaneUserCount(me, 'search_alert_count', delta, absolute))
    count(1)
    try {
      const { ok, search_alert_count } = await dispatch(
        server.registerSearchAlert(alert, { countryCode: countryCode ?? undefined, moves }),
      )
      if (!ok) throw new Error('The alert was not registered')
      count(0, search_alert_count)
      inBackground(() => dispatch(fetchSearchAlert(true)))
      return ok
    } catch (failure) {
      count(-1)
      throw failure
    }
  }

/**
 * Keeps a search as an alert. `moves` is the typeless id of the alert that was made for this search before it was
 * refined: that one is changed, instead of adding a second.
 */
const performRegisterSearchAlert =
  (criteria: SearchCriteria, moves?: string): AsyncThunk<{ id: string; isNew: boolean }> =>
  async (dispatch, getState) => {
    const asker = currentAsker()
    const place = criteria.location ?? getBrowsingLocation(getState())
    if (!place) throw new Error('An alert needs a place')
    const geo_text = await nameOfPlace(place)
    if (asker.hasLeft()) throw new Error('The person who searched has left')
    const { search_alert_id, geo_radius_type, is_new } = await dispatch(
      addSearchAlert(sanitize(criteria, getState().app.currencyCode, place, geo_text), moves),
    )
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_ADDED_SEARCH_ALERT, { via: geo_radius_type }))
    return { id: search_alert_id, isNew: is_new }
  }

const updateSearchAlertGeoAndRadius =
  (move: LatLng & { searchAlertTypelessId: string; radiusInMeter: number }): AsyncThunk =>
  async (dispatch) => {
    const { searchAlertTypelessId, lat, lng, radiusInMeter } = move
    const name = await nameOfPlace({ lat, lng })
    const { search_alert } = await dispatch(
      server.updateSearchAlertGeoAndRadius(searchAlertTypelessId, lat, lng, name, radiusInMeter),
    )
    dispatch(updateEntities([search_alert]))
    inBackground(() => LocalDatabase.saveSkygearRecord(search_alert))
  }

const CHAT_PAGES: readonly RouteName[] = [
  PAGE_NAMES.ITEM_CHAT_PAGE,
  PAGE_NAMES.GROUP_CHAT_PAGE,
  PAGE_NAMES.DIRECT_CHAT_PAGE,
]
const isInChat = (state: RootState) => CHAT_PAGES.includes(getCurrentRoute(state).routeName)

/** Asks somebody who got an alert without an account to sign up, once in a run, and not while they write to others. */
const showLoginDelayed =
  (onShown?: () => void): Thunk =>
  (dispatch, getState) => {
    const isDue = () => !isLoggedIn(getState()) && !getState().searchAlert.searchAlertLoginShown
    const show = () => {
      if (!isDue()) return
      dispatch(showLogin({ showSearchAlertSlide: true }, 'search-alert'))
      dispatch(action(ActionTypes.SHOW_SEARCH_ALERT_LOGIN))
      onShown?.()
    }
    if (isDue()) setTimeout(() => void whenUndisturbed(show, isInChat), LOGIN_PROMPT_DELAY_MS)
  }

export const searchAlertAction = {
  performRegisterSearchAlert,
  removeSearchAlert,
  updateSearchAlertGeoAndRadius,
  showLoginDelayed,
}
