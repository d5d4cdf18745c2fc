import { NO_ID } from '../../../contract/values'
import { joinChat } from '../../deal/chats/chatLife'
import { type JoinChatInvitation, storage } from '../../store/storage/storage'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { type Opening, openItemChat } from './destinations'

export const joinAndOpenChat =
  ({ topicTypedId, token, invitedByTypedId = NO_ID }: JoinChatInvitation): Opening =>
  async (dispatch) => {
    const { chatFeed } = await dispatch(joinChat({ topicTypedId, token, invitedByTypedId }))
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_JOINED_ITEM_CHAT_BY_LINK))
    return dispatch(openItemChat(topicTypedId, 'branch_link', chatFeed.product?.id))
  }

/** Follows the invitation that has waited for a login. If that fails, it waits for the next login. */
export const resumeJoinChatLink = (): Opening => async (dispatch) => {
  const invitation = await storage.getJoinChatAfterSignup()
  if (!invitation) return false
  const isOpen = await dispatch(joinAndOpenChat(invitation))
  await storage.removeJoinChatAfterSignup()
  return isOpen
}
