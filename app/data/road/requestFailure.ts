export interface FailureCause {
  code?: number
  /** Empty when the back end failed without saying why. */
  message: string
  /** The connection itself failed: no answer came. */
  crossDomain?: boolean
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

export const connectionFailure = (message: string) => new RequestFailure({ message, crossDomain: true })

const told = new WeakSet<object>()

/** The person who asked has heard of this failure, or need not hear of it. */
export function markAsTold(failure: unknown): void {
  if (failure instanceof Error) told.add(failure)
}

export const wasTold = (failure: unknown): boolean => failure instanceof Error && told.has(failure)

const causeOf = (failure: unknown) => (failure instanceof RequestFailure ? failure.error : undefined)

export const isConnectionFailure = (failure: unknown): boolean => causeOf(failure)?.crossDomain === true

/** The code of the back end's refusal; undefined for any other failure. */
export const errorCodeOf = (failure: unknown): number | undefined => causeOf(failure)?.code

/** The message of the back end's refusal; undefined for any other failure. */
export const errorMessageOf = (failure: unknown): string | undefined =>
  (!isConnectionFailure(failure) && causeOf(failure)?.message) || undefined

/** The refusals in this range of codes are in words for the person. */
export const isForThePerson = (failure: unknown): boolean => {
  const code = errorCodeOf(failure) ?? 0
  return code > 20_000 && code < 30_000 && isServerError(failure)
}

/** The back end answered, and said why it refuses. */
export const isServerError = (failure: unknown): boolean => errorMessageOf(failure) !== undefined
