import { spendAllowance } from '../api/allowances'
import type { Context } from '../context'
import { identifier, sql } from '../database/sql'
import { SUPPORT_ID } from '../seed/basics'
import { type Chat, type Member, sidesOf } from './members'

// Anybody may write to anybody who sells something. So that this serves no sender of mass mail, each may begin so
// many chats only, and what they write stays inside the app until the other side has answered.

/** For the first message of a chat. Accounts do not pay for the visitors who share their network. */
export async function payForNewChat(context: Context, chat: Chat, sender: Member | undefined) {
  if (!sender || chat.recordType === 'group_topic' || sidesOf(chat).includes(SUPPORT_ID)) return
  await spendAllowance(context, sender.isAnonymous ? 'newChatsOfVisitor' : 'newChatsOfAccount', sender.id)
  if (sender.isAnonymous && context.network)
    await spendAllowance(context, 'visitorsChatsOfNetwork', context.network)
}

/** What the server posts in somebody's name is no answer. */
const NO_ANSWER = '^system:(snoozed|edit|add_photo|relist|item)'

export async function isFromStranger({ query, records }: Context, chat: Chat, senderId = SUPPORT_ID) {
  if (senderId === SUPPORT_ID) return false
  if (chat.recordType === 'group_topic') return (await records.require('group', chat.group.id)).is_public
  const answers = await query(
    sql`select from message where ${identifier(chat.recordType)} = ${chat._id}
      and split_part(coalesce(fields->'sender', fields->'a_user_sender')->>'$id', '/', 2) <> ${senderId}
      and fields->>'type' !~ ${NO_ANSWER} limit 1`.prepared(),
  )
  return answers.length === 0
}
