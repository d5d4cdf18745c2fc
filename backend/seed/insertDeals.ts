import { reference, typeless } from '../../contract/values'
import { ensureDirectTopic } from '../chats/directChats'
import type { Chat, Topic } from '../chats/members'
import { postMessages } from '../chats/postMessages'
import { ensureTopic } from '../chats/topics'
import type { Context } from '../context'
import { identifier, sql } from '../database/sql'
import { changeListing } from '../deals/Deal'
import { takeOffSale } from '../deals/offSale'
import { BACK_ON_SALE } from '../deals/sale'
import { takeStep } from '../deals/takeStep'
import { beginOnboarding, finishOnboarding, keepLink, linkedAccountOf } from '../payPal/accounts'
import { approveOrder, openOrder } from '../payPal/standIn'
import { recountDeals } from '../people/counters'
import { type ExampleDeal, exampleDeals, exampleDirectChats, type Line } from './exampleDeals'
import { exampleListings } from './exampleListings'
import { buyer, examplePeople, personId, seller } from './examplePeople'
import { fixedId } from './fixedId'
import { listingId } from './insertListings'

// The example deals are played through the server's own steps, so they cannot be in a state that real ones cannot.

const HOUR_MS = 3_600_000
const LONGEST_PAUSE_MS = 11 * 60_000

const LOG_IN_PEOPLE = [seller, buyer].map(personId)

function named<Example>(
  examples: readonly Example[],
  name: string,
  nameOf: (example: Example) => string | undefined,
) {
  const found = examples.find((example) => nameOf(example) === name)
  if (!found) throw new Error(`There is no example called "${name}"`)
  return found
}

export const idOfPerson = (firstName: string) =>
  personId(named(examplePeople, firstName, ({ fullName }) => fullName.split(' ')[0]))

export const idOfListing = (name: string) =>
  listingId(named(exampleListings, name, (listing) => listing.name))

/** Tells when each line of a chat was written. */
export function clock(hoursAgo: number, lines: number, earliest = 0) {
  const start = Math.max(Date.now() - hoursAgo * HOUR_MS, earliest)
  const pause = Math.min(LONGEST_PAUSE_MS, (Date.now() - start) / (lines + 1))
  return (index: number) => new Date(start + (index + 1) * pause)
}

const needsPayPal = (line: Line) => 'step' in line && line.step.includes('paypal')

async function linkPayPal(context: Context, ownerId: string) {
  if (await linkedAccountOf(context, ownerId)) return
  const { display_first_name } = await context.records.require('tolvane_user', ownerId)
  const email = `${display_first_name.toLowerCase()}@example.com`
  const finished = await finishOnboarding(context, await beginOnboarding(context, { id: ownerId }), { email })
  if (finished) await keepLink(context, finished)
}

async function play(context: Context, chat: Topic, line: Line, at: Date) {
  const { records } = context
  const senderId = typeless(chat[`product_${line.by}`].id)
  if ('says' in line)
    return postMessages(context, chat, [{ senderId, type: 'normal', content: line.says }], {
      at,
      isSilent: true,
    })
  if ('removes' in line) return takeOffSale(context, await records.require('product', chat.product.id), at)
  if ('approves' in line) {
    const terms = {
      product_id: chat.product_id,
      buyer_id: senderId,
      amount: line.approves,
      currency: 'GBP',
      method: line.method,
    }
    const { fullName: name = '' } = await records.require('priv_user', senderId)
    const shipping = line.method === 'shipping' ? { name, address: '12 Example Row, London E3 0ZZ' } : null
    return approveOrder(context, (await openOrder(context, terms)).id, shipping)
  }
  if ('invites' in line) {
    const member = await records.require('tolvane_user', idOfPerson(line.invites))
    await records.insert('topic_tolvane_user', {
      topic: reference('topic', chat._id),
      tolvane_user: reference('tolvane_user', member._id),
      invited_by: reference('tolvane_user', senderId),
    })
    return postMessages(
      context,
      chat,
      [{ senderId, type: 'system:join_chat', content: member.display_full_name }],
      { at },
    )
  }
  const { step, price, method, comment, praise } = line
  const verdict = {
    id: fixedId(`rating by ${line.by} in ${chat._id}`),
    type: comment ? 'comment' : 'thumb',
    content: comment ?? praise ?? '',
  } as const
  const ids = step === 'sellerRejectAndOffer_v2' ? { reject: fixedId(`rejection in ${chat._id}`) } : {}
  return takeStep(context, senderId, step, { place: { topicId: chat._id }, ids, price, method, verdict }, at)
}

/** Marks all of an example chat as read, except the last line of `unreadFrom`. Rows keep their times. */
export function settleRows({ query }: Context, chat: Chat, { unreadFrom = '', archived = false }) {
  return query(sql`
    update chat_feed set fields = fields || jsonb_build_object(
      'cached_message_count', (${unreadFrom} not in ('', tolvane_user))::integer,
      'is_archived', ${archived}::boolean and tolvane_user = any(${LOG_IN_PEOPLE}))
    where ${identifier(chat.recordType)} = ${chat._id}`)
}

async function insertDeal(
  context: Context,
  { lines, hoursAgo, unread, archived, pinnedBy, ...names }: ExampleDeal,
) {
  const { records } = context
  let listing = await records.require('product', idOfListing(names.listing))
  const isFirstDealAboutIt = listing.topic_count === 0
  // Examples that end as sold or removed start on sale: the lines of their chats sell or remove them.
  if (isFirstDealAboutIt) listing = await changeListing(context, listing, BACK_ON_SALE)
  if (lines.some(needsPayPal)) await linkPayPal(context, typeless(listing.owner.id))
  const timeOf = clock(hoursAgo, lines.length, listing.createdAt.getTime())
  const envelope = { id: fixedId(`chat of ${names.buyer} about ${listing._id}`), createdAt: timeOf(0) }
  const chat = await ensureTopic(context, listing, idOfPerson(names.buyer), envelope)
  for (const [index, line] of lines.entries()) await play(context, chat, line, timeOf(index))

  const last = unread && lines.at(-1)
  await settleRows(context, chat, { unreadFrom: last && typeless(chat[`product_${last.by}`].id), archived })
  if (pinnedBy) {
    const rating = await records.findOne('rating', {
      product: chat.product,
      owner: chat[`product_${pinnedBy}`],
    })
    if (rating) await records.update(rating, { pinned_order: 0 })
  }
}

async function insertDirectChats(context: Context) {
  for (const { hoursAgo, lines } of exampleDirectChats) {
    const timeOf = clock(hoursAgo, lines.length)
    for (const [index, { from, to, says, shares }] of lines.entries()) {
      const senderId = idOfPerson(from)
      const chat = await ensureDirectTopic(
        { ...context, caller: { id: senderId, isAnonymous: false } },
        idOfPerson(to),
      )
      const draft = shares
        ? ({ type: 'direct:product', product: reference('product', idOfListing(shares)) } as const)
        : ({ type: 'direct:normal', content: says } as const)
      await postMessages(context, chat, [{ ...draft, senderId }], { at: timeOf(index), isSilent: true })
      await settleRows(context, chat, {})
    }
  }
}

/** The example people and listings must exist. Deals by PayPal need the stand-in. */
export async function insertDeals(context: Context) {
  const { development, payPal } = context.settings
  for (const deal of exampleDeals) {
    if ((development && !payPal) || !deal.lines.some(needsPayPal)) await insertDeal(context, deal)
  }
  await insertDirectChats(context)
  await recountDeals(context, examplePeople.map(personId))
}
