import type { NotificationData, NotificationType } from '../../contract/channels'
import type { NotificationSwitch } from '../../contract/peopleRecords'
import type { RecordOf } from '../../contract/records'
import { typeless } from '../../contract/values'
import { assetUrl } from '../assets/assets'
import { hasConnection } from '../channels/presence'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { canSendMail, sendMail } from '../notices/outbox'
import { mayBeTold, sendPush } from '../notices/push'
import { SUPPORT_ID } from '../seed/basics'
import { type Chat, type Member, sidesOf } from './members'
import { senderOf } from './previews'

export const chatTables = `
  create table chat_mail (
    chat_id text not null,
    person_id text not null,
    created_at timestamptz not null default now(),
    primary key (chat_id, person_id)
  );
`

export const MAIL_PAUSE = '1 hour'

/** A push carries a few thousand bytes at most. */
const LONGEST_EXCERPT = 200

const SWITCHES = {
  item_chat: ['remind_push_messages', 'remind_email_messages'],
  group_chat: ['remind_push_group_chat', 'remind_email_group_chat'],
  direct_chat: ['remind_push_direct_chat', 'remind_email_direct_chat'],
  support_chat: ['remind_push_tolvane_bot', 'remind_email_tolvane_bot'],
} satisfies Partial<Record<NotificationType, [NotificationSwitch, NotificationSwitch]>>

function kindOf(chat: Chat): keyof typeof SWITCHES {
  if (chat.recordType === 'topic') return 'item_chat'
  if (chat.recordType === 'group_topic') return 'group_chat'
  return sidesOf(chat).includes(SUPPORT_ID) ? 'support_chat' : 'direct_chat'
}

/** The ids by which a tap on a notification finds the chat. */
export const idsOfChat = (chat: Chat): Partial<NotificationData> =>
  chat.recordType === 'topic'
    ? { topic_id: chat._id, tolvane_product_id: typeless(chat.product.id) }
    : { [`tolvane_${chat.recordType}_id`]: chat._id }

function told(name: string, { image, product, content = '' }: RecordOf<'message'>) {
  if (image) return `${name} sent an image`
  if (product) return `${name} shared a product`
  return `${name}: ${content.length > LONGEST_EXCERPT ? `${content.slice(0, LONGEST_EXCERPT)}…` : content}`
}

async function whoListens({ query }: Context, chat: Chat, members: readonly Member[]) {
  if (chat.recordType !== 'group_topic') return members.map(({ id }) => id)
  const unmuted = await query<{ id: string }>(sql`
    select tolvane_user as id from group_tolvane_user where "group" = ${typeless(chat.group.id)}
      and coalesce((fields->'mute_until'->>'$date')::timestamptz <= now(), true)`)
  return unmuted.map(({ id }) => id)
}

export async function notifyOfMessage(
  context: Context,
  chat: Chat,
  message: RecordOf<'message'>,
  members: readonly Member[],
) {
  const from = senderOf(message)
  const [sender] = await context.records.getMany('tolvane_user', [from])
  const name = sender?.display_full_name || 'Someone'
  const text = told(name, message)
  const to = await whoListens(context, chat, members)
  const [pushSwitch, mailSwitch] = SWITCHES[kindOf(chat)]
  await sendPush(context, {
    to,
    from,
    unless: pushSwitch,
    data: {
      tolvane_notification_type: kindOf(chat),
      tolvane_message_ios: text,
      sender_image_url: sender?.profilePic ? assetUrl(context.settings, sender.profilePic.name) : undefined,
      tolvane_tolvane_user_id: from,
      tolvane_tolvane_user_is_anonymous: sender?.is_anonymous,
      ...idsOfChat(chat),
    },
  })
  await mailAboutChat(context, chat, {
    to,
    from,
    unless: mailSwitch,
    subject: `New message from ${name}`,
    text,
    onlyWhenAway: true,
  })
}

interface ChatMail {
  to: readonly string[]
  from?: string
  unless: NotificationSwitch
  subject: string
  /** The chat's link is added. */
  text: string
  /** Not to those whose app is open. */
  onlyWhenAway?: boolean
}

/** A person gets one mail about a chat in an hour at most, and only to an address that they have confirmed. */
export async function mailAboutChat(context: Context, chat: Chat, mail: ChatMail) {
  if (!canSendMail(context)) return
  const due = await context.query<{ email: string }>(
    sql`
    with claimed as (
      insert into chat_mail (chat_id, person_id)
      select ${chat._id}, _id from priv_user
      where ${mayBeTold(mail)} and email <> ''
        and exists (select from tolvane_user where _id = priv_user._id and fields->'email_verified' = 'true')
        and not (${mail.onlyWhenAway ?? false} and ${hasConnection(sql`priv_user._id`)})
      on conflict (chat_id, person_id) do update set created_at = now()
        where chat_mail.created_at < now() - ${MAIL_PAUSE}::text::interval
      returning person_id)
    select email from claimed join priv_user on _id = person_id`.prepared(),
  )
  if (due.length === 0) return
  const link = `${context.settings.publicUrl}${chat.recordType === 'topic' ? `open/${chat.id}` : ''}`
  const send = async (within: Context) => {
    for (const { email } of due)
      await sendMail(within, { to: email, subject: mail.subject, text: `${mail.text}\n\n${link}` })
  }
  // A large group must not keep its writer waiting.
  if (chat.recordType === 'group_topic') context.afterCommit((services) => services.transaction(send))
  else await send(context)
}
