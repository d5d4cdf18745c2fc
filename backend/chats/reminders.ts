import type { Context } from '../context'
import { sql } from '../database/sql'
import { sendPush } from '../notices/push'
import { afterWaitingDays } from '../settings'
import { sidesOf } from './members'
import { idsOfChat, mailAboutChat } from './notices'
import { postMessages } from './postMessages'

/** The rest waits for the next run. */
const MOST_AT_ONCE = 200

/** Reminds the silent side of an item chat of a message that has waited for a day; once a week at most. */
export async function remindOfUnanswered(context: Context) {
  const daysAgo = (days: number) => afterWaitingDays(context.settings, -days)
  const waiting = await context.records.find(
    'topic',
    sql`fields->>'cached_message_type' = 'normal'
      and (fields->>'timestamp')::timestamptz between ${daysAgo(3)} and ${daysAgo(1)}
      and fields->>'cached_message_sender_id' in (product_owner, product_buyer)
      and state not in ('state_ended', 'state_item_sold_to_other', 'state_product_removed')
      and not exists (select from blocked_user
        where (block_by, block_user) in ((product_owner, product_buyer), (product_buyer, product_owner)))
      and not exists (select from message where message.topic = topic._id
        and _created_at > ${daysAgo(7)} and fields->>'type' = 'system:snoozed_reminder')`,
    { limit: MOST_AT_ONCE },
  )
  for (const topic of waiting) {
    const from = topic.cached_message_sender_id ?? ''
    const silent = sidesOf(topic).find((id) => id !== from) ?? ''
    const name = (await context.records.get('tolvane_user', from))?.display_full_name || 'Someone'
    const text = `${name} is waiting for your reply`
    await sendPush(context, {
      to: silent,
      from,
      unless: 'remind_push_messages',
      data: { tolvane_notification_type: 'item_chat', tolvane_message_ios: text, ...idsOfChat(topic) },
    })
    await mailAboutChat(context, topic, {
      to: [silent],
      from,
      unless: 'remind_email_messages',
      subject: text,
      text: `${name}: ${topic.cached_message}`,
    })
    await postMessages(context, topic, [{ senderId: silent, type: 'system:snoozed_reminder' }], {
      byTimer: true,
    })
  }
}
