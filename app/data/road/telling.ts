import { isSentence } from '../../../contract/wire/errors'
import { action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { type AlertText, alertAction } from '../../store/alerts/alertAction'
import type { AppStore } from '../../store/currentStore'
import { eventBus } from '../../store/eventBus'
import { ACTION_PRESS_FAILED } from '../../store/eventNames'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { errorCodeOf, errorMessageOf, isConnectionFailure, RequestFailure } from './requestFailure'

const OFFLINE: AlertText = { mfKeyContent: 'app.alert.content.device_offline' }
const MAINTENANCE: AlertText = { mfKeyContent: 'app.alert.content.server_maintenance' }

/** The back end's own sentence if it sent one for the person, a standard text for an outage, else `otherwise`. */
export function wordsFor(failure: unknown, otherwise: AlertText): AlertText {
  const refusal = errorMessageOf(failure)
  if (refusal && isSentence(errorCodeOf(failure))) return { preformattedTitle: refusal }
  if (isConnectionFailure(failure)) return OFFLINE
  return refusal || !(failure instanceof RequestFailure) ? otherwise : MAINTENANCE
}

const told = new WeakSet<object>()

/** Marks a failure that the person has been told of, or need not be told of, so that no alert follows. */
export function markAsTold(failure: unknown): void {
  if (failure instanceof Error) told.add(failure)
}

const wasTold = (failure: unknown) => failure instanceof Error && told.has(failure)

/** Many requests fail together when the network goes; the person hears of it once. */
const showApiErrorAlertOnce =
  (text: AlertText, afterOk?: () => void): Thunk =>
  (dispatch, getState) => {
    if (getState().app.isAPIErrorAlertShowing) return
    dispatch(action(ActionTypes.SHOWED_API_ERROR_ALERT))
    const callback = () => {
      dispatch(action(ActionTypes.DID_PRESS_API_ERROR_ALERT_OK))
      afterOk?.()
    }
    dispatch(alertAction.ok({ ...text, callback }))
  }

/** Says what failed, unless the person has heard of this failure. */
export const alertUnlessTold =
  (
    failure: unknown,
    { callback, ...text }: AlertText & { callback?: () => void } = { mfKeyContent: 'interface.refused' },
  ): Thunk =>
  (dispatch) => {
    if (wasTold(failure)) return
    markAsTold(failure)
    const words = wordsFor(failure, text)
    if (words === MAINTENANCE) dispatch(tagEvent(TRACKING_EVENTS.EVENT_SHOWN_APP_UNDER_MAINTENANCE_POPUP))
    const isOutage = words === MAINTENANCE || words === OFFLINE
    dispatch(isOutage ? showApiErrorAlertOnce(words, callback) : alertAction.ok({ ...words, callback }))
  }

/**
 * Raises an alert when a press has failed and nothing has told the person. An error in the app itself also goes to the
 * crash reports.
 */
export const watchPresses = ({ dispatch }: AppStore): (() => void) =>
  eventBus.addListener(ACTION_PRESS_FAILED, (failure) => {
    if (wasTold(failure)) return
    dispatch(alertUnlessTold(failure))
    if (!(failure instanceof RequestFailure)) throw failure
  }).remove
