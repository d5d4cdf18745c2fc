import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import { isSystemMessage } from '../../../contract/deals/messageTypes'
import type { RecordOf } from '../../../contract/records'
import { type MaybeId, type MaybeTypedId, sameIds } from '../../../contract/values'
import type { ChatRole } from '../../deal/listing/productAndChat'
import { asLaterOffer } from '../../deal/steps/laterOffers'
import { composeKey, type MessageKey, translate } from '../../i18n/translate'
import { firstNameOf, fullNameOf } from '../../people/names'
import { type SummaryData, summaryOf } from '../messages/chatSummary'
import { roleOf } from '../messages/parties'
import { isKnownSystemType, priceText, typeShownTo } from '../messages/systemMessages'

type Person = RecordOf<'tolvane_user'> | null
type Chat = RecordOf<ChatRecordType>

export interface Reader {
  myTypedId: MaybeTypedId<'tolvane_user'>
  personOf(id: MaybeId): Person
  payPalOffered: boolean
}

interface LastMessage {
  type: string
  content: string
  data: SummaryData
  senderId: MaybeId
}

/** For one side of a deal the summary may hold an older message, when the last one says nothing to that side. */
function lastMessageOf(chat: Chat, viewer: ChatRole = 'member'): LastMessage {
  const summary = summaryOf(chat)
  const side = viewer === 'member' ? '' : (`_${viewer}` as const)
  const data = summary?.[`data${side}`] ?? summary?.data ?? {}
  const cachedSenderId = chat.recordType === 'topic' ? chat.cached_message_sender_id : chat.cached_sender?.id
  return {
    type: summary?.[`type${side}`] ?? summary?.type ?? chat.cached_message_type ?? '',
    content: summary?.[`content${side}`] ?? summary?.content ?? chat.cached_message ?? '',
    data,
    senderId: data.sender_id ?? cachedSenderId,
  }
}

const PICTURE = 'page.inbox.label.someone_sent_an_image'

/** The inbox's words for messages that are neither texts nor steps of a deal. */
const DEEDS = new Map<string, MessageKey>([
  ['group_image', PICTURE],
  ['product', 'page.inbox.label.someone_added_a_new_product'],
  ['product:by_team', 'page.inbox.label.someone_added_a_new_product_by_team'],
  ['direct:product', 'page.inbox.label.someone_shared_a_product'],
  ['system:join_group', 'page.chat.system_message.system:join_group'],
])

const TEXT_TYPES = ['normal', 'direct:normal', 'group_normal']

function plainPreview(
  chat: Chat,
  { type, content, data, senderId }: LastMessage,
  reader: Reader,
  author?: string,
): string {
  if (!type) return ''
  const NAME = fullNameOf(reader.personOf(senderId))
  const isText = TEXT_TYPES.includes(type)
  const deed = isText && data.has_image ? PICTURE : DEEDS.get(type)
  const SENDER_ROLE = sameIds(senderId, reader.myTypedId) ? 'myself' : ''
  if (deed) return translate(deed, { SENDER_ROLE, NAME, SENDER_FULL_NAME: NAME })
  if (isText) return author ? `${author}: ${content}` : content
  return summaryOf(chat)?.unsupported || translate('page.chat.label.unknown_message_type_warning')
}

/** The preview of a group's chat or a direct one. */
export function chatPreview(chat: Chat, reader: Reader) {
  const last = lastMessageOf(chat)
  const sender = reader.personOf(last.senderId)
  const isMine = sameIds(last.senderId, reader.myTypedId)
  const author = last.type === 'group_normal' ? fullNameOf(sender) : !isMine && firstNameOf(sender)
  return plainPreview(chat, last, reader, author || undefined)
}

export function itemChatPreview(
  topic: RecordOf<'topic'>,
  product: RecordOf<'product'>,
  reader: Reader,
): string {
  const [ownerId, buyerId] = [topic.product_owner.id, topic.product_buyer.id]
  const viewer = roleOf(reader.myTypedId, ownerId, buyerId)
  const last = lastMessageOf(topic, viewer)
  const { content, data, senderId } = last
  const senderRole = roleOf(senderId, ownerId, buyerId)
  const sender = reader.personOf(senderId)
  const isStep = isSystemMessage(last.type)
  // A guest who is in a hurry could take somebody else's deal for their own.
  if (viewer === 'member' && (isStep || !sender || sender.is_official))
    return translate('interface.chat.guest')
  if (!isStep) {
    // What people write could read like the app's own news of a payment, so it says whose words it is.
    if (!senderId || sameIds(senderId, reader.myTypedId)) return plainPreview(topic, last, reader)
    const NAME = fullNameOf(sender)
    const isOneOfMany = !sender?.is_official && (viewer === 'member' || senderRole === 'member')
    const otherSide = sender?.is_official ? NAME : firstNameOf(sender)
    const author = isOneOfMany ? translate(`interface.chat.${senderRole}`, { NAME }) : otherSide
    return plainPreview(topic, last, reader, author)
  }

  const type = asLaterOffer(
    typeShownTo(viewer, last.type, data.capture_error?.issue),
    senderRole === 'seller' ? topic.seller_counter_offer_count : topic.counter_offer_count,
  )
  if (!isKnownSystemType(type)) return plainPreview(topic, last, reader)
  return translate(composeKey(`page.inbox.message.${type}.${viewer}`), {
    SENDER_ROLE: sameIds(senderId, reader.myTypedId) ? 'myself' : senderRole,
    MY_ROLE: viewer,
    SENDER_FIRST_NAME: firstNameOf(sender),
    SENDER_FULL_NAME: fullNameOf(sender),
    SELLER_FIRST_NAME: firstNameOf(reader.personOf(ownerId)),
    BUYER_FIRST_NAME: firstNameOf(reader.personOf(buyerId)),
    FORMATTED_PRICE: priceText(content, product),
    ITEM_NAME: product.name,
    ...Object.fromEntries(NAMES_OF_THE_CONTENT.map((name) => [name, content])),
    BUYER_CONFIRM_EXCHANGED: String(Boolean(data.buyer_confirm_exchanged)),
    OWNER_CONFIRM_EXCHANGED: String(Boolean(data.owner_confirm_exchanged)),
    CAPTURE_ERROR_ISSUE: data.capture_error?.issue,
    PAYPAL_OFFERED: String(reader.payPalOffered),
    SELLER_CONNECTED: String(Boolean(data.seller_connected)),
    ADDRESS: data.shipping_address,
  })
}

/** Each type of message calls its content by another name. */
const NAMES_OF_THE_CONTENT = [
  'OLD_FORMATTED_PRICE',
  'NEW_ITEM_NAME',
  'NEW_ITEM_DESCRIPTION',
  'NUM_PHOTOS',
  'ADDED_USER_NAME',
  'MEMBER_FULL_NAME',
  'ACTUAL_BUYER_NAME',
  'RATING_TYPE',
]
