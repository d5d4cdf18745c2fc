import { paymentNumber } from '../../contract/deals/chatRecords'
import { typeless } from '../../contract/values'
import { spendOwnAllowance } from '../api/allowances'
import type { Call } from '../api/call'
import { publishRows } from '../chats/inboxRows'
import type { Topic } from '../chats/members'
import { deliverAgain, postMessages } from '../chats/postMessages'
import { ensureTopic } from '../chats/topics'
import type { Context, Services } from '../context'
import type { Queries } from '../database/database'
import { json, type Sql, sql } from '../database/sql'
import { lastStepOf, timelineAfter } from '../deals/timeline'
import { formatPrice } from '../listings/prices'
import { logFailure, timed } from '../log'
import { titleOf } from '../notices/quoting'
import { TOUCHED } from '../records/rows'
import { tellThePerson } from '../refusals'
import { randomToken } from '../secrets'
import { SUPPORT_ID } from '../seed/basics'
import { fits, IS_OPEN, isOf, type Order, paidWith, type Terms, type Whose } from './orderRows'
import {
  createOrder,
  moneyOf,
  ORDER_HAS_ENDED,
  PayPalFailed,
  PayPalSaysNo,
  type PayPalSettings,
  payOut,
  refund,
  release,
  reserve,
  SELLER_MUST_ACT,
  saysNo,
  type Taking,
  take,
} from './restApi'

// No money moves without its deal. An order's row says what its deal wants of the money, and changes in the transaction
// of the deal. Before PayPal is asked for money, the row notes what is asked, and a time by which the deal must have
// used it. Whatever is due then, also after a crash, is finished or given back by `settlePayments`, which every process
// runs.

/** How long an order is left to the call that works on it: longer than any call takes. */
export const PATIENCE = sql`now() + interval '2 minutes'`

/** When to try next: after a minute, then two, four and so on, up to an hour. */
const LATER = sql`now() + interval '1 minute' * power(2, least(tries, 6))`

/** PayPal takes no more approvals of an order after some hours. */
const REUSABLE = sql`created_at > now() - interval '1 hour'`

export const CANCELLED_PATH = 'paypal/cancelled'

/** Counts a question for this person, even if what it was asked for is refused. */
const payForQuestion = ({ transaction }: Services, id: string, network?: string) =>
  transaction((context) => spendOwnAllowance({ ...context, network }, 'questionsToPayPal', id), {
    asker: { caller: { id }, network },
  })

/** Asks PayPal between two transactions. What the clock asks is not counted. */
export const ask = <Answer>(
  { outside, caller, network }: Context & Partial<Pick<Call, 'caller'>>,
  key: string,
  work: (services: Services) => Promise<Answer>,
): Promise<Answer> =>
  outside(key, async (services) => {
    if (caller) await payForQuestion(services, caller.id, network)
    return work(services).catch((error) => {
      if (error instanceof PayPalSaysNo && error.needsSeller) throw tellThePerson(SELLER_MUST_ACT.description)
      logFailure('Asking PayPal', error)
      throw tellThePerson(
        error instanceof PayPalSaysNo
          ? 'PayPal does not accept this. Please try again later, or agree on cash.'
          : 'PayPal does not answer at the moment. Please try again.',
      )
    })
  })

const turn = ({ query }: Queries, state: Order['state'], which: Sql) =>
  query<Order>(sql`
    update paypal_order set state = ${state}, tries = 0, awaited_at = null,
      due_at = case when begun is not null then now() end
    where ${which} returning *`)

/** Ends what a buyer has begun to pay, and asks at once for what PayPal has reserved or taken. */
async function endOrders(services: Services, which: Sql) {
  const isIdle = sql`${which} and (state <> 'approved' or begun is distinct from 'taking')`
  await settleEach(services, await turn(services.database, 'void', isIdle))
}

/**
 * Lets go of what a buyer has reserved or paid for a listing before, and refuses whatever is to be paid now until PayPal has
 * given it back. Otherwise somebody could be made to pay twice.
 */
