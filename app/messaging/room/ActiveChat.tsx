import { useEffect } from 'react'
import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import type { TypedId } from '../../../contract/values'
import { popActiveChat, pushActiveChat } from '../../deal/messages/activeChat'
import { store } from '../../store/currentStore'

/** While this is mounted, the chat counts as being read and its notifications are held back. */
export function ActiveChat({ chatTypedId }: { chatTypedId: TypedId<ChatRecordType> }) {
  // All clean-ups of a commit run before its effects: the chat that is left is popped before the next is pushed.
  useEffect(() => {
    // A second page of the chat in front adds nothing, and so must take nothing away.
    if (store.getState().messageSync.activeChatTypedIds.at(-1) === chatTypedId) return
    store.dispatch(pushActiveChat(chatTypedId))
    return () => store.dispatch(popActiveChat())
  }, [chatTypedId])
  return null
}
