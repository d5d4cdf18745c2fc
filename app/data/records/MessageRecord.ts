import type { AnyRecord, RecordOf } from '../../../contract/records'
import { typeless } from '../../../contract/values'

/** A message as its cells read it: the record, with the deal details of `message_data` as members of its own. */
export type MessageRecord = ReturnType<typeof viewOf>

function viewOf(message: RecordOf<'message'>) {
  const data = message.message_data ?? { type: '', content: '' }
  return {
    ...message,
    topic_id: typeless(message.topic?.id) ?? undefined,
    sender_id: typeless(message.sender?.id) ?? undefined,
    rating_id: typeless(message.rating?.id) ?? undefined,
    message_data: data,
    type: data.type || message.type,
    content: data.content || message.content,
    buyerConfirmExchanged: data.buyer_confirm_exchanged,
    ownerConfirmExchanged: data.owner_confirm_exchanged,
    shippingAdress: data.shipping_address,
    sellerConnected: data.seller_connected,
    isShipping: data.is_shipping,
    captureErrorDescription: data.capture_error?.description ?? null,
    captureErrorIssue: data.capture_error?.issue ?? null,
  }
}

/** Takes a view as well as a record. Views are made for drawing and never stored. */
export function toMessageRecord(record: AnyRecord | null | undefined): MessageRecord {
  if (record?.recordType !== 'message') throw new Error('expected message record')
  return viewOf(record)
}
