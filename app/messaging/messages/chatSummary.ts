import type { MessageData } from '../../../contract/deals/chatRecords'

export type SummaryData = MessageData & { sender_id?: string; has_image?: boolean }

type Variant = '' | '_seller' | '_buyer'

/** What a chat's `metadata` tells of its last message. */
export type ChatSummary = Partial<
  Record<`${'content' | 'type'}${Variant}` | 'unsupported', string> & Record<`data${Variant}`, SummaryData>
>

/** Null when there is none that can be read. */
export function summaryOf(chat: { metadata?: string } | null | undefined): ChatSummary | null {
  try {
    const summary: unknown = JSON.parse(chat?.metadata ?? 'null')
    return typeof summary === 'object' ? summary : null
  } catch {
    return null
  }
}