export async function endEarlierPayments(context: Context, whose: Required<Whose>, exceptId = '') {
  const isEarlier = sql`${isOf(whose)} and payee is not null and id <> ${exceptId} and (${IS_OPEN}
    or (state in ('void', 'refunded') and due_at is not null and told is distinct from ${GIVEN_BACK}))`
  const earlier = await context.query<Order>(sql`select id from paypal_order where ${isEarlier} order by id`)
  if (earlier.length === 0) return
  await ask(context, `end of ${earlier.map(({ id }) => id)}`, (services) => endOrders(services, isEarlier))
  throw tellThePerson(
    'PayPal has not given back an earlier payment for this item yet. Until then, please pay nothing more for it.',
  )
}

/** Returns the address where the buyer approves the order. There is one order for a listing at a time. */
export async function openPayment(context: Context, terms: Terms, payee: string, what: string) {
  const { query, settings } = context
  const api = settings.payPal
  if (!api) throw new Error('PayPal is not set up')
  const returnUrl = `${settings.publicUrl}return_create_order`
  const [open] = await query<Order>(sql`
    select * from paypal_order where ${fits(terms)} and payee = ${payee}
      and (state = 'approved' or (state = 'created' and ${REUSABLE}))
    order by state limit 1`)
  await endEarlierPayments(context, terms, open?.id)
  if (open) return open.state === 'approved' ? `${returnUrl}?token=${open.id}` : (open.address ?? '')

  const { product_id, buyer_id, amount, currency, method } = terms
  const cancelUrl = settings.publicUrl + CANCELLED_PATH
  // The page can be sent to somebody else, who would pay for this buyer's purchase.
  const purchase = `Pay only if you began this in the Tolvane app yourself: ${what}`
  const checkout = {
    id: randomToken(24),
    payee,
    what: purchase,
    amount,
    currency,
    method,
    returnUrl,
    cancelUrl,
  }
  const { id, address } = await ask(context, `order for ${amount} to ${payee}`, () =>
    createOrder(api, checkout),
  )
  await query(sql`
    insert into paypal_order (id, key_digest, address, payee, product_id, buyer_id, amount, currency, method)
    values (${id}, '', ${address}, ${payee}, ${product_id}, ${buyer_id}, ${amount}, ${currency}, ${method})`)
  return address
}

/** Whether the buyer has approved it by now. The money is then reserved at once: an approval lapses after hours. */
export async function reserveApproved({ database, settings }: Services, id: string) {
  const [order] = await database.query<Order>(sql`
    update paypal_order set begun = 'reserving', due_at = ${PATIENCE}
    where id = ${id} and state = 'created' and payee is not null returning *`)
  if (!order || !settings.payPal) return
  const reserved = await reserve(settings.payPal, id)
  const outcome: Order['state'] = reserved ? 'approved' : reserved === null ? 'void' : 'created'
  // If the order has ended, its money may have been reserved or taken all the same, and has to be given back.
  await database.query(sql`
    update paypal_order set due_at = case when 'void' in (state, ${outcome}) then now()
        when ${outcome}::text = 'approved' then ${PATIENCE} end,
      state = case state when 'created' then ${outcome} else state end,
      created_at = case ${outcome}::text when 'approved' then now() else created_at end,
      authorization_id = ${reserved?.authorizationId}, shipping = ${json(reserved?.shipping ?? null)}
    where id = ${id} and state in ('created', 'void')`)
}

async function takeReserved({ database, settings }: Services, id: string, fee: number) {
  const [order] = await database.query<Order>(sql`
    update paypal_order set begun = 'taking', fee = coalesce(fee, ${fee}::float8),
      due_at = case when awaited_at is not null then null when begun = 'taking' then coalesce(due_at, ${PATIENCE})
        else ${PATIENCE} end
    where id = ${id} and state = 'approved' returning *`)
  if (!order || !settings.payPal) return { error: ORDER_HAS_ENDED }
  if (!order.authorization_id) return { error: SELLER_MUST_ACT }
  // Without an answer nobody knows whether it has the money: the deal waits until PayPal tells.
  const taking = await take(settings.payPal, order).catch((error): Taking => {
    logFailure(`Taking the payment of ${id}`, error)
    return {}
  })
  const { captureId } = taking
  // If the order has ended meanwhile, the money has no deal.
  if (captureId)
    await database.query(sql`
      update paypal_order set capture_id = ${captureId}, due_at = case state when 'void' then now() else due_at end
      where id = ${id}`)
  return taking
}

