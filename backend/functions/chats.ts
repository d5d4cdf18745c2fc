import { z } from 'zod'
import { type ChatFunctions, LONGEST_MESSAGE } from '../../contract/deals/chats'
import { IMAGE_TYPES } from '../../contract/deals/messageTypes'
import type { ListingFunctions } from '../../contract/listings/listings'
import { FILTER_TYPES } from '../../contract/wire/channels'
import { checkDirectPermission, shareListing, supportRowId, writeToSupport } from '../chats/directChats'
import { addMembers, joinByLink, leaveChat, reloadLink, removeFromChat } from '../chats/extraMembers'
import { fetchMessages, rebuildChain } from '../chats/history'
import { fetchRows, findRow, markRead, setArchived } from '../chats/inbox'
import { fetchItemChat, fetchTopicMembers, openChatWithBuyer } from '../chats/itemChat'
import { requireChatOf } from '../chats/members'
import { sendToDirectChat, sendToGroupChat, sendToItemChat } from '../chats/sending'
import { addTeam, removeTeam } from '../chats/teams'
import { notFound } from '../refusals'
import { anyId, id, latitude, longitude, optional, senderGeo, text } from './checks'
import type { Family } from './family'

const content = text(LONGEST_MESSAGE)
const milliseconds = z.int().min(0).max(8e12)
const pageSize = z.int().min(1).max(200)
const pixels = optional(z.number().min(0).max(100_000))
const people = z.array(id).max(100)

const outgoing = <Type extends string>(...types: [Type, ...Type[]]) =>
  z.object({
    message_id: id,
    message_type: z.enum(types),
    sender_id: id.nullable().default(null),
    a_user_sender_id: id.nullable().default(null),
    content: content.default(''),
    image_name: optional(text(200)),
    image_type: optional(z.enum(IMAGE_TYPES)),
    image_width: pixels,
    image_height: pixels,
    ...senderGeo,
  })

const ofTopic = z.object({ topic_typed_id: id })
const team = z.object({ product_typed_id: id, group_typed_id: id })

type TeamFunctions = Pick<ListingFunctions, `tolvane:product_${'add' | 'remove'}_team`>

