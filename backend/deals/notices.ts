import type { Topic } from '../../contract/deals/chatRecords'
import type { MessageType } from '../../contract/deals/messageTypes'
import { CANCEL_REQUEST_STATES, waitsForPayPal } from '../../contract/deals/topicStates'
import { CATEGORY_IDS } from '../../contract/listings/listingRecords'
import type { NotificationSwitch } from '../../contract/people/peopleRecords'
import type { RecordOf } from '../../contract/records'
import { sameIds } from '../../contract/values'
import type { NotificationType } from '../../contract/wire/channels'
import { isConfirmed, spendIfLeft } from '../api/allowances'
import { idsOfChat, mailAboutChat, textAboutChat } from '../chats/notices'
import { sql } from '../database/sql'
import { formatPrice } from '../listings/prices'
import { aboutPerson, type Receivers, sendPush } from '../notices/push'
import { nameOf, titleOf } from '../notices/quoting'
import { isAnyGone, SHIPPED, UNPAID } from './clock'
import { type Deal, otherSide, type Side } from './Deal'

/** For each kind of news the switches of the ways in which it is sent. */
const WAYS = {
  offer: {
    push: 'remind_push_offers_received',
    mail: 'remind_email_offers_received',
    sms: 'remind_sms_offers_received',
  },
  offer_answer: { push: 'remind_push_make_offer' },
  item_sold: {
    push: 'remind_push_items_sold',
    mail: 'remind_email_items_sold',
    sms: 'remind_sms_items_sold',
  },
  exchanged: { push: 'remind_push_exchanged', mail: 'remind_email_exchanged' },
} satisfies Partial<Record<NotificationType, Ways>>

type Ways = { push: NotificationSwitch; mail?: NotificationSwitch; sms?: NotificationSwitch }

/** What the person did, between their name and the listing's. `$` stands for the price. */
const NEWS = {
  'system:offer': ['offer', 'offered $ for'],
  'system:paypal_offer': ['offer', 'offered $ by PayPal, meeting in person, for'],
  'system:paypal_offer_shipping': ['offer', 'offered $ by PayPal, with shipping, for'],
  'system:request_paypal': ['offer', 'asked to be paid $ by PayPal for'],
  'system:request_pick_up': ['offer', 'would like to pick up'],

  'system:accept': ['offer_answer', 'agreed on $ in cash for'],
  'system:deal': ['offer_answer', 'agreed on $ in cash for'],
  'system:accept_pay_with_paypal': ['offer_answer', 'agreed on $ by PayPal, yet to be paid, for'],
  'system:accept_pay_with_paypal_shipping_no_address': [
    'offer_answer',
    'agreed on $ by PayPal, yet to be paid, for',
  ],
  'system:paypal_capture_failed': ['offer', 'agreed, but PayPal could not take the payment for'],
  'system:reject': ['offer_answer', 'declined $ for'],
  'system:cancel_offer': ['offer_answer', 'withdrew the offer of $ for'],
  'system:disagree_paypal': ['offer_answer', 'would rather pay cash for'],
  'system:accept_pick_up': ['offer_answer', 'agreed that you pick up'],
  'system:reject_pick_up': ['offer_answer', 'declined your request for'],
  'system:cancel_pick_up': ['offer_answer', 'no longer wants to pick up'],

  'system:confirm_exchange': ['exchanged', 'confirmed the exchange in cash of'],
  'system:exchanged': ['exchanged', 'confirmed the exchange in cash of'],
  // PayPal may refuse to pay the money out.
  'system:buyer_exchanged_in_person': [
    'exchanged',
    'confirmed the exchange: please check your PayPal account for the money for',
  ],
  'system:seller_exchanged_in_person': ['exchanged', 'confirmed the exchange of'],
  'system:cancel_exchange': ['exchanged', 'took back the exchange of'],
  'system:buyer_received': ['exchanged', 'received'],
  'system:rated': ['exchanged', 'rated you for'],
} satisfies Partial<Record<MessageType, News>>

type News = [keyof typeof WAYS, string]

/** The seller reads this at the door too, where it must not sound as if the money had come. */
const HELD = 'Your deal for $ is agreed: PayPal holds the money until the buyer confirms the exchange'

const PAID = 'Your deal for $ is agreed and paid: the parcel can be sent'

/**
 * That a deal is paid or sent, and how it ends or may end. `#` stands for the time that is left. Who never hears of it
 * may lose the money or travel in vain, so it passes a block, and quotes nothing that the other side could have chosen.
 */