/** Takes the money ahead of the deal, which must then take it up. */
export async function takePayment(context: Context, { id, amount, currency }: Order, percent: number) {
  const fee = Number(moneyOf((amount * percent) / 100, currency).value)
  const taking = await ask(context, `payment of ${id}`, (services) => takeReserved(services, id, fee))
  const { captureId = '', payment, error } = taking
  if (payment) return { status: { transaction_id: captureId, payment } }
  return error ? { error } : 'examined'
}

/** The chats whose deals wait for PayPal, when it is time to ask again. */
export const chatsAwaitingPayPal = ({ query }: Queries) =>
  query<{ topic_id: string }>(sql`
    with asked as (
      update paypal_order set awaited_at = ${LATER}, tries = tries + 1 where awaited_at <= now() returning *)
    select _id as topic_id from asked join topic on product = product_id and product_buyer = buyer_id`)

/** The order on which a deal waits for PayPal, if it does: for a sold deal that which has paid for it. */
export async function awaitedOrder({ query }: Queries, terms: Terms, sold: boolean, payment: string) {
  const which = sold ? paidWith(terms.product_id, payment) : sql`${fits(terms)} and state = 'approved'`
  return (await query<Order>(sql`select * from paypal_order where ${which} and awaited_at is not null`))[0]
}

/** Turns the orders within a step of the deal. What PayPal has to do for that is asked for after the commit. */
export async function turnOrders(context: Context, state: Order['state'], which: Sql): Promise<Order[]> {
  const turned = await turn(context, state, which)
  // What strangers have brought about may be due before, and take long.
  context.afterCommit((services) => settleEach(services, turned))
  return turned
}

/** An offer, or an agreed price, that outlives its approved payment no longer says that it has one, nor does its chat. */
export async function withdrawApproval(context: Context, whose: Required<Whose>) {
  const { records } = context
  const unapproved = sql`regexp_replace(fields::text, '(seller_connected\\\\*": ?)true', '\\1false', 'g')::jsonb`
  const chats = await records.select(
    'topic',
    sql`
      update topic set fields = ${unapproved} || '{"has_paypal_order": false}', ${TOUCHED}
      where product = ${whose.product_id} and product_buyer = ${whose.buyer_id}
        and coalesce(fields->'paypal_order_status', 'null') = 'null'
        and not exists (select from paypal_order where ${isOf(whose)} and state = 'approved')
      returning *`,
  )
  for (const chat of chats) {
    const messages = await records.select(
      'message',
      sql`update message set fields = ${unapproved}, ${TOUCHED}
        where topic = ${chat._id} and fields->'message_data'->'seller_connected' = 'true' returning *`,
    )
    await deliverAgain(context, chat, messages)
    await publishRows(context, [chat._id])
  }
}

/** How many payments nobody can move, because the server has no access to PayPal. */
export const countStuckPayments = async ({ database, settings }: Services) => {
  if (settings.payPal) return 0
  const [row] = await database.query<{ count: number }>(sql`
    select count(*)::integer as count from paypal_order
    where payee is not null and (state in ('approved', 'held') or due_at is not null)`)
  return row?.count ?? 0
}

/** Where to tell of a payment: in the chat of the deal that it paid for or, if there is none, of its two people. */
async function chatOf(context: Context, { product_id, buyer_id, state, capture_id }: Order) {
  const payment = sql`fields->'paypal_order_status'->>'transaction_id'`
  const where = sql`product = ${product_id} and product_buyer = ${buyer_id}
    and (${payment} = ${capture_id} or ${state}::text <> 'paid')`
  const { records } = context
  const [chat] = await records.find('topic', where, { orderBy: sql`${payment} nulls first`, limit: 1 })
  // An order is made before its offer, which may never have been sent.
  return chat ?? ensureTopic(context, await records.require('product', product_id), buyer_id)
}

/** Tells the chat that the owner has the money. Nobody says so before. */
async function tellOfPayout(context: Context, chat: Topic) {
  const content = `${chat.counterValue}`
  const message = { senderId: chat.product_buyer.id, type: 'system:paypal_transferred', content } as const
  const posted = await postMessages(context, chat, [message])
  await context.records.update(posted.chat, { timeline: timelineAfter(posted.chat, posted.messages) })
}

