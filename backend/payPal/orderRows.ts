import type { PayPalOrderStatus } from '../../contract/deals/chatRecords'
import type { TransactionMethod } from '../../contract/deals/deals'
import type { Queries } from '../database/database'
import { allOf, sql } from '../database/sql'

/** An order pays for a deal only when all of these are the deal's. */
export interface Terms {
  product_id: string
  buyer_id: string
  amount: number
  currency: string
  method: TransactionMethod
}

export interface Order extends Terms {
  id: string
  key_digest: string
  shipping: NonNullable<PayPalOrderStatus['shipping_info']> | null
  /** What its deal wants of it. PayPal may still have to follow: `due_at`. */
  state: 'created' | 'approved' | 'held' | 'paid' | 'refunded' | 'void'

  /** When it was made; later when it was approved, and then when the money was taken. */
  created_at: Date

  // The rest is set only for an order that PayPal itself knows.

  /** Where the buyer approves it. */
  address: string | null
  /** The seller's account when it was made. */
  payee: string | null
  /** Written before PayPal is asked, since the answer may be lost. */
  begun: 'reserving' | 'taking' | null
  authorization_id: string | null
  /** The marketplace's part of the amount. */
  fee: number | null
  capture_id: string | null
  /** When the clock finishes what was begun, or gives it back. */
  due_at: Date | null
  /**
   * Set while a deal waits for PayPal, to examine the payment with which it begins or to give back the money before it
   * ends: when the clock asks again.
   */
  awaited_at: Date | null
  /** How often PayPal was asked since the state last changed. */
  tries: number
  /** How many payouts and refunds PayPal had accepted and then not carried out. */
  failures: number
  /** What the chat was last told of money without a deal. */
  told: string | null
}

/** Without a buyer, the orders of everybody on the listing. */
export type Whose = Pick<Terms, 'product_id'> & Partial<Pick<Terms, 'buyer_id'>>

export const isOf = ({ product_id, buyer_id }: Whose) =>
  allOf([sql`product_id = ${product_id}`, buyer_id !== undefined && sql`buyer_id = ${buyer_id}`])

export const fits = (terms: Terms) =>
  sql`${isOf(terms)} and amount = ${terms.amount} and currency = ${terms.currency} and method = ${terms.method}`

/** `transactionId` is that of the deal's `paypal_order_status`. */
export const paidWith = (productId: string, transactionId: string) =>
  sql`product_id = ${productId} and ${transactionId} in (id, capture_id)`

export const IS_OPEN = sql`state in ('created', 'approved')`

export const findOrder = async ({ query }: Queries, id: string) =>
  (await query<Order>(sql`select * from paypal_order where id = ${id}`))[0]
