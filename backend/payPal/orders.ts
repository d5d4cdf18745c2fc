import type { MessageData, PayPalOrderStatus } from '../../contract/deals/chatRecords'
import { typeless } from '../../contract/values'
import type { Topic } from '../chats/members'
import type { Context } from '../context'
import { type Sql, sql } from '../database/sql'
import { tellThePerson } from '../refusals'
import { demandAccessToMoney, demandPayPal, forgetLink, linkedAccountOf, type Onboarding } from './accounts'
import { fits, IS_OPEN, isOf, type Order, paidWith, type Terms, type Whose } from './orderRows'
import {
  ask,
  GIVEN_BACK,
  openPayment,
  PATIENCE,
  reserveApproved,
  takePayment,
  tellOf,
  turnOrders,
} from './payments'
import { ORDER_HAS_ENDED, SELLER_MUST_ACT } from './restApi'
import { openOrder, standInStatus } from './standIn'

// What deals know of PayPal. Behind it stands PayPal itself where it is set up, else the stand-in.

/** Returns the address where the buyer approves the payment. */
export async function approvalAddress(
  context: Context,
  terms: Terms,
  payee: Onboarding,
  what: string,
): Promise<string> {
  return context.settings.payPal
    ? openPayment(context, terms, payee.merchant_id ?? '', what)
    : (await openOrder(context, terms)).address
}

/** With PayPal itself, an order that still waits for its buyer is asked for first. */
async function firstApproved(context: Context, which: Sql) {
  const [order] = await context.query<Order>(sql`
    select * from paypal_order where ${which} and ${IS_OPEN} order by state, awaited_at, created_at desc limit 1`)
  if (order?.state === 'created' && order.payee)
    // If it is approved by now, this transaction begins anew and finds it so.
    await ask(context, `approval of ${order.id}`, (services) => reserveApproved(services, order.id))
  return order?.state === 'approved' ? order : undefined
}

export const approvedOrder = (context: Context, terms: Terms) => firstApproved(context, fits(terms))

/** Whether the money for a buyer's offer is reserved. It stays so until the offer ends. */
export async function keepForOffer(context: Context, terms: Terms) {
  const order = await approvedOrder(context, terms)
  if (order) await context.query(sql`update paypal_order set due_at = null where id = ${order.id}`)
  return !!order
}

/** The address is only read, never opened. */
export async function isApprovedAt(context: Context, buyerId: string, address: string): Promise<boolean> {
  const id = /(?:\/paypal\/order\/|[?&]token=)(\w+)/.exec(address)?.[1]
  return !!id && !!(await firstApproved(context, sql`id = ${id} and buyer_id = ${buyerId}`))
}

export const voidOrders = (context: Context, whose: Whose) =>
  turnOrders(context, 'void', sql`${isOf(whose)} and ${IS_OPEN}`)

/** Refuses while PayPal takes or examines one of these payments, so that what it is for does not end meanwhile. */
export async function demandNotBeingPaid({ query }: Context, which: Sql) {
  const begun = await query(
    sql`select from paypal_order where ${which} and state = 'approved' and begun = 'taking'`,
  )
  if (begun.length > 0)
    throw tellThePerson('PayPal has yet to confirm a payment for this item. Until then it cannot be changed.')
}

/** Whether the owner has the money at once. PayPal itself takes its time, and the chat is told when it is through. */
export async function releasePayment(context: Context, productId: string, transactionId: string) {
  const held = sql`${paidWith(productId, transactionId)} and state = 'held'`
  const turned = await turnOrders(context, 'paid', held)
  for (const order of turned) demandAccessToMoney(context, order)
  return turned.every(({ due_at }) => !due_at)
}

/**
 * Whether the buyer has the money back at once. Else the deal waits until PayPal has given it back. The call asks for
 * that as soon as it is over, and the clock only when nobody else can be asking.
 */
export async function refundPayment(context: Context, { _id, product }: Topic, transactionId: string) {
  const turned = await context.query<Order>(sql`
    update paypal_order set state = case when payee is null then 'refunded' else state end, tries = 0,
      awaited_at = case when payee is not null then ${PATIENCE} end
    where ${paidWith(typeless(product.id), transactionId)} and state in ('held', 'paid') returning *`)
  for (const order of turned) {
    demandAccessToMoney(context, order)
    if (order.awaited_at) continue
    // The stand-in has no more to do. The chat hears of it after the step that ended the deal.
    context.afterCommit((services) =>
      services.transaction(async (later) =>
        tellOf(later, order, GIVEN_BACK, await later.records.require('topic', _id)),
      ),
    )
  }
  return turned.every(({ awaited_at }) => !awaited_at)
}

/**
 * Ends orders for which no standing offer or agreed price waits, so that no buyer's money is reserved in vain for long.
 */
export const voidForgottenOrders = (context: Context) =>
  turnOrders(
    context,
    'void',
    sql`${IS_OPEN} and not exists (
      select from topic
      where product = paypal_order.product_id and product_buyer = buyer_id
        and topic.state in ('buyer_offering_paypal', 'pay_via_paypal')
        and (fields->>'counterValue')::float8 = amount and fields->>'transaction_method' = method)
      and created_at < now() - case state when 'approved' then interval '40 minutes' else interval '1 day' end`,
  )

/** In per cent, as the option's text. */
export const commission = async ({ records }: Context) =>
  (await records.findOne('options', { key: 'paypalCommission' }))?.value ?? '10'

type Capture =
  { status: PayPalOrderStatus } | { error: NonNullable<MessageData['capture_error']> } | 'examined'

/** Takes the money. For a hand-over in person it is held; for a parcel it goes to the payee at once. */
export async function capture(context: Context, order: Order, payeeId: string): Promise<Capture> {
  demandPayPal(context)
  demandAccessToMoney(context, order)
  const { payPal } = context.settings
  const payee = await linkedAccountOf(context, payeeId)
  const isLinked = payee && order.payee === (payPal ? payee.merchant_id : null)
  // A payment that has begun goes on, even if the owner has linked another account since.
  if (!isLinked && order.begun !== 'taking') return { error: payee ? ORDER_HAS_ENDED : SELLER_MUST_ACT }
  const percent = Number(await commission(context)) || 0
  const standIn = payee?.refuses_payments
    ? { error: SELLER_MUST_ACT }
    : { status: standInStatus(order, percent) }
  const taken = payPal ? await takePayment(context, order, percent) : standIn
  if (taken !== 'examined' && 'error' in taken) {
    if (taken.error === SELLER_MUST_ACT) await forgetLink(context, payeeId)
    return taken
  }
  const isExamined = taken === 'examined'
  const paid = order.method === 'shipping' ? 'paid' : 'held'
  await context.query(sql`
    update paypal_order set state = ${isExamined ? order.state : paid}, due_at = null,
      created_at = case when awaited_at is null then now() else created_at end,
      awaited_at = case when ${isExamined} then coalesce(awaited_at, now()) end
    where id = ${order.id}`)
  return isExamined ? taken : { status: { ...taken.status, shipping_info: order.shipping ?? undefined } }
}
