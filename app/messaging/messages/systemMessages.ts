import type { ImageSourcePropType } from 'react-native'
import type { MessageType } from '../../../contract/deals/messageTypes'
import type { RecordOf } from '../../../contract/records'
import { isWebAddress } from '../../../device/core/address'
import type { MessageRecord } from '../../data/records/MessageRecord'
import { isCategoryJob } from '../../data/records/productStatus'
import type { ChatRole } from '../../deal/listing/productAndChat'
import { asLaterOffer } from '../../deal/steps/laterOffers'
import { PAYPAL_SETTINGS_IN_APP_LINK } from '../../i18n/linkTargets'
import { formatPriceWithLocalizationAware } from '../../i18n/numbers'
import { composeKey, type MessageArgs, type MessageKey, translate } from '../../i18n/translate'
import deal from '../../img/generated/ic_step_deal.png'
import declined from '../../img/generated/ic_step_declined.png'
import exchanged from '../../img/generated/ic_step_exchanged.png'
import gone from '../../img/generated/ic_step_gone.png'
import offer from '../../img/generated/ic_step_offer.png'
import payment from '../../img/generated/ic_step_payment.png'
import pickUp from '../../img/generated/ic_step_pick_up.png'
import relisted from '../../img/generated/ic_step_relisted.png'
import reminder from '../../img/generated/ic_step_reminder.png'
import shipping from '../../img/generated/ic_step_shipping.png'
import thanks from '../../img/generated/ic_step_thanks.png'
import thought from '../../img/generated/ic_step_thought.png'
import thumb from '../../img/generated/ic_step_thumb.png'
import waiting from '../../img/generated/ic_step_waiting.png'
import warning from '../../img/generated/ic_step_warning.png'
import { firstNameOf, fullNameOf } from '../../people/names'
import type { Parties } from './parties'

type ShownType =
  Exclude<Extract<MessageType, `system:${string}`>, 'system:rated'> | `system:rated:${'happy' | 'unhappy'}`

type Look = { form: 'card'; picture: ImageSourcePropType } | { form: 'note' | 'membership' | 'benefits' }

const card = (picture: ImageSourcePropType): Look => ({ form: 'card', picture })
const note: Look = { form: 'note' }
const membership: Look = { form: 'membership' }

const LOOKS: Record<ShownType, Look> = {
  'system:offer': card(offer),
  'system:update_offer': card(offer),
  'system:cancel_offer': card(declined),
  'system:reject': card(declined),
  'system:accept': card(deal),
  'system:deal': card(deal),

  'system:paypal_offer': card(offer),
  'system:paypal_offer_shipping': card(offer),
  'system:update_paypal_offer': card(offer),
  'system:paypal_reject': card(declined),
  'system:request_paypal': card(payment),
  'system:disagree_paypal': card(declined),
  'system:paypal_benefits': { form: 'benefits' },
  'system:accept_pay_with_paypal': card(payment),
  'system:accept_pay_with_paypal_shipping': card(payment),
  'system:accept_pay_with_paypal_shipping_no_address': card(payment),
  'system:pay_with_paypal': card(deal),
  'system:pay_with_paypal_shipping': card(deal),
  'system:seller_pay_with_paypal': card(deal),
  'system:seller_pay_with_paypal_shipping': card(deal),
  'system:paypal_capture_failed': card(warning),
  'system:paypal_transferred': card(payment),

  'system:seller_shipped': card(shipping),
  'system:buyer_received': card(shipping),
  'system:buyer_exchanged_in_person': card(exchanged),
  'system:seller_exchanged_in_person': card(exchanged),
  'system:confirm_exchange': card(exchanged),
  'system:exchanged': card(exchanged),
  'system:cancel_exchange': card(declined),

  'system:request_pick_up': card(pickUp),
  'system:accept_pick_up': card(deal),
  'system:reject_pick_up': card(declined),
  'system:cancel_pick_up': card(declined),

  'system:request_cancel_deal': card(warning),
  'system:accept_cancel_deal': card(declined),
  'system:reject_cancel_deal': card(warning),
  'system:cancel_deal': card(declined),
  'system:pre_auto_settlement_accepted': card(waiting),
  'system:pre_auto_settlement_pre_accept': card(waiting),
  'system:auto_settlement': card(declined),
  'system:auto_settlement_shipment': card(declined),

  'system:edit_title': note,
  'system:edit_description': note,
  'system:edit_price': note,
  'system:edit_increase_price': note,
  'system:edit_category': note,
  'system:edit_location': note,
  'system:edit_multiple': note,
  'system:add_photo': note,
  'system:item_sold': card(gone),
  'system:item_removed': card(gone),
  'system:relist': card(relisted),

  'system:rated:happy': card(thumb),
  'system:rated:unhappy': card(thought),
  'system:snoozed_reminder': card(reminder),
  'system:thanks_using_tolvane': card(thanks),

  'system:join_chat': membership,
  'system:leave_chat': membership,
  'system:remove_user': membership,
  'system:join_group': membership,
}

const isShownType = (type: string): type is ShownType => Object.hasOwn(LOOKS, type)

export const isKnownSystemType = (type: string) => type === 'system:rated' || isShownType(type)

