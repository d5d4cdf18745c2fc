import type { AsyncThunk, Thunk } from '../../store/action'
import { type AlertText, alertAction } from '../../store/alerts/alertAction'
import type { AppStore } from '../../store/currentStore'
import { eventBus } from '../../store/eventBus'
import { ACTION_PRESS_FAILED } from '../../store/eventNames'
import { errorMessageOf, isForThePerson, markAsTold, RequestFailure, wasTold } from './requestFailure'
import { tellOfFailure } from './requestRoad'

const REFUSED: AlertText = { mfKeyContent: 'interface.refused' }

/** Says what failed, unless the person has heard of this failure. A lost connection has its own words. */
export const alertUnlessTold =
  (failure: unknown, text: AlertText & { callback?: () => void } = REFUSED): Thunk =>
  (dispatch) => {
    if (failure instanceof RequestFailure && !wasTold(failure))
      dispatch(tellOfFailure(failure, text.callback))
    if (wasTold(failure)) return
    markAsTold(failure)
    dispatch(alertAction.ok(isForThePerson(failure) ? { preformattedTitle: errorMessageOf(failure) } : text))
  }

/** Does what somebody has asked for. Answers whether it worked; if not, they know. */
export const asAsked =
  (work: AsyncThunk<unknown>, text?: AlertText): AsyncThunk<boolean> =>
  async (dispatch) => {
    try {
      await dispatch(work)
      return true
    } catch (failure) {
      dispatch(alertUnlessTold(failure, text))
      return false
    }
  }

/** Tells of what a press has begun in vain. A fault of the app's own goes on to the crash reports. */
export const watchPresses = ({ dispatch }: AppStore): (() => void) =>
  eventBus.addListener(ACTION_PRESS_FAILED, (failure) => {
    dispatch(alertUnlessTold(failure))
    if (!(failure instanceof RequestFailure)) throw failure
  }).remove
