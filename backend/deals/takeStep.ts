import type { Topic } from '../../contract/deals/chatRecords'
import { waitsForPayPal } from '../../contract/deals/topicStates'
import type { RecordOf } from '../../contract/records'
import { sameIds } from '../../contract/values'
import type { SenderGeo } from '../../contract/wire/arguments'
import { AT_REST } from '../chats/inboxRows'
import { demandNoBlock } from '../chats/members'
import { findRepeat, type Posting } from '../chats/postMessages'
import { ensureTopic } from '../chats/topics'
import type { Context, Services } from '../context'
import { sql } from '../database/sql'
import { logFailure } from '../log'
import { isOf } from '../payPal/orderRows'
import { demandNotBeingPaid } from '../payPal/orders'
import { awaitedOrder } from '../payPal/payments'
import { recountDeals } from '../people/counters'
import { malformed, namedRefusal, notAllowed, Refusal, tellThePerson } from '../refusals'
import { Deal, isRemoved, isSold, type Listing, type Side } from './Deal'
import { endsByItself, endsWithMoney, type Move, pays, type Step, takesMoney } from './moves'
import { notifyOfStep } from './notices'
import { marksAsSold, mayTake, type StepName, TRANSITIONS, transitionFor, WAYS_OUT } from './transitions'

/** A buyer's first step names the listing, and makes the chat. */
export type Place = { topicId: string } | { productId: string }

export interface StepRequest extends Omit<Step, 'side'> {
  place: Place
  geo?: SenderGeo
  /** When the device says that it wrote the messages. */
  writtenAt?: Date
  pressedAt?: Date
}

/**
 * What a network or a phone that slept delivers later would take people by surprise: they have been told that there is no
 * connection, and may have paid in cash since.
 */
const OLDEST_PRESS_MS = 15_000

export async function demandOnSale({ records }: Context, listing: Listing) {
  const [owner] = await records.getMany('priv_user', [listing.owner.id])
  if (isRemoved(listing) || owner?.active_state !== 'active') throw namedRefusal('product_disabled')
  if (isSold(listing)) throw namedRefusal('product_sold')
}

/** Refuses whoever is neither side of the chat. */
export async function openDeal(context: Context, callerId: string, place: Place, now?: Date) {
  const { records } = context
  const named = 'topicId' in place ? await records.require('topic', place.topicId) : undefined
  const listing = await records.require(
    'product',
    'productId' in place ? place.productId : `${named?.product.id}`,
  )
  const chat = named ?? (await ensureTopic(context, listing, callerId, { createdAt: now }))
  const side = (['buyer', 'owner'] as const).find((it) => sameIds(chat[`product_${it}`].id, callerId))
  if (!side) throw notAllowed()
  return { deal: new Deal(context, chat, listing, now), side }
}

async function demandBuyer({ context, chat }: Deal) {
  const [buyer] = await context.records.getMany('priv_user', [chat.product_buyer.id])
  if (buyer?.active_state !== 'active')
    throw tellThePerson('This buyer is not on Tolvane at the moment, so there is nobody to make a deal with')
}

/**
 * Nobody can agree with somebody who is gone or, if `side` agrees only now, blocked. A deal that is agreed already goes on
 * all the same, and so does one for which PayPal may have taken the money by now.
 */
export async function demandOpenWay(deal: Deal, side?: Side) {
  if (deal.chat.sold || deal.context.isResumed) return
  await demandOnSale(deal.context, deal.listing)
  await demandBuyer(deal)
  if (side) await demandNoBlock(deal.context, deal.chat, deal.idOf(side))
}

async function wasTaken({ context, chat }: Deal, ids: Step['ids']) {
  const sent = Object.values(ids).filter((id) => id !== undefined)
  if (new Set(sent).size < sent.length) throw malformed('two messages have the same id')
  for (const id of sent) if (await findRepeat(context, id, chat)) return true
  return false
}

/** While PayPal took the money, something else may have come under an id of the step's messages: they get others then. */
async function unusedOf({ records }: Context, ids: Step['ids']): Promise<Step['ids']> {
  const used = await records.getMany('message', Object.values(ids))
  return Object.fromEntries(Object.entries(ids).filter(([, id]) => !used.some(({ _id }) => _id === id)))
}

const whatIsCounted = (chat: Topic) =>
  [
    chat.sold,
    chat.buyer_confirm_exchanged && chat.owner_confirm_exchanged,
    chat.buyer_rated,
    chat.owner_rated,
  ].join()