export const GIVEN_BACK = 'has given it back to the buyer'

const PAID_OUT = 'has paid it out'

const GOES_BACK =
  'has taken it, but there is no deal for it now. It goes back to the buyer. Please do not pay again until it is there, and open a case at PayPal if that takes more than a week'

const YET_TO_LET_GO = 'has yet to let go of it. Until then, please pay nothing else for this item'

/**
 * Support writes into the chat what has become of a payment. Unless the buyer has it back, or will have, the operator's
 * log asks to see to it.
 */
export async function tellOf(context: Context, order: Order, outcome: string, chat?: Topic) {
  // What people have written themselves must not stand in Support's sentence.
  const payment = `${formatPrice(Number(order.amount), order.currency)}, no. ${paymentNumber(order.capture_id ?? order.id)}`
  const news = `About the payment of ${payment}: PayPal ${outcome}.`
  const message = { senderId: SUPPORT_ID, type: 'normal', content: news } as const
  const isGivenBack = outcome === GIVEN_BACK && ['refunded', 'void'].includes(order.state)
  // That its deal has ended is told already.
  const isVital = !(isGivenBack && order.state === 'refunded')
  if (chat) await postMessages(context, chat, [message], { byTimer: true, isVital })
  if (isGivenBack || outcome === GOES_BACK || outcome === YET_TO_LET_GO) return
  const listing = await context.records.require('product', order.product_id)
  const at = `${context.settings.publicUrl}open/tolvane_user/`
  const people = `from ${at}${order.buyer_id} to ${at}${typeless(listing.owner.id)}`
  const id = order.capture_id ?? order.authorization_id
  const task = `Please see to payment ${id} there, ${people}, for “${titleOf(listing)}”`
  context.afterCommit(async () => console.error(timed(`${news} ${task}`)))
}

/** How often PayPal is asked to pay money out, which takes two days. After 28 days it does so by itself. */
const MOST_TRIES = 50

const MOST_FAILED_REFUNDS = 3

/**
 * Money without a deal that PayPal refuses to give back or to let go is asked for every day, or a seller would only have
 * to refuse once, until PayPal gives back no more after 180 days.
 */
const TOMORROW = sql`case when created_at > now() - interval '180 days' then now() + interval '1 day' end`

const ASKED_AGAIN =
  'It is asked again every day. Until it is back, please pay and hand over nothing for this item, unless a case at PayPal asks for it, and give the money back in no other way'

/** What has become of money that PayPal was asked to move. `ended` says in words why no further try follows. */
type Journey = 'arrived' | 'underWay' | { ended: string }

/** Returns whether the buyer has back, or never lost, whatever was reserved or taken for an order. */
async function giveBack(api: PayPalSettings, order: Order, { database }: Services) {
  const { shown, refusal } = await release(api, order)
  const { id: capture_id } = shown.taken.find(({ id }) => id === order.capture_id) ??
    shown.taken[0] ?? { id: null }
  // People hear only of money that was taken.
  await database.query(sql`update paypal_order set capture_id = ${capture_id} where id = ${order.id}`)
  const isBack = !capture_id || (await refund(api, { ...order, capture_id }, shown))
  if (refusal) throw refusal
  return isBack
}

async function moveMoney(services: Services, order: Order, move: typeof giveBack): Promise<Journey> {
  const { database, settings } = services
  const { id, tries, failures } = order
  if (!settings.payPal) return 'underWay'
  try {
    return (await move(settings.payPal, order, services)) ? 'arrived' : 'underWay'
  } catch (error) {
    const hasFailed = error instanceof PayPalFailed
    // What was refused has moved nothing, and PayPal would repeat a refusal too.
    if (saysNo(error))
      await database.query(sql`update paypal_order set failures = ${failures + 1} where id = ${id}`)
    // The seller may still have the item in hand, and a refund can come to nothing.
    if (saysNo(error, 'REFERENCE_REFUNDED'))
      return { ended: 'has begun to give it back to the buyer. Please pay nothing else until it is there' }
    logFailure(`Moving the money of ${id}`, error)
    const isFinal = error instanceof PayPalSaysNo && (!hasFailed || failures + 1 >= MOST_FAILED_REFUNDS)
    if (isFinal && move === giveBack)
      return {
        ended: error.path.includes('/captures/')
          ? 'does not give it back. The buyer can open a case there'
          : 'still holds it',
      }
  }
  return move === payOut && tries >= MOST_TRIES
    ? { ended: 'still holds it for the seller, who can ask there why. Please pay nothing else' }
    : 'underWay'
}

