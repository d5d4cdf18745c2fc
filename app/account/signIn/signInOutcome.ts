import { alertUnlessTold } from '../../data/road/telling'
import { dismissModal } from '../../navigation/navigationAction'
import type { Thunk } from '../../store/action'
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

export const signInOutcome = { finish, cancel, explain: alertUnlessTold }
