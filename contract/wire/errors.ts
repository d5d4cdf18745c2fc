export const ErrorCode = {
  /** The back end failed without a reason to tell. No code is lower. */
  Internal: 10000,
  Malformed: 10001,
  AccessTokenNotAccepted: 10002,
  NotAllowed: 10003,
  NotFound: 10004,
  /** The message is one of `NamedRefusal`. */
  Named: 10005,
  /** A wrong or ended code, a wrong password, too many tries. */
  WrongCredentials: 10006,
  /** The message is a sentence for the person, and the app shows it. */
  TellThePerson: 20011,
  /** The first of the hundred codes that PayPal refusals use. */
  PayPal: 20100,
  DanglingAnonymousUser: 30001,
} as const

/** The status of the one refusal that another try may overcome. */
export const TOO_BUSY = 503

/** Whether the message that comes with this code is a sentence for the person. */
export const isSentence = (code = 0) => code > 20_000 && code < 30_000

/** PayPal could not take a payment. The chat tells that by a message. */
export const PAYMENT_FAILED = ErrorCode.PayPal + 3

/** Rules that screens explain in their own words. */
export type NamedRefusal =
  | 'product_disabled'
  | 'product_sold'
  | 'unexpected_topic_state'
  | 'sender_blocked_recipient'
  | 'sender_is_blocked_by_recipient'
  | 'nobody_can_dm_recipient'
  | 'recipient_does_not_follow_sender'
  | 'user duplicated'
  | 'user not exists'
  | 'compliance_check_failed'

/** The body of an answer with a status of 400 or above. An internal failure has an empty message. */
export interface ErrorBody {
  error: { code: number; message: string }
}