const VITAL_NEWS = {
  'system:seller_pay_with_paypal': HELD,
  'system:seller_pay_with_paypal_shipping': PAID,
  'system:pay_with_paypal': HELD,
  'system:pay_with_paypal_shipping': PAID,
  // From now on the money does not go back by itself.
  'system:seller_shipped':
    'The seller has sent the parcel of your deal for $. If it does not come, please open a case at PayPal',
  'system:request_cancel_deal': 'You are asked to cancel your deal for $',
  'system:accept_cancel_deal': 'Your deal for $ has been cancelled',
  'system:reject_cancel_deal': 'Your deal for $ goes on: your request to cancel it was not accepted',
  'system:cancel_deal': 'Your deal for $ has been cancelled',
  'system:relist': 'Your deal for $ has been cancelled',
  'system:pre_auto_settlement_accepted':
    'Please ask the buyer to confirm the exchange in the chat #. Otherwise your deal for $ ends, and the money goes back to them',
  'system:auto_settlement': 'Your deal for $ has ended by itself',
} satisfies Partial<Record<MessageType, string>>

/** Names the press on which the money depends, where it is easily missed. */
async function vitalWords(deal: Deal, type: keyof typeof VITAL_NEWS, reader: Side): Promise<string> {
  const { chat } = deal
  if (type === 'system:pre_auto_settlement_accepted') {
    if (chat.state === `${reader === 'owner' ? 'seller' : 'buyer'}_requested_cancel_deal`)
      return 'You have asked to cancel your deal for $. Unless the other side presses “Reject” #, the money goes back to the buyer'
    if (CANCEL_REQUEST_STATES.includes(chat.state))
      return 'Your deal for $ is to be cancelled. Unless you press “Reject” in the chat #, the money goes back to the buyer'
    if (chat.transaction_method === 'shipping' && reader === 'buyer')
      return 'Unless the seller presses “Shipped” #, your deal for $ ends and the money goes back to you. If they press it and no parcel comes, please open a case at PayPal'
    if (chat.transaction_method === 'shipping')
      return 'Please press “Shipped” in the chat # if the buyer has the item or it is on its way. Otherwise your deal for $ ends, and the money goes back to the buyer'
    if (reader === 'buyer')
      return 'If you have the item and did not pay for it in cash, please confirm the exchange in the chat #. Otherwise your deal for $ ends, and the money comes back to you'
  }
  if (type === 'system:reject_cancel_deal' && reader === 'buyer') {
    if (await isAnyGone(deal, ['owner']))
      return 'The seller is no longer on Tolvane, and cannot answer your request to cancel your deal for $. To get the money back, please open a case at PayPal'
    if (SHIPPED.includes(chat.state))
      return `${VITAL_NEWS[type]}. If the item never came or is not as described, please open a case at PayPal to get the money back`
  }
  // PayPal may still refuse to give the money back.
  const news = chat.sold
    ? VITAL_NEWS[type].replace(
        'has been cancelled',
        'is being cancelled. If the money is not back within a week, the buyer can open a case at PayPal',
      )
    : VITAL_NEWS[type]
  // Whoever also sells something must not take their own payment for that of somebody else.
  return reader === 'buyer'
    ? news.replace(/^Your deal for \$ is agreed( and paid)?/, 'You have paid $')
    : news
}

const dayOf = (time: Date) =>
  time.toLocaleDateString('en-GB', { weekday: 'long', day: 'numeric', month: 'long', timeZone: 'UTC' })

/** A letter may come late, and some deals have less than a week left. */
async function timeLeft({ context, chat, now }: Deal) {
  const [clock] = await context.query<{ due_at: Date }>(
    sql`select due_at from deal_clock where topic_id = ${chat._id}`,
  )
  return !clock || dayOf(clock.due_at) === dayOf(now) ? 'today' : `before ${dayOf(clock.due_at)}`
}

/** The messages of which the other side is told. */
export type NewsType = keyof typeof NEWS | keyof typeof VITAL_NEWS

const isVitalType = (type: string): type is keyof typeof VITAL_NEWS => type in VITAL_NEWS

/** Whether the person has done something in the chat. Some messages are posted in their name by others. */
export const hasTakenPart = async ({ context, chat }: Deal, personId: string) =>
  (
    await context.query(sql`
      select from message where topic = ${chat._id} and fields->'sender'->>'$id' = ${`tolvane_user/${personId}`}
        and fields->>'type' <> 'system:snoozed_reminder' limit 1`)
  ).length > 0

