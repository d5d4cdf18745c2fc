import { type Reference, reference, typeless } from '../../contract/values'
import type { NamedRefusal } from '../../contract/wire/errors'
import type { Call } from '../api/call'
import type { Context } from '../context'
import { sql } from '../database/sql'
import type { Caller } from '../people/sessions'
import { namedRefusal, notAllowed, notFound } from '../refusals'
import { SUPPORT_ID } from '../seed/basics'
import { isOfferOf } from '../social/visibility'
import { findRow } from './inbox'
import { addRows } from './inboxRows'
import { type Posting, postMessages } from './postMessages'

const WELCOME =
  'Hi, welcome to Tolvane! 👋 If you have a question about buying or selling, or something is not right, just write to us here.'

function pairOf(one: string, other: string) {
  const [left, right] = one < other ? [one, other] : [other, one]
  return {
    left_tolvane_user: reference('tolvane_user', left),
    right_tolvane_user: reference('tolvane_user', right),
  }
}

type Writer = Context & { caller: Pick<Caller, 'id' | 'isAnonymous'> }

export const findDirectTopic = ({ records, caller }: Writer, otherId: string) =>
  records.findOne('direct_topic', pairOf(caller.id, otherId))

const offersHelp = async ({ records }: Context, { id }: Reference) =>
  (await records.count('mutual_aid', isOfferOf(typeless(id)))) > 0

const whoOffersHelp = async (context: Context, pair: ReturnType<typeof pairOf>) => ({
  left_has_mutual_aid: await offersHelp(context, pair.left_tolvane_user),
  right_has_mutual_aid: await offersHelp(context, pair.right_tolvane_user),
})

export async function ensureDirectTopic(call: Writer, otherId: string) {
  const { records, caller } = call
  const existing = await findDirectTopic(call, otherId)
  if (existing) return existing
  const pair = pairOf(caller.id, otherId)
  return records.insert('direct_topic', {
    ...pair,
    a_user: caller.isAnonymous ? reference('a_user', caller.id) : undefined,
    ...(await whoOffersHelp(call, pair)),
  })
}

/**
 * Whether the other person waits to hear from the caller: they have written in this chat, or still offer the help for
 * which it was opened.
 */
async function wantsToHear(call: Call, otherId: string) {
  const { records, caller } = call
  const chat = await findDirectTopic(call, otherId)
  if (!chat) return false
  const other = reference('tolvane_user', otherId)
  const written = { direct_topic: reference('direct_topic', chat._id), sender: other }
  if ((await records.count('message', written)) > 0) return true
  const side = otherId < caller.id ? 'left' : 'right'
  return chat[`${side}_has_mutual_aid`] === true && (await offersHelp(call, other))
}

/** Why the caller may not write to this person, if so. Support hears everybody, and may answer everybody. */
async function refusalOfDirectMessage(call: Call, recipientId: string) {
  const { query, records, caller } = call
  const recipient = await records.get('priv_user', recipientId)
  if (recipient?.active_state !== 'active') return notFound()
  if (recipientId === caller.id) return notAllowed()
  if ([recipientId, caller.id].includes(SUPPORT_ID)) return undefined
  if (caller.isAnonymous || recipient.is_anonymous) return notAllowed()
  const [ties] = await query<{ blocks: boolean; isBlocked: boolean; follows: boolean }>(sql`select
    exists (select from blocked_user where block_by = ${caller.id} and block_user = ${recipientId}) as blocks,
    exists (select from blocked_user where block_by = ${recipientId} and block_user = ${caller.id}) as "isBlocked",
    exists (select from follow where (follower_id, followed_id)
      in ((${caller.id}, ${recipientId}), (${recipientId}, ${caller.id}))) as follows`)
  const setting = recipient.dm_control?.[0]
  const isChoosy = setting === 'nobody' || setting === 'my_followers'
  const control = isChoosy && !(await wantsToHear(call, recipientId)) && setting
  const reasons: [NamedRefusal, boolean | undefined][] = [
    ['sender_is_blocked_by_recipient', ties?.isBlocked],
    ['nobody_can_dm_recipient', control === 'nobody'],
    ['recipient_does_not_follow_sender', control === 'my_followers' && !ties?.follows],
    ['sender_blocked_recipient', ties?.blocks],
  ]
  const [reason] = reasons.find(([, applies]) => applies) ?? []
  return reason && namedRefusal(reason)
}

export async function demandDirectPermission(call: Call, recipientId: string) {
  const refusal = await refusalOfDirectMessage(call, recipientId)
  if (refusal) throw refusal
}

/** The caller's own block is no refusal here: the app knows of it, and offers to lift it. */
export async function checkDirectPermission(call: Call, recipientId: string) {
  const refusal = await refusalOfDirectMessage(call, recipientId)
  if (refusal && refusal.message !== 'sender_blocked_recipient') throw refusal
}

/**
 * The chat may be older than the offer, so the offer is noted in it first: otherwise the caller might not write there.
 * A refusal undoes the note.
 */
export async function openChatWithHelper(call: Call, helperId: string) {
  const flags = await whoOffersHelp(call, pairOf(call.caller.id, helperId))
  const chat = await call.records.update(await ensureDirectTopic(call, helperId), flags)
  await demandDirectPermission(call, helperId)
  await addRows(call, chat, [call.caller.id])
  return chat
}

/** Sends the listing to the recipients, but for those who do not accept the caller. */
export async function shareListing(call: Call, productId: string, recipientIds: readonly string[]) {
  const product = reference('product', (await call.records.require('product', productId))._id)
  for (const recipientId of new Set(recipientIds)) {
    if (await refusalOfDirectMessage(call, recipientId)) continue
    const chat = await ensureDirectTopic(call, recipientId)
    await postMessages(call, chat, [{ senderId: call.caller.id, type: 'direct:product', product }])
  }
}

function ensureSupportChat(call: Call) {
  if (call.caller.id === SUPPORT_ID) throw notAllowed()
  return ensureDirectTopic(call, SUPPORT_ID)
}

export async function supportRowId(call: Call) {
  const chat = await ensureSupportChat(call)
  // The person is about to look at it, so they need no notification.
  const welcome = { senderId: SUPPORT_ID, type: 'direct:normal', content: WELCOME } as const
  if (!chat.last_message_id) await postMessages(call, chat, [welcome], { isSilent: true })
  const row = await findRow(call, chat)
  if (!row) throw notFound()
  return row.id
}

export async function writeAsSupport(
  context: Context,
  recipientId: string,
  content: string,
  posting?: Posting,
) {
  const recipient = { id: recipientId, isAnonymous: false }
  const chat = await ensureDirectTopic({ ...context, caller: recipient }, SUPPORT_ID)
  await postMessages(context, chat, [{ senderId: SUPPORT_ID, type: 'direct:normal', content }], posting)
}

export async function writeToSupport(call: Call, content: string) {
  const chat = await ensureSupportChat(call)
  await postMessages(call, chat, [{ senderId: call.caller.id, type: 'direct:normal', content }])
}
