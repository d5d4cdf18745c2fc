import type { NotificationSwitch } from '../../contract/people/peopleRecords'
import type { RecordOf } from '../../contract/records'
import { typeless } from '../../contract/values'
import type { NotificationData, NotificationType } from '../../contract/wire/channels'
import { isConfirmed, spendIfLeft } from '../api/allowances'
import type { Call } from '../api/call'
import { hasConnection } from '../channels/presence'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { canSendMail, canSendSms, mailboxOf, sendMail, trySms } from '../notices/outbox'
import { aboutPerson, mayBeTold, type Receivers, sendPush } from '../notices/push'
import { excerpt, nameOf, unquoted } from '../notices/quoting'
import { SUPPORT_ID } from '../seed/basics'
import { type Chat, type Member, roleIn, sidesOf } from './members'
import { senderOf } from './previews'
import { mayQuoteTo } from './strangers'

export const chatTables = `
  create table chat_mail (
    chat_id text not null,
    person_id text not null,
    created_at timestamptz not null default now(),
    primary key (chat_id, person_id)
  );
`

export const MAIL_PAUSE = '1 hour'

/** What people read in the place of a stranger's name and message. */
const STRANGERS_NEWS = {
  subject: 'You have a new message',
  text: 'Somebody has written to you on Tolvane. Here you can read and answer it:',
}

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

/** In quotation marks: behind a mere name such as "Released" the words would read like news of ours. */
export const quotation = (name: string, content?: string) => `${name} wrote: “${unquoted(excerpt(content))}”`

function told(name: string, { image, product, content }: RecordOf<'message'>) {
  if (image) return `${name} sent an image`
  return product ? `${name} shared a product` : quotation(name, content)
}

async function whoListens({ query }: Context, chat: Chat, members: readonly Member[]) {
  if (chat.recordType !== 'group_topic') return members.map(({ id }) => id)
  const unmuted = await query<{ id: string }>(sql`
    select tolvane_user as id from group_tolvane_user where "group" = ${typeless(chat.group.id)}
      and coalesce((fields->'mute_until'->>'$date')::timestamptz <= now(), true)`)
  return unmuted.map(({ id }) => id)
}

/** Whether any of the readers has written there. */
const hasAnswer = async ({ query }: Context, chat: Chat, from: string, readers: readonly string[]) =>
  (await query(sql`select from priv_user where _id = any(${readers}) and ${mayQuoteTo(chat, from)}`)).length >
  0

export async function notifyOfMessage(
  context: Context,
  chat: Chat,
  message: RecordOf<'message'>,
  members: readonly Member[],
  isVital = false,
) {
  const from = senderOf(message)
  const [sender] = await context.records.getMany('tolvane_user', [from])
  // Names can be anybody's, so news of a guest's words say whose they are.
  const isGuest = chat.recordType === 'topic' && roleIn(chat, from) === 'member' && from !== SUPPORT_ID
  const name = nameOf(sender) + (isGuest ? ', guest' : '')
  const text = told(name, message)
  // Support writes there of a payment, which is no news for guests.
  const to = from === SUPPORT_ID ? sidesOf(chat) : await whoListens(context, chat, members)
  const [pushSwitch, mailSwitch] = SWITCHES[kindOf(chat)]
  const isAwaited =
    chat.recordType === 'topic' &&
    chat.sold &&
    !(chat.buyer_confirm_exchanged && chat.owner_confirm_exchanged)
  const readers = to.filter((id) => id !== from)
  const isStranger =
    chat.recordType !== 'group_topic' &&
    !isAwaited &&
    !isConfirmed(sender) &&
    !(await hasAnswer(context, chat, from, readers))
  const data = {
    // A phone keeps news of a deal beside the chat's messages.
    tolvane_notification_type: isVital ? ('offer' as const) : kindOf(chat),
    tolvane_message_ios: isStranger ? STRANGERS_NEWS.subject : text,
    ...(sender && !isStranger && aboutPerson(context.settings, sender)),
    ...idsOfChat(chat),
  }
  if (!isStranger || (await spendIfLeft(context, 'pushesFromStrangers', readers.join())))
    await sendPush(context, { to, from, isVital, isAwaited, unless: pushSwitch, data })
  // An app that is open somewhere may not be looked at, and somebody be on the way to a meeting.
  const onlyWhenAway = !(isVital || isAwaited)
  const letter = { to, from, isVital, isAwaited, unless: mailSwitch, text, onlyWhenAway }
  await mailAboutChat(context, chat, { ...letter, subject: `New message from ${name}` })
  if (isVital) await textAboutChat(context, chat, letter)
}

