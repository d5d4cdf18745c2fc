import { useEffect } from 'react'
import { productAndChatAction } from '../../deal/productAndChatAction'
import { store } from '../../store/currentStore'

/** While this is mounted, the chat counts as being read and its notifications are held back. */
export function ActiveChat({ chatTypedId }: { chatTypedId: string }) {
  // All clean-ups of a commit run before its effects: the chat that is left is popped before the next is pushed.
  useEffect(() => {
    void store.dispatch(productAndChatAction.pushActiveChat(chatTypedId))
    return () => void store.dispatch(productAndChatAction.popActiveChat())
  }, [chatTypedId])
  return null
}
