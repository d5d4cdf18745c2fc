import type { Topic } from '../../contract/deals/chatRecords'
import {
  CANCEL_REQUEST_STATES,
  IN_PERSON_PAYPAL_STATES,
  type TopicState,
  waitsForPayPal,
} from '../../contract/deals/topicStates'
import { sameIds } from '../../contract/values'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { afterWaitingDays } from '../settings'
import type { Deal, Side } from './Deal'

export const dealTables = `
  create table deal_clock (
    topic_id text primary key,
    warn_at timestamptz,
    due_at timestamptz not null
  );
  create index on deal_clock (least(warn_at, due_at));

  create index rating_alone on rating ((fields->'counted_at'->>'$date'))
    where fields ? 'counted_at' and not fields ? 'other_rating';
`

export const DAYS_TO_WAIT = 14
const DAYS_TO_WARNING = 7

/** PayPal pays a held payment out by itself after 28 days, and only the buyer may release it. */
const MOST_DAYS_PAID = 27

/** The buyer has the item, and the owner has the money. */
export const CONFIRMED_BY_BUYER: readonly TopicState[] = [
  'buyer_exchanged_with_paypal',
  'buyer_exchanged_with_paypal_rated',
]

export const SHIPPED: readonly TopicState[] = ['seller_shipped', 'seller_shipped_rated']

export const UNPAID: readonly TopicState[] = [
  'buyer_offering_paypal',
  'seller_offering_paypal',
  'seller_requested_paypal',
  'pay_via_paypal',
]

const PAID: readonly TopicState[] = ['accepted_with_paypal', ...IN_PERSON_PAYPAL_STATES]

/** The buyer has paid, and was neither sent the item nor has confirmed that it is there. */
const PAID_IN_ADVANCE = PAID.filter((state) => !CONFIRMED_BY_BUYER.includes(state))

/** One side says that it has sent, handed over or received the item. */
export const BUYER_HAS_IT: readonly TopicState[] = [...IN_PERSON_PAYPAL_STATES, ...SHIPPED]

/** Where the deal stands, or stood when somebody asked to cancel it. */
const stageOf = ({ state, prev_state }: Topic) =>
  CANCEL_REQUEST_STATES.includes(state) && prev_state ? prev_state : state

/**
 * Whether the deal goes on if nobody answers the request to cancel it. It does if the buyer asked, who may have the item
 * already, but only as long as the money can be held.
 */
export const outlivesRequest = ({ state, prev_state }: Topic) =>
  state === 'buyer_requested_cancel_deal' && !!prev_state && BUYER_HAS_IT.includes(prev_state)

/**
 * The time at which the buyer of a paid deal has the money back at the latest, whatever is asked and refused meanwhile.
 * Nothing once the item is sent or received.
 */
const lastEndOf = ({ context, chat }: Deal) =>
  chat.sold_at && PAID_IN_ADVANCE.includes(stageOf(chat))
    ? afterWaitingDays(context.settings, MOST_DAYS_PAID, chat.sold_at)
    : undefined

/** Starts, restarts or stops the time after which the server ends a wait. Returns the date that people are shown. */
export async function setClock(deal: Deal): Promise<Date | null> {
  const { context, chat, now } = deal
  const { query, settings } = context
  await query(sql`delete from deal_clock where topic_id = ${chat._id}`)
  if (waitsForPayPal(chat)) return null
  if (await mustEnd(deal)) {
    await endWaits(context, [chat._id])
    return null
  }
  if (![...UNPAID, ...PAID, ...CANCEL_REQUEST_STATES].includes(chat.state)) return null
  const end = lastEndOf(deal)
  const afterSilence = afterWaitingDays(settings, DAYS_TO_WAIT, now)
  // A deal that goes on needs time for the warning of its own end.
  const lastReturn = end && afterWaitingDays(settings, -DAYS_TO_WARNING, end)
  const goesOn = outlivesRequest(chat) && !(lastReturn && lastReturn <= now)
  const latest = goesOn ? lastReturn : end
  const dueAt = latest && latest < afterSilence ? latest : afterSilence
  const warnAt = afterWaitingDays(settings, -DAYS_TO_WARNING, dueAt)
  const returnsMoney = CANCEL_REQUEST_STATES.includes(chat.state) && !!deal.payment && !goesOn
  const warns = [...UNPAID, ...PAID_IN_ADVANCE].includes(chat.state) || returnsMoney
  // With less than that left, the warning comes at once.
  await query(sql`
    insert into deal_clock
    values (${chat._id}, case when ${warns} then greatest(${warnAt}::timestamptz, ${now}) end, ${dueAt})`)
  return warns ? dueAt : null
}

/**
 * Whether the other side waits in vain if this one is gone: it still has to come to the meeting, or to send the parcel. An
 * owner who is gone may have confirmed a hand-over that never was.
 */
function isNeeded({ settings }: Context, chat: Topic, side: 'buyer' | 'owner') {
  if (!chat.sold_at) return false
  const isOwner = side === 'owner'
  if (!chat.paypal_order_status) {
    // Many cash deals are never confirmed, so after two weeks they count as done.
    const isDone = chat.sold_at <= afterWaitingDays(settings, -DAYS_TO_WAIT)
    return !isDone && !chat.buyer_confirm_exchanged && (isOwner || !chat.owner_confirm_exchanged)
  }
  const stage = stageOf(chat)
  if (isOwner) return PAID_IN_ADVANCE.includes(stage)
  return stage === 'accepted_with_paypal' && chat.transaction_method !== 'shipping'
}

/**
 * Whether the deal has to end at once, whatever is pressed: its last day is over, or the account of somebody who is needed
 * has ended or is suspended.
 */
export async function mustEnd(deal: Deal) {
  const { context, chat, now } = deal
  const end = lastEndOf(deal)
  if (end && end <= now) return true
  const needed = (['buyer', 'owner'] as const).filter((side) => isNeeded(context, chat, side))
  return isAnyGone(deal, needed)
}

/** Whether the account of one of them has ended or is suspended. */
export async function isAnyGone({ context, chat }: Deal, sides: readonly Side[]) {
  const ids = sides.map((side) => chat[`product_${side}`].id)
  const people = await context.records.getMany('priv_user', ids)
  return people.some(({ active_state }) => active_state === 'closed' || active_state === 'suspended')
}

/** Lets the clock end these deals, one by one. */
const endWaits = ({ query }: Context, topicIds: string[]) =>
  query(sql`
    insert into deal_clock select unnest(${topicIds}::text[]), null, now()
    on conflict (topic_id) do update set warn_at = null, due_at = now()`)

/** Ends the deals that cannot go on without this person, whose account ends or is suspended, and what is asked of them. */
export async function endWaitsFor(context: Context, personId: string) {
  const chats = await context.records.find(
    'topic',
    sql`${personId} in (product_owner, product_buyer) and fields->'sold' = 'true'
      and (fields->'sold_at'->>'$date')::timestamptz > ${afterWaitingDays(context.settings, -MOST_DAYS_PAID)}`,
  )
  const sideIn = (chat: Topic) => (sameIds(chat.product_owner.id, personId) ? 'owner' : 'buyer')
  const waitsInVain = (chat: Topic) =>
    isNeeded(context, chat, sideIn(chat)) || (outlivesRequest(chat) && sideIn(chat) === 'owner')
  const forsaken = chats.filter((chat) => !waitsForPayPal(chat) && waitsInVain(chat))
  await endWaits(
    context,
    forsaken.map(({ _id }) => _id),
  )
}
