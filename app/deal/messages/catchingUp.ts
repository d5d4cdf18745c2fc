import { reference, type TypedId } from '../../../contract/values'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import { toColumnValue } from '../../data/cache/RecordFormatter'
import { getIsMessageListed } from '../../data/records/messageSync'
import type { AsyncThunk, Thunk } from '../../store/action'
import { getEntity } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { getChat } from './chain'
import { fetchNewest } from './paging'

// The live channels replay nothing, so open chats ask for what they have missed. Others do so when they are opened.

export const catchUpOnOpenChats = (): Thunk => (dispatch, getState) => {
  for (const chatTypedId of new Set(getState().messageSync.activeChatTypedIds))
    inBackground(() => dispatch(fetchNewest(chatTypedId)))
}

/** Loads the newest messages of an open chat if its inbox row names a last message that the chat lacks. */
export const catchUpWithRow =
  (chatFeedTypedId: TypedId<'chat_feed'>): AsyncThunk =>
  async (dispatch, getState) => {
    const state = getState()
    const row = getEntity(state, 'chat_feed', chatFeedTypedId)
    const chat = getChat(state, (row?.topic ?? row?.group_topic ?? row?.direct_topic)?.id)
    if (!chat?.last_message_id || !state.messageSync.activeChatTypedIds.includes(chat.id)) return
    if (!getIsMessageListed(state, chat.id, chat.last_message_id.id)) await dispatch(fetchNewest(chat.id))
  }

/** Loads the newest messages of an open chat after those of another chat have moved into it. */
export const catchUpOnJoinedChat =
  (chatTypedId: TypedId<'topic'>): AsyncThunk =>
  async (dispatch, getState) => {
    if (getState().messageSync.activeChatTypedIds.includes(chatTypedId))
      await dispatch(fetchNewest(chatTypedId))
  }

/** After a login the account is the sender of what was written anonymously. The device's copies do not say so. */
export function forgetMessagesOf(formerId: string) {
  const sender = toColumnValue(reference('tolvane_user', formerId))
  inBackground(() =>
    LocalDatabase.deleteWithFilter({
      recordType: 'message',
      filter: ['==', 'sender', sender],
      limit: Infinity,
    }),
  )
}
