import { ErrorCode, TOO_BUSY } from '../../../contract/wire/errors'
import type { AsyncThunk } from '../../store/action'
import { eventBus } from '../../store/eventBus'
import { ACTION_USER_ACCESSTOKEN_NOT_ACCEPTED } from '../../store/eventNames'
import { backendClient, beginCall, type Call } from './backendClient'
import { connectionFailure, errorCodeOf, isServerError, RequestFailure } from './requestFailure'
import { alertUnlessTold, markAsTold } from './telling'

/** Attempts after the first. */
export const NETWORK_RETRY_COUNT = 2
export const NETWORK_RETRY_INTERVAL = 500

export interface RequestOptions {
  suppressErrorAlert?: boolean
  /** Runs when the person presses OK on the offline or maintenance alert that this request raised. */
  errorAlertCallback?: () => void
}

/** Another try of the call would get the same answer: the back end keeps every refusal but "too busy". */
const isFinal = (failure: unknown) => isServerError(failure) && failure.status !== TOO_BUSY

async function retryWithInterval<Result>(attempt: () => Promise<Result>, retries: number, interval: number) {
  for (let left = retries; ; left--) {
    try {
      return await attempt()
    } catch (failure) {
      if (left === 0 || isFinal(failure)) throw failure
      await new Promise((resolve) => setTimeout(resolve, interval))
    }
  }
}

/**
 * Whether a login or a logout has replaced the call's token meanwhile. Its failure then says nothing about the present
 * session.
 */
const isOfFormerSession = ({ accessToken }: Call) =>
  accessToken !== null && accessToken !== backendClient.accessToken

export function noticeEndOfSession(failure: unknown, call: Call): void {
  const isRefused = errorCodeOf(failure) === ErrorCode.AccessTokenNotAccepted
  if (!isRefused || !call.accessToken || isOfFormerSession(call)) return
  markAsTold(failure)
  eventBus.emit(ACTION_USER_ACCESSTOKEN_NOT_ACCEPTED)
}

/** Errors in the app itself, and refusals that only the caller can put into words. */
const isForTheCaller = (failure: unknown) =>
  !(failure instanceof RequestFailure) ||
  (isServerError(failure) && errorCodeOf(failure) !== ErrorCode.TellThePerson)

/**
 * The road of every request: refused at once when offline, otherwise tried as one call until there is an answer, up
 * to three times. The person who asked is told of the last failure, and the caller always gets it.
 */
export const runRequestWithRetryAndAlert =
  <Result>(attempt: (call: Call) => Promise<Result>, options: RequestOptions = {}): AsyncThunk<Result> =>
  async (dispatch, getState) => {
    const call = beginCall()
    try {
      if (getState().app.connectivityType === 'none') throw connectionFailure('No connection', true)
      return await retryWithInterval(() => attempt(call), NETWORK_RETRY_COUNT, NETWORK_RETRY_INTERVAL)
    } catch (failure) {
      noticeEndOfSession(failure, call)
      if (isOfFormerSession(call)) markAsTold(failure)
      else if (!options.suppressErrorAlert && !isForTheCaller(failure))
        dispatch(alertUnlessTold(failure, { callback: options.errorAlertCallback }))
      throw failure
    }
  }
