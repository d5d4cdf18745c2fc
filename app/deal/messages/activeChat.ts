import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import type { MaybeTypedId } from '../../../contract/values'
import { TolvaneApplication } from '../../../device/phone/application'
import { action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'

// The chats on screen. The device holds back the notifications of the one in front.

export const pushActiveChat =
  (chatTypedId: MaybeTypedId<ChatRecordType>): Thunk =>
  (dispatch) => {
    if (chatTypedId) TolvaneApplication.setActiveChatTypedId(chatTypedId)
    dispatch(action(ActionTypes.MESSAGE_SYNC_PUSH_ACTIVE_CHAT, { chatTypedId }))
  }

export const popActiveChat = (): Thunk => (dispatch, getState) => {
  dispatch(action(ActionTypes.MESSAGE_SYNC_POP_ACTIVE_CHAT))
  const inFront = getState().messageSync.activeChatTypedIds.at(-1)
  if (inFront) TolvaneApplication.setActiveChatTypedId(inFront)
  else TolvaneApplication.clearActiveChatTypedId()
}
