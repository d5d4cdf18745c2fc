import type { Context, Services } from '../context'
import { sql } from '../database/sql'
import { logFailure } from '../log'
import { sendPush } from '../notices/push'
import { nameOf } from '../notices/quoting'
import { blockBetween } from '../people/people'
import { afterWaitingDays, type Settings } from '../settings'
import { sidesOf } from './members'
import { idsOfChat, mailAboutChat, quotation } from './notices'
import { postMessages } from './postMessages'

/** A condition on the table `topic`. */
function isUnanswered(settings: Settings) {
  const daysAgo = (days: number) => afterWaitingDays(settings, -days)
  return sql`fields->>'cached_message_type' = 'normal'
    and (fields->>'timestamp')::timestamptz between ${daysAgo(3)} and ${daysAgo(1)}
    and fields->>'cached_message_sender_id' in (product_owner, product_buyer)
    and state not in ('state_ended', 'state_item_sold_to_other', 'state_product_removed')
    and not ${blockBetween(sql`product_owner`, sql`product_buyer`)}
    and not exists (select from message where message.topic = topic._id
      and _created_at > ${daysAgo(7)} and fields->>'type' = 'system:snoozed_reminder')`
}

/** The chat is read again inside the transaction: the answer or another process may have come first. */
async function remind(context: Context, topicId: string) {
  const topic = await context.records.findOne(
    'topic',
    sql`_id = ${topicId} and ${isUnanswered(context.settings)}`,
  )
  if (!topic) return
  const from = topic.cached_message_sender_id ?? ''
  const silent = sidesOf(topic).find((id) => id !== from) ?? ''
  const name = nameOf(await context.records.get('tolvane_user', from))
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
    text: quotation(name, topic.cached_message),
  })
  await postMessages(context, topic, [{ senderId: silent, type: 'system:snoozed_reminder' }], {
    byTimer: true,
  })
}

/**
 * Reminds the silent side of an item chat of a message that has waited for a day; once a week at most. Each chat
 * has a transaction of its own: one that had read them all would collide with every message written meanwhile.
 */
export async function remindOfUnanswered(services: Services) {
  const waiting = await services.database.query<{ _id: string }>(
    sql`select _id from topic where ${isUnanswered(services.settings)}`,
  )
  for (const { _id } of waiting) {
    await services
      .transaction((context) => remind(context, _id))
      .catch((error) => logFailure('Reminding of a message', error))
  }
}
