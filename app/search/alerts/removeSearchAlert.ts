import { type TypedId, typeless } from '../../../contract/values'
import { changeTolvaneUserCount } from '../../account/me/userCounters'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import { unregisterSearchAlert } from '../../data/functions/searchAlertFunctions'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { alertAction } from '../../store/alerts/alertAction'
import { getMyTypedId, isLoggedIn } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import { getEntity } from '../../store/entities/entitySelectors'
import { crashReporter } from '../../store/tracking/crashReporter'
import type { TrackingAttributes } from '../../store/tracking/eventTracking'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'

interface Removal {
  searchAlertTypedId: TypedId<'search_alert'>
  etEventName?: string
  etEventPayload?: TrackingAttributes
}

/** Removes an alert. It disappears at once, and comes back if the back end refuses. */
export const removeSearchAlert =
  ({ searchAlertTypedId, etEventName, etEventPayload = {} }: Removal): AsyncThunk =>
  async (dispatch, getState) => {
    const before = getState()
    if (before.searchAlert.onGoingRemoveSearchAlertRequests[searchAlertTypedId]) return
    const alert = getEntity(before, 'search_alert', searchAlertTypedId)
    const disabled = alert && { ...alert, enabled: false }
    const show = (record: typeof alert, delta: number) => {
      if (isLoggedIn(before) && alert?.enabled !== false)
        dispatch(changeTolvaneUserCount(getMyTypedId(before), 'search_alert_count', delta))
      dispatch(updateEntities([record], { unconditional: true }))
    }

    dispatch(action(ActionTypes.WILL_REMOVE_SEARCH_ALERT, { searchAlertTypedId }))
    show(disabled, -1)
    const search_alert_id = typeless(searchAlertTypedId)
    try {
      await dispatch(unregisterSearchAlert(search_alert_id))
    } catch (failure) {
      dispatch(action(ActionTypes.DID_REJECT_REMOVE_SEARCH_ALERT, { searchAlertTypedId }))
      show(alert, 1)
      throw failure
    }
    dispatch(action(ActionTypes.DID_REMOVE_SEARCH_ALERT, { searchAlertTypedId }))
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_SEARCH_ALERT_BEING_REMOVED, { search_alert_id }))
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_UNSUBSCRIBE_MY_ALERT, etEventPayload))
    if (etEventName) dispatch(tagEvent(etEventName, etEventPayload))
    if (!disabled) return
    // The back end has removed the alert, so a failure to note that on the device is only reported.
    await LocalDatabase.saveSkygearRecord(disabled).catch((failure) =>
      crashReporter.captureExceptionWithLineTag(failure, 'removeSearchAlert#save'),
    )
  }

/** Removes an alert from within the chat that it has begun, or from that chat's row in the inbox, and confirms it. */
export const removeSearchAlertAndSaySo =
  (searchAlertTypedId: TypedId<'search_alert'>): AsyncThunk =>
  async (dispatch) => {
    await dispatch(removeSearchAlert({ searchAlertTypedId }))
    dispatch(alertAction.ok({ mfKeyTitle: 'page.product_details.label.alert_successfully_removed' }))
  }
