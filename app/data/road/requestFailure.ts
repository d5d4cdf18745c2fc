export interface FailureCause {
  code?: number
  /** Empty when the back end failed without saying why. */
  message: string
  /** The connection itself failed: no answer came. */
  crossDomain?: boolean
  /** The device had no network, so nothing was sent. */
  isUnsent?: boolean
}

/** What every failed request to the back end rejects with. `status` is present when an answer came. */
export class RequestFailure extends Error {
  constructor(
    readonly error: FailureCause,
    readonly status?: number,
  ) {
    super(error.message || `The back end failed with status ${status}`)
    this.name = 'RequestFailure'
  }
}

export const connectionFailure = (message: string, isUnsent = false) =>
  new RequestFailure({ message, crossDomain: true, isUnsent })

const causeOf = (failure: unknown) => (failure instanceof RequestFailure ? failure.error : undefined)

export const isConnectionFailure = (failure: unknown): boolean => causeOf(failure)?.crossDomain === true

/** The code of the back end's refusal; undefined for any other failure. */
export const errorCodeOf = (failure: unknown): number | undefined => causeOf(failure)?.code

/** The message of the back end's refusal; undefined for any other failure. */
export const errorMessageOf = (failure: unknown): string | undefined =>
  (!isConnectionFailure(failure) && causeOf(failure)?.message) || undefined

/** The back end answered, and said why it refuses. */
export const isServerError = (failure: unknown): failure is RequestFailure =>
  errorMessageOf(failure) !== undefined

/** No answer came, or none that says anything. */
export const isOutage = (failure: unknown): failure is RequestFailure =>
  failure instanceof RequestFailure && !errorMessageOf(failure)

/** The back end may have done what was asked, or not. */
export const isUncertain = (failure: unknown): boolean => isOutage(failure) && !failure.error.isUnsent
