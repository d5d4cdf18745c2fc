import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import { isSystemMessage } from '../../../contract/deals/messageTypes'
import type { MaybeTypedId } from '../../../contract/values'
import { getMessageItems } from '../../data/records/messageSync'
import type { RootState } from '../../store/currentStore'
import { getEntity } from '../../store/entities/entitySelectors'

const FLAGGED = /[^\s@]@[^\s@.]+\.\w|paypal|bank (transfer|details)|account number|sort code|money transfer/i

/** Whether a text may be an attempt to move the payment out of the app. */
export const holdsFlaggedWord = (text = '') => FLAGGED.test(text)

export function hasWrittenFlaggedWord(
  state: RootState,
  chatTypedId: MaybeTypedId<ChatRecordType>,
  writer: MaybeTypedId<'tolvane_user'>,
  since: number,
) {
  // Newest first.
  for (const { id, sortKey } of getMessageItems(state, chatTypedId)) {
    if (sortKey <= since) break
    const message = getEntity(state, 'message', id)
    if (!message || message.sender?.id !== writer || isSystemMessage(message.type)) continue
    if (holdsFlaggedWord(message.content)) return true
  }
  return false
}
