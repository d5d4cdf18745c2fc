import type { Rating } from '../../contract/deals/chatRecords'
import type { RecordOf } from '../../contract/records'
import { reference } from '../../contract/values'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { malformed } from '../refusals'
import { afterWaitingDays } from '../settings'
import { DAYS_TO_WAIT } from './clock'
import { type Deal, otherSide, type Side } from './Deal'

type Stored = RecordOf<'rating'>

export interface Verdict {
  id?: string
  type: Rating['ratingType']
  content: string
}

const ratingBy = (deal: Deal, side: Side) =>
  sql`product = ${deal.listing._id} and sender = ${deal.idOf(side)} and owner = ${deal.idOf(otherSide(side))}
    and coalesce(fields->'topic'->>'$id', ${deal.chat.id}) = ${deal.chat.id}`

async function pair({ records }: Context, one: Stored, other: Stored) {
  await records.update(one, { other_rating: reference('rating', other._id) })
  await records.update(other, { other_rating: reference('rating', one._id) })
}

/** From now on the rating counts for its receiver, who is told in the chat. */
async function reveal(deal: Deal, side: Side, rating: Stored, messageId?: string) {
  const { records } = deal.context
  await records.update(rating, { counted_at: deal.now })
  deal.say(side, 'system:rated', {
    id: messageId,
    content: rating.ratingType,
    rating: reference('rating', rating._id),
    rating_id: rating._id,
  })
  const counterpart = await records.findOne('rating', ratingBy(deal, otherSide(side)))
  if (counterpart) await pair(deal.context, rating, counterpart)
}

function endIfRatedByBoth(deal: Deal) {
  if (deal.chat.buyer_rated && deal.chat.owner_rated) deal.set({ state: 'state_ended' })
}

/** Before both sides have confirmed the hand-over, the rating waits unseen. */
export async function rate(deal: Deal, side: Side, { id, type, content }: Verdict, messageId?: string) {
  const { records } = deal.context
  if (id && (await records.get('rating', id))) throw malformed('this rating id belongs to another deal')
  const [standIn] = await records.deleteWhere('rating', ratingBy(deal, side))
  const rating = await records.insert(
    'rating',
    {
      product: deal.chat.product,
      topic: reference('topic', deal.chat._id),
      sender: deal.chat[`product_${side}`],
      senderId: deal.idOf(side),
      owner: deal.chat[`product_${otherSide(side)}`],
      ownerId: deal.idOf(otherSide(side)),
      ratingType: type,
      content,
      pinned_order: standIn?.pinned_order,
    },
    { id, createdAt: deal.now },
  )
  deal.set({ [`${side}_rated`]: true })
  if (deal.isHandedOver) await reveal(deal, side, rating, messageId)
  endIfRatedByBoth(deal)
}

/** Shows the ratings that have waited until both sides had confirmed the hand-over. */
export async function revealWaitingRatings(deal: Deal) {
  for (const side of ['buyer', 'owner'] as const) {
    const rating =
      deal.chat[`${side}_rated`] && (await deal.context.records.findOne('rating', ratingBy(deal, side)))
    if (rating) await reveal(deal, side, rating)
  }
}

export async function dropWaitingRatings(deal: Deal) {
  for (const side of ['buyer', 'owner'] as const) {
    if (deal.chat[`${side}_rated`]) await deal.context.records.deleteWhere('rating', ratingBy(deal, side))
  }
}

/** A rating shows only beside its counterpart, so silence must not be a way to hide one. */
export async function standInForSilentSides(context: Context) {
  const { records, settings } = context
  const limit = afterWaitingDays(settings, -DAYS_TO_WAIT).toISOString()
  const alone = await records.find(
    'rating',
    sql`fields ? 'counted_at' and not fields ? 'other_rating' and fields->'counted_at'->>'$date' < ${limit}`,
  )
  for (const rating of alone) {
    const standIn = await records.insert('rating', {
      product: rating.product,
      topic: rating.topic,
      sender: rating.owner,
      senderId: rating.ownerId,
      owner: rating.sender,
      ownerId: rating.senderId,
      ratingType: 'thumb',
      content: '',
      system_generated: true,
    })
    await pair(context, rating, standIn)
  }
}
