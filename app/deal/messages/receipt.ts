import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import type { TypedId } from '../../../contract/values'
import { queryMyself } from '../../account/session/session'
import { currentAsker } from '../../data/cache/asker'
import { arrivedMessage } from '../../data/cache/chatFetchers'
import { getIsMessageListed } from '../../data/records/messageSync'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { updateEntities } from '../../store/entities/entityActions'
import { getEntityByTypedId } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { refreshTopicMembers } from '../chats/topicMembers'
import { chatTypedIdOfMessage, lacksParts, type Message } from './chain'
import { fetchMessages, fetchNewest } from './paging'

const ABOUT_MEMBERS = ['system:join_chat', 'system:leave_chat', 'system:remove_user']

/** Loads what the message needs to be shown, and the messages right before it, if the device lacks any of them. */
const refreshAfterMessage =
  (chatTypedId: TypedId<ChatRecordType>, message: Message): AsyncThunk =>
  async (dispatch, getState) => {
    const previous = message.prev_message_id
    if (ABOUT_MEMBERS.includes(message.type)) inBackground(() => dispatch(refreshTopicMembers(chatTypedId)))
    // A seller whom PayPal cannot pay is no longer linked: the chat then offers to link an account again.
    if (message.type === 'system:paypal_capture_failed') inBackground(() => dispatch(queryMyself()))
    if (lacksParts(getState(), message)) await dispatch(fetchNewest(chatTypedId))
    else if (previous && !getIsMessageListed(getState(), chatTypedId, previous.id))
      await dispatch(
        fetchMessages({ chatTypedId, isInitialFetch: true, overridenCreatedAt: message.createdAt }),
      )
  }

/** Takes in the back end's copy of a message. It replaces the device's own, whatever the two clocks say. */
export const onReceiveMessage =
  ({ messageRecord }: { messageRecord: Message }): Thunk =>
  (dispatch, getState) => {
    const chatTypedId = chatTypedIdOfMessage(messageRecord)
    if (!chatTypedId) return
    const message = { ...messageRecord, hasError: false }
    dispatch(updateEntities([message], { unconditional: true }))
    dispatch(action(ActionTypes.MESSAGE_SYNC_ADD_MESSAGES, { chatTypedId, messages: [message] }))
    currentAsker().keep([arrivedMessage(message, (id) => getEntityByTypedId(getState(), id))])
    inBackground(() => dispatch(refreshAfterMessage(chatTypedId, message)))
  }