/**
 * Asks for the money that the deal of this chat waits to give back, and tells whether the wait is over. If PayPal refuses,
 * it is from now on money without a deal.
 */
export async function askForReturn(context: Context, order: Order, chat: Topic): Promise<boolean> {
  // The key names the step that began this wait, so that a late answer is never taken for one to the next wait.
  const question = `return of ${order.id} after ${lastStepOf(chat)}`
  const journey = await context.outside(question, (services) => moveMoney(services, order, giveBack))
  if (journey === 'underWay') return false
  const isBack = journey === 'arrived'
  const state = isBack ? 'refunded' : 'void'
  const told = isBack ? GIVEN_BACK : journey.ended
  const [asked] = await context.query<Order>(sql`
    update paypal_order set awaited_at = null, tries = 0, state = ${state}, due_at = ${isBack ? PATIENCE : TOMORROW},
      told = ${told}
    where id = ${order.id} returning *`)
  await tellOf(
    context,
    { ...order, state },
    !isBack && asked?.due_at ? `${told}. ${ASKED_AGAIN}` : told,
    chat,
  )
  return true
}

async function settle(services: Services, id: string) {
  // Money for an offer or a deal which then did not come about goes back.
  const [order] = await services.database.query<Order>(sql`
    update paypal_order set state = case state when 'approved' then 'void' else state end, tries = tries + 1,
      due_at = ${LATER}
    where id = ${id} and due_at <= now() and awaited_at is null returning *`)
  if (!order) return
  if (order.state === 'created') return reserveApproved(services, id)
  if (order.state === 'void') await services.transaction((context) => withdrawApproval(context, order))
  const isPayout = order.state === 'paid'
  const journey = await moveMoney(services, order, isPayout ? payOut : giveBack)
  const isUnderWay = journey === 'underWay'
  if (isUnderWay && isPayout) return
  const atEnd = isPayout ? PAID_OUT : GIVEN_BACK
  // That PayPal has refused stays the last word until the money is back.
  const word = isUnderWay ? order.told : journey === 'arrived' ? atEnd : journey.ended
  const isRefused = !isPayout && typeof journey === 'object'
  // PayPal may show late what it has reserved or taken, so a second look is the last.
  const isOver = isPayout || order.told === GIVEN_BACK
  const nextTry = isUnderWay ? sql`due_at` : isRefused ? TOMORROW : isOver ? null : PATIENCE
  await services.transaction(async (context) => {
    const [settled] = await context.query<Order>(sql`
      update paypal_order set due_at = ${nextTry}, told = coalesce(${word},
        case when capture_id is not null then ${GOES_BACK} when authorization_id is not null then ${YET_TO_LET_GO} end)
      where id = ${id} and state = ${order.state} and due_at is not null and awaited_at is null returning *`)
    const news = settled?.told
    if (!news || news === order.told) return
    // Money that was only reserved is news if PayPal does not let it go.
    const isNews = settled.capture_id !== null || isUnderWay || isRefused || order.told !== null
    const chat = isNews ? await chatOf(context, settled) : undefined
    const isAskedAgain = isRefused && settled.due_at !== null
    if (news !== PAID_OUT)
      await tellOf(context, settled, isAskedAgain ? `${news}. ${ASKED_AGAIN}` : news, chat)
    else if (chat) await tellOfPayout(context, chat)
  })
}

async function settleEach(services: Services, orders: readonly Pick<Order, 'id'>[]) {
  for (const { id } of orders)
    await settle(services, id).catch((error) => logFailure('Settling a payment', error))
}

/** Several processes may do it at once: each order is claimed, and what PayPal did once it does not do again. */
export async function settlePayments(services: Services) {
  if (!services.settings.payPal) return
  // Whoever looks at PayPal's page for many prices must not hold up those who have paid.
  const due = await services.database.query<{ id: string }>(
    sql`select id from paypal_order where due_at <= now() order by capture_id is null, authorization_id is null, due_at`,
  )
  await settleEach(services, due)
}
