import type { Topic } from '../../contract/deals/chatRecords'
import { sameIds, typed } from '../../contract/values'
import type { SenderGeo } from '../../contract/wire/arguments'
import { demandNoBlock } from '../chats/members'
import { findRepeat } from '../chats/postMessages'
import { ensureTopic } from '../chats/topics'
import type { Context } from '../context'
import { recountDeals } from '../people/counters'
import { malformed, namedRefusal, notAllowed, type Refusal, tellThePerson } from '../refusals'
import { Deal, isRemoved, isSold, type Listing, type Side } from './Deal'
import type { Step } from './moves'
import { notifyOfStep } from './notices'
import { marksAsSold, mayTake, type StepName, TRANSITIONS, transitionFor } from './transitions'

/** A buyer's first step names the listing, and makes the chat. */
export type Place = { topicId: string } | { productId: string }

export interface StepRequest extends Omit<Step, 'side'> {
  place: Place
  geo?: SenderGeo
  /** When the device says that it wrote the messages. */
  writtenAt?: Date
}

export async function demandOnSale({ records }: Context, listing: Listing) {
  const [owner] = await records.getMany('priv_user', [listing.owner.id])
  if (isRemoved(listing) || owner?.active_state !== 'active') throw namedRefusal('product_disabled')
  if (isSold(listing)) throw namedRefusal('product_sold')
}

/** Refuses whoever is neither side of the chat. */
export async function openDeal(context: Context, callerId: string, place: Place, now?: Date) {
  const { records, takeTurn } = context
  if ('productId' in place) takeTurn(typed('product', place.productId))
  const named = 'topicId' in place ? await records.require('topic', place.topicId) : undefined
  const listing = await records.require(
    'product',
    'productId' in place ? place.productId : `${named?.product.id}`,
  )
  const chat = named ?? (await ensureTopic(context, listing, callerId, { createdAt: now }))
  const side = (['buyer', 'owner'] as const).find((it) => sameIds(chat[`product_${it}`].id, callerId))
  if (!side) throw notAllowed()
  takeTurn(listing.id)
  // A chat that this call has made has another id at each try, and nobody else knows it yet.
  if (named) takeTurn(chat.id)
  return { deal: new Deal(context, chat, listing, now), side }
}

/** An agreed deal runs on whatever becomes of the listing. */
export async function demandOpenWay(deal: Deal, side: Side) {
  if (!deal.chat.sold) await demandOnSale(deal.context, deal.listing)
  await demandNoBlock(deal.context, deal.chat, deal.idOf(side))
}

async function wasTaken({ context, chat }: Deal, ids: Step['ids']) {
  const sent = Object.values(ids).filter((id) => id !== undefined)
  if (new Set(sent).size < sent.length) throw malformed('two messages have the same id')
  for (const id of sent) if (await findRepeat(context, id, chat)) return true
  return false
}

const whatIsCounted = (chat: Topic) =>
  [
    chat.sold,
    chat.buyer_confirm_exchanged && chat.owner_confirm_exchanged,
    chat.buyer_rated,
    chat.owner_rated,
  ].join()

/** The frame of every step in a chat. `pastTime` is for a past that is being made up, of which nobody is notified. */
export async function takeStep(
  context: Context,
  callerId: string,
  name: StepName,
  { place, geo, writtenAt, ...given }: StepRequest,
  pastTime?: Date,
): Promise<Deal> {
  const { deal, side } = await openDeal(context, callerId, place, pastTime)
  if (!TRANSITIONS[name].some((row) => mayTake(side, row))) throw notAllowed()
  if (await wasTaken(deal, given.ids)) return deal
  await demandOpenWay(deal, side)
  const before = deal.chat
  if (before.sold && marksAsSold(name)) throw tellThePerson('You have already sold one to this person')
  const transition = transitionFor(deal, side, name)
  if (!transition) throw namedRefusal('unexpected_topic_state')

  let failure: Refusal | undefined
  for (const move of transition.does) failure = (await move(deal, { ...given, side })) ?? failure
  const at = pastTime ?? (writtenAt && writtenAt < deal.now ? writtenAt : undefined)
  const messages = await deal.saveStep({ callerId, geo, at })
  if (whatIsCounted(before) !== whatIsCounted(deal.chat))
    await recountDeals(context, [deal.idOf('owner'), deal.idOf('buyer')])
  if (!pastTime) await notifyOfStep(deal, side, messages, deal.chat.sold && !before.sold)
  if (failure) throw failure.keepingWrites()
  return deal
}