interface ChatMail extends Receivers {
  to: readonly string[]
  unless: NotificationSwitch
  subject: string
  /** The chat's link is added. */
  text: string
  /** In the place of both for whoever has not answered the sender: nothing in it is in the sender's words. */
  toStranger?: { subject: string; text: string }
  /** Leaves out those whose app is open. */
  onlyWhenAway?: boolean
}

type ChatSms = Omit<ChatMail, 'subject'>

const HAS_VERIFIED_ADDRESS = sql`tolvane_user.fields->>'email_verified' = 'true'`

/** A person's confirmed address for each way, on the tables `priv_user` and `tolvane_user`. Null if there is none. */
const ADDRESSES = {
  // Until a new address is verified the former one keeps its rights.
  mail: sql`coalesce(
    case when ${HAS_VERIFIED_ADDRESS} then nullif(email, '') end,
    (select address from former_address where person_id = priv_user._id))`,
  sms: sql`case when tolvane_user.fields->>'mobile_verified' = 'true' then nullif(username, '') end`,
}

/** What concerns an agreed deal is also told to an address that is not verified yet: somebody may come in vain. */
const UNVERIFIED_ADDRESS = sql`case when not ${HAS_VERIFIED_ADDRESS} then nullif(email, '') end`

/**
 * A chat sends a person one mail and one SMS an hour at most, and only to an address that they have confirmed. Chats of
 * one kind with strangers share that hour, until the person answers. For a mail, whoever has confirmed something is no
 * stranger, except to those who were added to a chat between others. Vital news and the end of a deal neither wait for
 * that hour nor begin one. What comes while the app is open has an hour of its own, or the mail about what somebody is
 * just reading would be the last.
 */
async function claimAddresses(context: Context, chat: Chat, way: keyof typeof ADDRESSES, mail: ChatSms) {
  const { from, onlyWhenAway = false, isEnding = false, isVital = false, isAwaited = false } = mail
  const hasAnswered = mayQuoteTo(chat, from)
  // Somebody else may read the former mailbox.
  const mayQuote = way === 'mail' ? sql`${hasAnswered} and ${HAS_VERIFIED_ADDRESS}` : hasAnswered
  const isAtOnce = isEnding || isVital
  const isKnown = way === 'mail' && isConfirmed(await context.records.get('tolvane_user', from ?? ''))
  const isOpen = hasConnection(sql`priv_user._id`)
  const isOwnChat = sql`(${chat.recordType === 'group_topic'} or priv_user._id = any(${sidesOf(chat)}))`
  return context.query<{
    personId: string
    address: string
    isVerified: boolean
    mayQuote: boolean
    isTrusted: boolean
  }>(
    sql`
    with reachable as (
      select priv_user._id, address, ${isOpen} as is_open, place = 1 as is_verified,
        ${isAtOnce} or ${mayQuote} as may_quote,
        ${isKnown} and ${isOwnChat} or ${hasAnswered} as is_trusted
      from priv_user join tolvane_user on tolvane_user._id = priv_user._id,
        unnest(array[${ADDRESSES[way]}, ${way === 'mail' && (isAtOnce || isAwaited) ? UNVERIFIED_ADDRESS : sql`null`}])
          with ordinality as own(address, place)
      where ${mayBeTold(mail)} and address is not null and not (${onlyWhenAway} and ${isOpen})),
    claimed as (
      insert into chat_mail (chat_id, person_id)
      select distinct case when may_quote or is_trusted then ${chat._id} else ${chat.recordType} end || ${` ${way}`}::text
        || case when is_open then ' open' else '' end, _id
      from reachable where not ${isAtOnce}
      on conflict (chat_id, person_id) do update set created_at = now()
        where chat_mail.created_at < now() - ${MAIL_PAUSE}::text::interval
      returning person_id)
    select _id as "personId", address, is_verified as "isVerified", may_quote as "mayQuote", is_trusted as "isTrusted"
    from reachable where ${isAtOnce} or _id in (select person_id from claimed)`.prepared(),
  )
}

