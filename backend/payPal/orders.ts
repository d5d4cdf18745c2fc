import type { MessageData, PayPalOrderStatus } from '../../contract/deals/chatRecords'
import type { TransactionMethod } from '../../contract/deals/deals'
import type { Context } from '../context'
import type { Queries } from '../database/database'
import { allOf, json, sql } from '../database/sql'
import { digestOf, randomToken } from '../secrets'
import { demandPayPal, linkedAccountOf, payPalId } from './accounts'

const PAYPAL_FEE_PERCENT = 3

export const ORDER_PATH = 'paypal/order/'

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
  state: 'created' | 'approved' | 'held' | 'paid' | 'refunded' | 'void'
}

/** Without a buyer, the orders of everybody on the listing. */
type Whose = Pick<Terms, 'product_id'> & Partial<Pick<Terms, 'buyer_id'>>

const isOf = ({ product_id, buyer_id }: Whose) =>
  allOf([sql`product_id = ${product_id}`, buyer_id !== undefined && sql`buyer_id = ${buyer_id}`])

const fits = (terms: Terms) =>
  sql`${isOf(terms)} and amount = ${terms.amount} and currency = ${terms.currency} and method = ${terms.method}`

const IS_OPEN = sql`state in ('created', 'approved')`

/** The open order with these terms, or a new one. Each address has a key of its own, which ends the one before. */
export async function openOrder(context: Context, terms: Terms): Promise<{ id: string; address: string }> {
  const key = randomToken(24)
  const [open] = await context.query<{ id: string }>(
    sql`update paypal_order set key_digest = ${digestOf(key)}, created_at = now()
      where ${fits(terms)} and ${IS_OPEN} returning id`,
  )
  const id = open?.id ?? payPalId()
  if (!open) {
    const { product_id, buyer_id, amount, currency, method } = terms
    await context.query(sql`
      insert into paypal_order (id, key_digest, product_id, buyer_id, amount, currency, method)
      values (${id}, ${digestOf(key)}, ${product_id}, ${buyer_id}, ${amount}, ${currency}, ${method})`)
  }
  return { id, address: `${context.settings.publicUrl}${ORDER_PATH}${id}?key=${key}` }
}

export const findOrder = async ({ query }: Queries, id: string) =>
  (await query<Order>(sql`select * from paypal_order where id = ${id}`))[0]

export async function approveOrder({ query }: Queries, id: string, shipping: Order['shipping']) {
  await query(sql`
    update paypal_order set state = 'approved', shipping = ${json(shipping)} where id = ${id} and state = 'created'`)
}

/** The address is only read, never opened. */
export async function isApprovedAt(queries: Queries, buyerId: string, address: string): Promise<boolean> {
  const id = new RegExp(`/${ORDER_PATH}(\\w+)`).exec(address)?.[1]
  const order = id ? await findOrder(queries, id) : undefined
  return order?.buyer_id === buyerId && order.state === 'approved'
}

export const approvedOrder = async ({ query }: Queries, terms: Terms) =>
  (await query<Order>(sql`select * from paypal_order where ${fits(terms)} and state = 'approved'`))[0]

export const voidOrders = ({ query }: Queries, whose: Whose) =>
  query(sql`update paypal_order set state = 'void' where ${isOf(whose)} and ${IS_OPEN}`)

export const releasePayment = ({ query }: Queries, orderId: string) =>
  query(sql`update paypal_order set state = 'paid' where id = ${orderId} and state = 'held'`)

export const refundPayment = ({ query }: Queries, orderId: string) =>
  query(sql`update paypal_order set state = 'refunded' where id = ${orderId} and state in ('held', 'paid')`)

/** Those of more than a day ago that no standing offer or agreed price waits for. */
export const voidForgottenOrders = ({ query }: Queries) =>
  query(sql`
    update paypal_order set state = 'void'
    where ${IS_OPEN} and created_at < now() - interval '1 day' and not exists (
      select from topic
      where product = paypal_order.product_id and product_buyer = buyer_id
        and topic.state in ('buyer_offering_paypal', 'pay_via_paypal')
        and (fields->>'counterValue')::float8 = amount and fields->>'transaction_method' = method)`)

/** In per cent, as the option's text. */
export const commission = async ({ records }: Context) =>
  (await records.findOne('options', { key: 'paypalCommission' }))?.value ?? '10'

/** Counted in hundredths, so that the parts add up to the total. */
function split({ amount, currency }: Order, commissionPercent: number): PayPalOrderStatus['payment'] {
  const money = (cents: number) => ({ currency_code: currency, value: (cents / 100).toFixed(2) })
  const total = Math.round(amount * 100)
  const payPalFee = Math.round((total * PAYPAL_FEE_PERCENT) / 100)
  const platformFee = Math.round((total * commissionPercent) / 100)
  return {
    total: money(total),
    paypal_fee: money(payPalFee),
    platform_fee: money(platformFee),
    net_amount: money(total - payPalFee - platformFee),
  }
}

type Capture = { status: PayPalOrderStatus } | { error: NonNullable<MessageData['capture_error']> }

/** Takes the money. For a hand-over in person it is held; for a parcel it goes to the payee at once. */
export async function capture(context: Context, order: Order, payeeId: string): Promise<Capture> {
  demandPayPal(context)
  const payee = await linkedAccountOf(context, payeeId)
  if (!payee || payee.refuses_payments) {
    const description = 'The seller’s PayPal account cannot receive payments until it is linked again.'
    return { error: { issue: 'PAYEE_ACCOUNT_NOT_VERIFIED', description } }
  }
  const state = order.method === 'shipping' ? 'paid' : 'held'
  await context.query(sql`update paypal_order set state = ${state} where id = ${order.id}`)
  const payment = split(order, Number(await commission(context)) || 0)
  return { status: { transaction_id: order.id, payment, shipping_info: order.shipping ?? undefined } }
}
