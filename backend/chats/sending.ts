import type { OutgoingMessage, SentMessage } from '../../contract/deals/chats'
import type { MessageType } from '../../contract/deals/messageTypes'
import { sameIds } from '../../contract/values'
import type { Call } from '../api/call'
import { requireAsset } from '../assets/assets'
import { malformed, notAllowed, notFound } from '../refusals'
import { demandDirectPermission, ensureDirectTopic, findDirectTopic } from './directChats'
import { findRow } from './inbox'
import { type Chat, demandMember, demandNoBlock } from './members'
import { findRepeat, postMessages } from './postMessages'
import { senderOf } from './previews'
import { ensureTopic, findTopic } from './topics'

type Outgoing = OutgoingMessage<MessageType>

/**
 * `existing` is the chat if there is one yet. `admit` checks that the caller may write now and answers the chat;
 * a message that is stored already is answered again whatever has changed since.
 */
async function send(
  call: Call,
  outgoing: Outgoing,
  existing: Chat | undefined,
  admit: () => Promise<Chat>,
): Promise<SentMessage> {
  const {
    message_id: id,
    message_type: type,
    content,
    image_name,
    image_type,
    image_width,
    image_height,
  } = outgoing
  const callerId = call.caller.id
  const repeat = await findRepeat(call, id, existing)
  if (existing && repeat) {
    if (senderOf(repeat) !== callerId) throw notAllowed()
    return { message_record: repeat, chat_feed: await findRow(call, existing) }
  }
  const chat = await admit()
  if (!content.trim() && !image_name) throw malformed('the message is empty')
  const picture = image_name && {
    image: await requireAsset(call, image_name, 'image', callerId),
    image_type,
    image_width,
    image_height,
  }
  const draft = { id, senderId: callerId, type, content, ...picture }
  const [message_record] = (await postMessages(call, chat, [draft], { callerId, geo: outgoing })).messages
  if (!message_record) throw new Error('The message was not stored')
  return { message_record, chat_feed: await findRow(call, chat) }
}

/** The buyer's first message makes the chat; everybody else writes into one that exists. */
export async function sendToItemChat(
  call: Call,
  outgoing: Outgoing & { topic_id?: string; product_id: string; buyer_id: string },
) {
  const callerId = call.caller.id
  const named = outgoing.topic_id ? await call.records.get('topic', outgoing.topic_id) : undefined
  const existing = named ?? (await findTopic(call, outgoing.product_id, outgoing.buyer_id))
  return send(call, outgoing, existing, async () => {
    if (!existing && !sameIds(outgoing.buyer_id, callerId)) throw notAllowed()
    const topic =
      existing ??
      (await ensureTopic(call, await call.records.require('product', outgoing.product_id), callerId))
    await demandMember(call, topic, callerId)
    await demandNoBlock(call, topic, callerId)
    return topic
  })
}

export async function sendToGroupChat(call: Call, outgoing: Outgoing & { group_topic_id: string }) {
  const chat = await call.records.require('group_topic', outgoing.group_topic_id)
  return send(call, outgoing, chat, async () => {
    await demandMember(call, chat, call.caller.id)
    if ((await call.records.require('group', chat.group.id)).disabled) throw notFound()
    return chat
  })
}

export async function sendToDirectChat(call: Call, outgoing: Outgoing & { recipient_id: string }) {
  const existing = await findDirectTopic(call, outgoing.recipient_id)
  return send(call, outgoing, existing, async () => {
    await demandDirectPermission(call, outgoing.recipient_id)
    return existing ?? ensureDirectTopic(call, outgoing.recipient_id)
  })
}
