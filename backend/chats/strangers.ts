import { isConfirmed, spendAllowance, spendOwnAllowance } from '../api/allowances'
import type { Context } from '../context'
import { identifier, type Sql, sql } from '../database/sql'
import { SUPPORT_ID } from '../seed/basics'
import { type Chat, sidesOf } from './members'

// Anybody may write to anybody who sells something. To keep out senders of mass mail, each person may approach only so
// many others, and what they write stays inside the app until its reader has answered.

/** Counts the first message of a chat, and each one to support, where somebody has to read it. */
export async function payForMessage(context: Context, chat: Chat, senderId: string | undefined) {
  if (!senderId || senderId === SUPPORT_ID || chat.recordType === 'group_topic') return
  const sides = sidesOf(chat)
  if (sides.includes(SUPPORT_ID)) return spendOwnAllowance(context, 'wordsToSupport', senderId)
  if (chat.last_message_id) return
  await spendOwnAllowance(context, 'newChats', senderId)
  const receiver = sides.find((id) => id !== senderId)
  if (receiver && !isConfirmed(await context.records.get('tolvane_user', senderId)))
    await spendAllowance(context, 'visitorsOfPerson', `${receiver} ${context.network}`)
}

/**
 * A condition on the table `priv_user`: whether a mail may repeat to this person what the sender has said. It takes words
 * of the reader's own: steps of a deal are also posted by the server, in anybody's name.
 */
export function mayQuoteTo(chat: Chat, senderId = SUPPORT_ID): Sql {
  if (senderId === SUPPORT_ID) return sql`true`
  // Most members of a group have never answered the sender.
  if (chat.recordType === 'group_topic') return sql`false`
  return sql`exists (select from message where ${identifier(chat.recordType)} = ${chat._id}
    and split_part(coalesce(message.fields->'sender', message.fields->'a_user_sender')->>'$id', '/', 2) = priv_user._id
    and message.fields->>'type' not like 'system:%')`
}