/** A stranger to whom the address belongs would take news of money for their own. */
const toUnverified = ({ text }: { text: string }) => ({
  subject: 'News for an account that is not confirmed',
  text: `Somebody has given this address in the Tolvane app, and has not confirmed it yet. If that was not you, ignore this: it is about no deal of yours.\n\n${text}`,
})

const linkTo = ({ settings }: Context, chat: Chat) => `${settings.publicUrl}open/${chat.id}`

/**
 * Sends an SMS to those whose app is not open. Vital news and the end of a deal also go to the others, since nobody may
 * be looking at the app.
 */
export async function textAboutChat(
  context: Context & Partial<Pick<Call, 'caller'>>,
  chat: Chat,
  sms: ChatSms,
) {
  if (!canSendSms(context)) return
  const due = await claimAddresses(context, chat, 'sms', {
    ...sms,
    onlyWhenAway: !(sms.isVital || sms.isEnding),
  })
  for (const { address, mayQuote, isTrusted } of due) {
    // Offers must not use up what is there for the end of a deal, and neither what is there for vital news.
    const share = sms.isVital ? 'vitalNewsToNumber' : 'newsToNumber'
    const subject = sms.isEnding && !sms.isVital ? `${address} ends` : address
    if (!(await spendIfLeft(context, share, subject))) continue
    const { text } = mayQuote ? sms : (sms.toStranger ?? STRANGERS_NEWS)
    const letter = { to: address, text: `${text} ${linkTo(context, chat)}` }
    const news = isTrusted || sms.isEnding ? 'news' : 'newsFromStranger'
    // Somebody can pay, and ask to cancel, as often as they like.
    const vitalNews = context.caller ? 'stepWithMoney' : 'vitalNews'
    await trySms(context, letter, sms.isVital ? vitalNews : news)
  }
}

type Claimed = Awaited<ReturnType<typeof claimAddresses>>[number]

async function mayMail(context: Context, { isVerified, address, personId }: Claimed, mail: ChatMail) {
  const { isEnding = false, isVital = false } = mail
  if (isVerified)
    // Nobody can cause many letters about paid deals without paying PayPal for each.
    return isVital || !isEnding || spendIfLeft(context, 'endingsToAddress', address.toLowerCase())
  // Any other may be a stranger's, and somebody can give any number of them one after the other.
  if (!(await spendIfLeft(context, 'mails', `${personId} news`))) return false
  // Messages must not use up what is there for the end of a deal.
  const subject = mailboxOf(address) + (isEnding || isVital ? '' : ' messages')
  return spendIfLeft(context, 'linksToReceiver', subject)
}

export async function mailAboutChat(context: Context, chat: Chat, mail: ChatMail) {
  if (!canSendMail(context)) return
  const due: Claimed[] = []
  for (const claimed of await claimAddresses(context, chat, 'mail', mail))
    if (await mayMail(context, claimed, mail)) due.push(claimed)
  if (due.length === 0) return
  const send = async (within: Context) => {
    for (const { address, mayQuote, isVerified } of due) {
      const news = mayQuote ? mail : (mail.toStranger ?? STRANGERS_NEWS)
      const { subject, text } = isVerified ? news : toUnverified(news)
      await sendMail(within, { to: address, subject, text: `${text}\n\n${linkTo(within, chat)}` })
    }
  }
  // A large group must not keep its writer waiting.
  if (chat.recordType === 'group_topic') context.afterCommit((services) => services.transaction(send))
  else await send(context)
}
