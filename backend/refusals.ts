import { z } from 'zod'
import { ErrorCode, type NamedRefusal, TOO_BUSY } from '../contract/wire/errors'

/** A "no" that the caller is meant to get. Throwing one undoes what the call has written. */
export class Refusal extends Error {
  keepsWrites = false

  constructor(
    readonly code: number,
    message: string,
    readonly status = 400,
  ) {
    super(message)
  }

  /** For a refusal that must leave its trace, such as a counted wrong try. */
  keepingWrites(): this {
    this.keepsWrites = true
    return this
  }
}

export const malformed = (what: string, status?: number) => new Refusal(ErrorCode.Malformed, what, status)
export const tokenNotAccepted = () =>
  new Refusal(ErrorCode.AccessTokenNotAccepted, 'access token not accepted', 401)
export const anonymousUserGone = () =>
  new Refusal(ErrorCode.DanglingAnonymousUser, 'anonymous user is gone', 401)
export const notAllowed = () => new Refusal(ErrorCode.NotAllowed, 'not allowed', 403)
export const notFound = () => new Refusal(ErrorCode.NotFound, 'not found', 404)
export const namedRefusal = (name: NamedRefusal) => new Refusal(ErrorCode.Named, name, 409)
export const wrongCredentials = (what: string) => new Refusal(ErrorCode.WrongCredentials, what, 403)
/** The refusal when there is too much to do. The next try may succeed, so this answer is never kept. */
export const tooBusy = () =>
  new Refusal(
    ErrorCode.TellThePerson,
    'Too much is being asked for at once. Please try again in a moment.',
    TOO_BUSY,
  )
/** The app shows the sentence as the title of an alert. */
export const tellThePerson = (sentence: string) => new Refusal(ErrorCode.TellThePerson, sentence)

/** The value as the check understands it, or a refusal that says what is wrong and where. */
export function checked<Value>(check: z.ZodType<Value>, value: unknown): Value {
  const { success, data, error } = check.safeParse(value)
  if (success) return data
  const problems = error.issues
    .slice(0, 3)
    .map(({ path, message }) => (path.length > 0 ? `${z.core.toDotPath(path)}: ${message}` : message))
  throw malformed(problems.join('; '))
}
