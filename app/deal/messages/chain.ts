import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import type { RecordOf } from '../../../contract/records'
import type { TypedId } from '../../../contract/values'
import { MESSAGE_PARTS } from '../../data/cache/chatFetchers'
import { getMessageItems } from '../../data/records/messageSync'
import type { RootState } from '../../store/currentStore'
import { getEntity, getEntityByTypedId } from '../../store/entities/entitySelectors'

// Every message of the back end names the one before it, which tells whether any is missing.

export type Message = RecordOf<'message'>

export const getChat = (state: RootState, typedId: TypedId<ChatRecordType> | undefined) =>
  getEntity(state, 'topic', typedId) ??
  getEntity(state, 'group_topic', typedId) ??
  getEntity(state, 'direct_topic', typedId)

export const chatTypedIdOfMessage = ({ group_topic, topic, direct_topic }: Message) =>
  (group_topic ?? topic ?? direct_topic)?.id

/** A message that is still on its way names no chat. */
export const hasArrived = (message: Message | null | undefined): message is Message =>
  !!message && !message.hasError && !!chatTypedIdOfMessage(message)

/** The listed messages that the back end is known to have, newest first. */
export const getArrivedMessages = (state: RootState, chatTypedId: TypedId<ChatRecordType>) =>
  getMessageItems(state, chatTypedId)
    .map(({ id }) => getEntity(state, 'message', id))
    .filter(hasArrived)

/**
 * The messages of a list, newest first, behind which something is missing: they do not name the next one as the message
 * before them. Failed messages are passed over.
 */
export function breaksIn(messages: readonly Message[]): Message[] {
  const chain = messages.filter((message) => !message.hasError)
  return chain.slice(0, -1).filter((message, index) => message.prev_message_id?.id !== chain[index + 1]?.id)
}

/** Whether a list, newest first, is unbroken. */
export const checkMessageChain = (messages: readonly Message[]) => breaksIn(messages).length === 0

/** Whether the sender, the listing or the rating of a message is missing in the entity tables. */
export const lacksParts = (state: RootState, message: Message) =>
  MESSAGE_PARTS.some((part) => message[part] && !getEntityByTypedId(state, message[part].id))