export interface SystemMessageFacts extends Parties {
  message: MessageRecord
  sender: RecordOf<'tolvane_user'> | null
  senderRole: ChatRole
  rating: RecordOf<'rating'> | null
  payPalOffered?: boolean
}

/** A system message as one person reads it. */
export type Reading = Look & {
  type: ShownType
  label: string
  /** The body is given by its key, since only then can its links be told from what people wrote. */
  mfKeyBody?: MessageKey
  mfArgs: MessageArgs
  quotation?: string
}

/** The seller reads of a failed payment that it is still to come, unless PayPal wants something of the seller. */
export const typeShownTo = (viewer: ChatRole, type: string, issue: string | null | undefined) =>
  type === 'system:paypal_capture_failed' && viewer === 'seller' && issue !== 'PAYEE_ACCOUNT_NOT_VERIFIED'
    ? 'system:accept_pay_with_paypal'
    : type

function shownTypeOf({ message, rating, viewer }: SystemMessageFacts): string {
  if (message.type !== 'system:rated')
    return asLaterOffer(
      typeShownTo(viewer, message.type, message.captureErrorIssue),
      message.counter_offer_count,
    )
  return (rating?.ratingType ?? message.content) === 'comment' ? 'system:rated:unhappy' : 'system:rated:happy'
}

export const priceText = (content: string | undefined, product: Parties['product']) =>
  Number.isFinite(Number(content))
    ? formatPriceWithLocalizationAware({ price: content, currencyCode: product?.currency })
    : ''

function argumentsOf({
  message,
  product,
  owner,
  buyer,
  sender,
  payPalOffered,
}: SystemMessageFacts): MessageArgs {
  const { content = '' } = message
  return {
    ACTUAL_BUYER_NAME: content,
    ADDRESS: message.shippingAdress,
    BUYER_CONFIRM_EXCHANGED: String(Boolean(message.buyerConfirmExchanged)),
    BUYER_FIRST_NAME: firstNameOf(buyer),
    BUYER_FULL_NAME: fullNameOf(buyer),
    CAPTURE_ERROR_DESCRIPTION: message.captureErrorDescription,
    CAPTURE_ERROR_ISSUE: message.captureErrorIssue,
    FORMATTED_PRICE: priceText(content, product),
    IS_SHIPPING: String(Boolean(message.isShipping)),
    ITEM_CHAT_PRODUCT_NAME: product?.name,
    MEMBER_FULL_NAME: content,
    NUMBER_OF_ITEM_PHOTOS: content,
    OTHER_USER_FULLNAME: content,
    OWNER_CONFIRM_EXCHANGED: String(Boolean(message.ownerConfirmExchanged)),
    PAYPAL_OFFERED: String(Boolean(payPalOffered)),
    PAYPAL_SETTINGS_IN_APP_LINK,
    PRICE: isCategoryJob(product?.category.id) ? 'job' : Number(content),
    SELLER_CONNECTED: String(Boolean(message.sellerConnected)),
    SELLER_FIRST_NAME: firstNameOf(owner),
    SELLER_FULL_NAME: fullNameOf(owner),
    SENDER_FIRST_NAME: firstNameOf(sender),
    SENDER_FULL_NAME: fullNameOf(sender),
    SERVER_FORMATTED_PRICE_RANGE: content,
  }
}

function quotedIn({ message, rating }: SystemMessageFacts): string | undefined {
  if (message.type === 'system:rated') return rating?.content
  const isNewText = message.type === 'system:edit_title' || message.type === 'system:edit_description'
  return isNewText ? message.content : undefined
}

/** Null for a message that has nothing to say to this viewer. */
export function readSystemMessage(facts: SystemMessageFacts): Reading | null {
  const { viewer, senderRole } = facts
  const type = shownTypeOf(facts)
  if (!isShownType(type)) return null
  if (type === 'system:snoozed_reminder' && (viewer === senderRole || viewer === 'member')) return null

  const look = LOOKS[isShownType(facts.message.type) ? facts.message.type : type]
  const mfArgs = argumentsOf(facts)
  const keyOf = (ending: string) => composeKey(`page.chat.system_message.${ending}`)
  const cell = `${viewer}_sees_${senderRole}`
  // A type has either a label for each cell or one for all.
  const label = translate(keyOf(`${type}.label.${cell}`), mfArgs) || translate(keyOf(`${type}.label`), mfArgs)
  const bodyKey = keyOf(look.form === 'membership' ? type : `${type}.${cell}`)
  const mfKeyBody = translate(bodyKey, mfArgs) ? bodyKey : undefined
  const quoted = quotedIn(facts)
  if (!label && !mfKeyBody && !quoted) return null
  return { ...look, type, label, mfKeyBody, mfArgs, quotation: quoted ? `"${quoted}"` : undefined }
}

const MOST_THUMBNAILS = 4

/** The addresses in a message's `image_data`, which may be any text. */
export function thumbnailsOf(imageData: string | undefined): string[] {
  try {
    const pictures: { thumbnail?: unknown }[] = JSON.parse(imageData ?? '[]')
    return pictures
      .map((picture) => picture?.thumbnail)
      .filter((address): address is string => typeof address === 'string' && isWebAddress(address))
      .slice(0, MOST_THUMBNAILS)
  } catch {
    return []
  }
}
