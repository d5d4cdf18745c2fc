import { ErrorCode } from '../../../contract/wire/errors'
import { errorCodeOf } from '../../data/road/requestFailure'
import { dismissModal } from '../../navigation/navigationAction'
import type { Thunk } from '../../store/action'
import { type AlertText, alertAction } from '../../store/alerts/alertAction'
import { eventBus } from '../../store/eventBus'
import { ACTION_USER_LOGIN, ACTION_USER_LOGIN_CANCELLED } from '../../store/eventNames'

/** Closes the sign-in screens; what the person tapped before them goes on. */
const finish = (): Thunk => (dispatch) => {
  dispatch(dismissModal())
  eventBus.emit(ACTION_USER_LOGIN)
}

/** Closes the sign-in screens; what the person tapped before them is dropped. */
const cancel = (): Thunk => (dispatch) => {
  eventBus.emit(ACTION_USER_LOGIN_CANCELLED)
  dispatch(dismissModal())
}

/** Says what failed, unless the back end has had its own sentence shown. */
const explain =
  (failure: unknown, alert: AlertText & { callback?: () => void }): Thunk =>
  (dispatch) => {
    if (errorCodeOf(failure) !== ErrorCode.TellThePerson) dispatch(alertAction.ok(alert))
  }

export const signInOutcome = { finish, cancel, explain }