/** Does what the transition says and tells the other side. A refusal that it answers undoes none of that. */
async function carryOut(deal: Deal, does: Move[], step: Step, posting: Posting, isPast = false) {
  const before = deal.chat
  let failure: Refusal | undefined
  for (const move of does) failure = (await move(deal, step)) ?? failure
  const messages = await deal.saveStep(posting)
  if (whatIsCounted(before) !== whatIsCounted(deal.chat))
    await recountDeals(deal.context, [deal.idOf('owner'), deal.idOf('buyer')])
  // That PayPal has let a payment through, or not, is news for both, and to whoever paid a receipt.
  const isNewsForBoth = !before.sold && (posting.byTimer || (step.side === 'buyer' && deal.payment))
  const sides: Side[] = isNewsForBoth ? ['buyer', 'owner'] : [step.side]
  if (!isPast) for (const side of sides) await notifyOfStep(deal, side, messages, before)
  return failure
}

/** Works on a deal outside any call, in a transaction of its own. Never fails. */
export const withDeal = (services: Services, topicId: string, work: (deal: Deal) => Promise<unknown>) =>
  services
    .transaction(async (context) => {
      const chat = await context.records.require('topic', topicId)
      await work(new Deal(context, chat, await context.records.require('product', chat.product.id)))
    })
    // A refusal means that PayPal cannot be asked at the moment. The clock tries again.
    .catch((error) => error instanceof Refusal || logFailure('Attending to a deal', error))

/** Asks PayPal about the awaited payment or refund, and goes on with the deal, or ends it if one of the two is gone. */
export async function hearFromPayPal(deal: Deal) {
  // This deal has no order: one that is awaited belongs to another deal of the same two people on this listing.
  if (!deal.chat.sold && !deal.chat.has_paypal_order) return
  const order = await awaitedOrder(deal.context, deal.terms, deal.chat.sold, deal.payment)
  // An earlier answer has done this already.
  if (!order) return
  const refusal = await demandOpenWay(deal).catch((error) => error)
  if (refusal && !(refusal instanceof Refusal)) throw refusal
  const does = deal.chat.sold ? endsWithMoney(order) : refusal ? endsByItself : pays
  await carryOut(deal, [does], { side: 'buyer', ids: {} }, { byTimer: true })
}

/** Takes the buyer out of the offer that stands, if one does, be it theirs or the owner's. */
export async function stepBack(context: Context, chat: RecordOf<'topic'>) {
  const deal = new Deal(context, chat, await context.records.require('product', chat.product.id))
  const [way] = chat.sold ? [] : WAYS_OUT.flatMap((name) => transitionFor(deal, 'buyer', name) ?? [])
  if (way) await carryOut(deal, way.does, { side: 'buyer', ids: {} }, { callerId: deal.idOf('buyer') })
}

/** Takes a buyer out of all open offers, because the account ends or becomes part of another. */
export async function stepBackFromOffers(context: Context, buyerId: string) {
  const open = sql`product_buyer = ${buyerId} and state <> all(${AT_REST})`
  for (const chat of await context.records.find('topic', open)) await stepBack(context, chat)
}

/**
 * What every step in a chat goes through. `pastTime` is for examples with an invented past: nobody is notified of them.
 */
export async function takeStep(
  context: Context,
  callerId: string,
  name: StepName,
  { place, geo, writtenAt, pressedAt, ...given }: StepRequest,
  pastTime?: Date,
): Promise<Deal> {
  const { deal, side } = await openDeal(context, callerId, place, pastTime)
  if (!TRANSITIONS[name].some((row) => mayTake(side, row))) throw notAllowed()
  const ids = context.isResumed && !deal.chat.sold ? await unusedOf(context, given.ids) : given.ids
  if (await wasTaken(deal, ids)) return deal
  if (!context.isResumed && pressedAt && Date.now() - pressedAt.getTime() > OLDEST_PRESS_MS)
    throw tellThePerson('This took too long. Please try again.')
  if (!WAYS_OUT.includes(name)) await demandOpenWay(deal, side)
  if (deal.chat.is_earlier_deal && !deal.chat.sold)
    throw tellThePerson('No deal can be made in this chat. Another piece needs a listing of its own.')
  if (deal.chat.sold && marksAsSold(name)) throw tellThePerson('You have already sold one to this person')
  const transition = transitionFor(deal, side, name)
  if (!transition || waitsForPayPal(deal.chat)) throw namedRefusal('unexpected_topic_state')
  // What is examined beside a deal that is agreed is for another piece.
  if (!deal.chat.sold && !transition.does.some(takesMoney))
    await demandNotBeingPaid(context, isOf(deal.terms))

  const at = pastTime ?? (writtenAt && writtenAt < deal.now ? writtenAt : undefined)
  const step = { ...given, ids, side }
  const failure = await carryOut(deal, transition.does, step, { callerId, geo, at }, !!pastTime)
  if (failure) throw failure.keepingWrites()
  if (waitsForPayPal(deal.chat))
    context.afterCommit((services) => withDeal(services, deal.chat._id, hearFromPayPal))
  return deal
}
