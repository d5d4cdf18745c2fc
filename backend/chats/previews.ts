import type { MessageData } from '../../contract/deals/chatRecords'
import type { RecordOf } from '../../contract/records'
import { typeless } from '../../contract/values'
import { type Chat, type Role, roleIn } from './members'

type Message = RecordOf<'message'>

interface Preview {
  content: string
  type: string
  data: MessageData & { sender_id: string; has_image: boolean }
}

export const senderOf = ({ sender, a_user_sender }: Message) => typeless((sender ?? a_user_sender)?.id ?? '')

const sidesOnly = (role: Role) => role !== 'member'

/** The types for which not everybody's inbox has a text. */
const READERS: Record<string, (role: Role, isSender: boolean) => boolean> = {
  'system:paypal_benefits': () => false,
  'system:accept_pay_with_paypal': sidesOnly,
  'system:buyer_exchanged_in_person': sidesOnly,
  'system:seller_exchanged_in_person': sidesOnly,
  'system:pre_auto_settlement_accepted': sidesOnly,
  'system:pre_auto_settlement_pre_accept': sidesOnly,
  'system:snoozed_reminder': (role, isSender) => sidesOnly(role) && !isSender,
  'system:thanks_using_tolvane': (role, isSender) => sidesOnly(role) && isSender,
  'system:paypal_capture_failed': sidesOnly,
}

/** A message without a preview neither counts as unread nor replaces what the row says. */
export const hasPreview = (chat: Chat, message: Message, role: Role) =>
  READERS[message.type]?.(role, roleIn(chat, senderOf(message)) === role) ?? true

const SUFFIXES = { member: '', seller: '_seller', buyer: '_buyer' } satisfies Record<Role, string>

/** The chat's `metadata` after one more message. `content` stands in the place of the message's own. */
export function metadataAfter(
  chat: Chat,
  metadata: string | undefined,
  message: Message,
  content = message.content ?? '',
): string {
  const before = JSON.parse(metadata ?? '{}')
  const latest: Preview = {
    content,
    type: message.type,
    data: { ...message.message_data, sender_id: senderOf(message), has_image: !!message.image },
  }

  function previewFor(role: Role): Preview {
    const suffix = [SUFFIXES[role], ''].find((it) => `type${it}` in before)
    if (suffix === undefined || hasPreview(chat, message, role)) return latest
    return {
      content: before[`content${suffix}`],
      type: before[`type${suffix}`],
      data: before[`data${suffix}`],
    }
  }

  const common = previewFor('member')
  const variants = (['seller', 'buyer'] as const).flatMap((role) => {
    const own = previewFor(role)
    if (JSON.stringify(own) === JSON.stringify(common)) return []
    return Object.entries(own).map(([key, value]) => [key + SUFFIXES[role], value])
  })
  return JSON.stringify({ ...common, ...Object.fromEntries(variants) })
}
