import type { TimelineStep, Topic } from '../../contract/deals/chatRecords'
import type { RecordOf } from '../../contract/records'
import { NO_ID } from '../../contract/values'

/** Every reply with the chat carries its timeline, so a long haggle must not grow it without end. */
const LONGEST_TIMELINE = 100

function timelineStep(message: RecordOf<'message'>): TimelineStep {
  const { createdAt, type, content = '', counter_offer_count, sender, message_data } = message
  return {
    _created_at: createdAt.toISOString(),
    type: type === 'system:rated' ? `${type}:${content === 'thumb' ? 'happy' : 'unhappy'}` : type,
    content,
    counter_offer_count,
    sender_typed_id: sender?.id ?? NO_ID,
    message_data,
  }
}

export const lastStepOf = ({ timeline }: Topic) => timeline?.[0]?._created_at ?? ''

/** The timeline with the steps that these messages record, the latest first. */
export const timelineAfter = ({ timeline = [] }: Topic, messages: readonly RecordOf<'message'>[]) =>
  [...messages.map(timelineStep).reverse(), ...timeline].slice(0, LONGEST_TIMELINE)