/** Tells the other side of a step, once however many messages it has posted. `before` is the chat without that step. */
export async function notifyOfStep(deal: Deal, side: Side, messages: RecordOf<'message'>[], before: Topic) {
  const { context, chat, listing } = deal
  const [from, to] = [deal.idOf(side), deal.idOf(otherSide(side))]
  // The step may have revealed a rating that the other side had given earlier. They need not be told of that.
  const own = messages.filter(
    ({ type, sender }) => type !== 'system:rated' || sender?.id === chat[`product_${side}`].id,
  )
  const message = own.findLast(({ type }) => type in NEWS || type in VITAL_NEWS)
  if (!message) return
  const { type } = message
  const isJob = sameIds(listing.category.id, CATEGORY_IDS.jobs)
  const isSale = chat.sold && !before.sold && side === 'buyer'
  if (isVitalType(type)) {
    const hasMoney = !!(before.paypal_order_status ?? chat.paypal_order_status)
    if (!hasMoney && !(await hasTakenPart(deal, to))) return
    const amount = before.counterValue
    // Somebody may have another deal with the same person, about something of the same name.
    const way = hasMoney ? ' by PayPal' : UNPAID.includes(before.state) ? '' : ' in cash'
    const price = amount ? formatPrice(amount, listing.currency) + way : isJob ? 'a job' : 'a gift'
    const words = await vitalWords(deal, type, otherSide(side))
    const left = words.includes('#') ? await timeLeft(deal) : ''
    return send(
      deal,
      { to, from, isEnding: true, isVital: hasMoney },
      isSale ? 'item_sold' : 'offer',
      words.replace('#', left).replace('$', () => price),
    )
  }
  const news: News = NEWS[type as keyof typeof NEWS]
  const kind = isSale ? 'item_sold' : news[0]
  const person = await context.records.require('tolvane_user', from)
  // Whoever sells as well would take a seller's "confirmed" for that of a buyer, and a title for money.
  const isHandedOver = side === 'owner' && news[1].startsWith('confirmed')
  // "Offered" would sound to a buyer like money to come.
  const did = (isHandedOver ? `says that you ${isJob ? 'have done' : 'now have'}` : news[1])
    .replace('offered', side === 'buyer' ? 'offered' : 'asks')
    .replace('on $ in cash for', Number(message.content) ? 'on $ in cash for' : 'on')
    .replace(' in cash', chat.counterValue ? ' in cash' : '')
    .replace('$', () => formatPrice(Number(message.content), listing.currency))
  // Nothing in it is in the sender's words.
  const plainItem = side === 'buyer' ? `“${listing.name}”` : `the ${isJob ? 'job' : 'item'} in your chat`
  const item = side === 'buyer' || isHandedOver ? plainItem : `“${titleOf(listing)}”`
  const text = `${nameOf(person)} ${did} ${item}`
  const plainText = `${side === 'buyer' ? 'Somebody' : 'The seller'} ${did} ${plainItem}`
  // Whoever is blocked can come back as any number of visitors.
  const isStranger = !isConfirmed(person) && !(await hasTakenPart(deal, to))
  if (isStranger && !(await spendIfLeft(context, 'pushesFromStrangers', to))) return
  const about = isStranger ? undefined : aboutPerson(context.settings, person)
  // Somebody may have been blocked while PayPal examined the payment.
  const isVital = !before.sold && waitsForPayPal(before)
  await send(deal, { to, from, isVital }, kind, isStranger ? plainText : text, plainText, about)
}

async function send(
  { context, chat }: Deal,
  receiver: Pick<Receivers, 'from' | 'isEnding' | 'isVital'> & { to: string },
  kind: keyof typeof WAYS,
  text: string,
  plainText = text,
  about?: ReturnType<typeof aboutPerson>,
) {
  // No switch turns off vital news, so any will do where mails of this kind have none.
  const { push, mail = receiver.isVital ? push : undefined, sms }: Ways = WAYS[kind]
  const data = { tolvane_notification_type: kind, tolvane_message_ios: text, ...about, ...idsOfChat(chat) }
  await sendPush(context, { ...receiver, unless: push, data })
  const toStranger = { subject: plainText, text: plainText }
  const letter = { ...receiver, to: [receiver.to], subject: text, text, toStranger }
  if (mail) await mailAboutChat(context, chat, { ...letter, unless: mail })
  if (sms) await textAboutChat(context, chat, { ...letter, unless: sms })
}
