import type { RecordOf } from '../records'
import type { SenderGeo } from '../wire/arguments'
import type { ErrorBody } from '../wire/errors'
import type { TransactionMethod } from './deals'

type Me = { priv_user: RecordOf<'priv_user'> }

/** A link that failed is told in `error`, beside the record: the call itself succeeds. */
type LinkOutcome = Me & Partial<ErrorBody>

type OrderTerms = SenderGeo & { counter_value: number; transaction_method: TransactionMethod }

/** No `approve_url` when the owner has no linked account: the offer then goes out without a payment. */
type Order = Me & { approve_url?: string }

export interface PayPalFunctions {
  /** The page at `action_url` returns with `merchantIdInPayPal`. */
  'tolvane:paypal_connect': () => { action_url: string }
  'tolvane:paypal_verify': (request: { merchant_id?: string }) => LinkOutcome
  /** For whoever has come back without a merchant id. Links nothing, but tells if PayPal's page was closed too early. */
  'tolvane:paypal_verify_by_tracking_id': () => LinkOutcome
  'tolvane:paypal_disconnect': () => Me
  /** An open order with the same values is returned, not made anew. */
  'tolvane:buyer_create_paypal_order': (request: OrderTerms & { product_typeless_id: string }) => Order
  'tolvane:buyer_refund_and_create_paypal_order': (
    request: OrderTerms & { topic_typeless_id: string },
  ) => Order
  /** The order of the agreed price, made when there is none. */
  'tolvane:buyer_retrieve_paypal_order_url': (request: { topic_typeless_id: string }) => Order
  /** Reads the order's id from the address, which the back end never opens. */
  'tolvane:verify_order_by_url': (request: { paypal_order_url: string }) => { approved: boolean }
}