// The sends are repeatable because a message is known by its id.
export const chatFunctions: Family<ChatFunctions & TeamFunctions> = {
  'tolvane:fetch_chat_feeds': {
    access: 'token',
    repeatable: true,
    args: [
      z.object({
        chat_feed_filter_type: optional(z.enum(FILTER_TYPES)),
        chat_feed_typed_id: optional(id),
        is_archived: optional(z.boolean()),
        limit: optional(pageSize),
        updated_at_in_ms: milliseconds.nullable().default(null),
      }),
    ],
    run: fetchRows,
  },
  'tolvane:clear_chat_feed_by_chat_typed_id': {
    access: 'token',
    repeatable: true,
    args: [anyId],
    run: async (call, chatId) => markRead(call, await requireChatOf(call, chatId)),
  },
  'tolvane:archiveChatFeed': {
    access: 'token',
    args: [id],
    run: (call, row) => setArchived(call, row, true),
  },
  'tolvane:unarchiveChatFeed': {
    access: 'token',
    args: [id],
    run: (call, row) => setArchived(call, row, false),
  },

  'tolvane:chatFetchMessages': {
    access: 'token',
    repeatable: true,
    args: [z.object({ chat_typed_id: anyId, limit: pageSize, created_at_timestamp: optional(milliseconds) })],
    run: fetchMessages,
  },
  'tolvane:rebuildMessagesLinkedList': {
    access: 'token',
    repeatable: true,
    args: [z.object({ chat_typed_id: anyId })],
    run: async (call, request) => rebuildChain(call, await requireChatOf(call, request.chat_typed_id)),
  },

  'tolvane:itemchat_send_message_v2': {
    access: 'token',
    repeatable: true,
    args: [
      outgoing('normal').extend({
        topic_id: id.optional(),
        product_id: id,
        buyer_id: id,
        owner_id: text(200),
      }),
    ],
    run: sendToItemChat,
  },
  'tolvane:groupchat_send_message_v2': {
    access: 'account',
    repeatable: true,
    args: [outgoing('group_normal', 'group_image').extend({ group_topic_id: id })],
    run: sendToGroupChat,
  },
  'tolvane:directchat_send_message_v1': {
    access: 'token',
    repeatable: true,
    args: [outgoing('direct:normal').extend({ recipient_id: id })],
    run: sendToDirectChat,
  },

  'tolvane:directchat_check_permission': {
    access: 'token',
    repeatable: true,
    args: [z.object({ recipient_id: id })],
    run: (call, request) => checkDirectPermission(call, request.recipient_id),
  },
  'tolvane:directchat_send_product_messages_v1': {
    access: 'account',
    args: [z.object({ product_id: id, recipient_ids: people })],
    run: (call, request) => shareListing(call, request.product_id, request.recipient_ids),
  },
  'tolvane:directchat_send_message_to_support_v1': {
    access: 'token',
    // The text has room for what the app puts before a report: whom and what it is about.
    args: [z.object({ content: text(2 * LONGEST_MESSAGE).min(1) })],
    run: (call, request) => writeToSupport(call, request.content),
  },
  'tolvane:fetchTolvaneSupportChatTypedId': {
    access: 'token',
    repeatable: true,
    args: [],
    run: async (call) => ({ chat_typed_id: await supportRowId(call) }),
  },

  'tolvane:fetch_item_chat': {
    access: 'token',
    repeatable: true,
    args: [
      z.object({
        product_id: id,
        topic_id: optional(id),
        lat: optional(latitude),
        lng: optional(longitude),
        skip_ensure_topic: optional(z.boolean()),
      }),
    ],
    run: fetchItemChat,
  },
  'tolvane:seller_ensure_topic': {
    access: 'account',
    args: [z.object({ product_typed_id: id, buyer_typed_id: id })],
    run: async (call, request) => ({
      topic: await openChatWithBuyer(call, request.product_typed_id, request.buyer_typed_id),
    }),
  },
  'tolvane:fetch_topic_members': {
    access: 'token',
    repeatable: true,
    args: [z.object({ topic_id: id })],
    run: (call, request) => fetchTopicMembers(call, request.topic_id),
  },
  'tolvane:add_chat_members': {
    access: 'account',
    args: [ofTopic.extend({ tolvane_user_typed_ids: people })],
    run: (call, request) => addMembers(call, request.topic_typed_id, request.tolvane_user_typed_ids),
  },
  'tolvane:join_chat': {
    access: 'account',
    args: [ofTopic.extend({ token: text(200), invited_by_typed_id: text(200) })],
    async run(call, { topic_typed_id, token }) {
      const chat_feed = await findRow(call, await joinByLink(call, topic_typed_id, token))
      if (!chat_feed) throw notFound()
      return { chat_feed }
    },
  },
  'tolvane:reload_item_chat_link': {
    access: 'account',
    args: [ofTopic],
    run: async (call, request) => ({ branch_path: await reloadLink(call, request.topic_typed_id) }),
  },
  'tolvane:leave_chat': {
    access: 'account',
    args: [ofTopic],
    run: (call, request) => leaveChat(call, request.topic_typed_id),
  },
  'tolvane:chat_remove_member': {
    access: 'token',
    args: [ofTopic.extend({ member_typed_id: id })],
    run: (call, request) => removeFromChat(call, request.topic_typed_id, request.member_typed_id),
  },

  'tolvane:product_add_team': {
    access: 'account',
    args: [team],
    run: (call, request) => addTeam(call, request.product_typed_id, request.group_typed_id),
  },
  'tolvane:product_remove_team': {
    access: 'account',
    args: [team],
    run: (call, request) => removeTeam(call, request.product_typed_id, request.group_typed_id),
  },
}
