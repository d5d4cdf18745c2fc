import { ignore } from '../../../device/core/settling'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getEntity } from '../../store/entities/entitySelectors'
import { storage } from '../../store/storage/storage'
import { getChatFeedItemArray } from './chatFeed'

/** Counts the chats with unread messages. `provisional` is false once the back end's list is known. */
export const updateUnreadCount =
  (provisional?: boolean): AsyncThunk =>
  async (dispatch, getState) => {
    const lastActive = await storage.getStorageLastActiveDate().catch(ignore)
    const state = getState()
    const unread = getChatFeedItemArray(state, 'all', 'active', 'local').filter(
      ({ id }) => (getEntity(state, 'chat_feed', id)?.cached_message_count ?? 0) > 0,
    )
    const fresh = unread.filter(({ sortKeys }) => !lastActive || sortKeys[0] > lastActive.getTime())
    dispatch(
      action(ActionTypes.CHATFEED_SET_UNREAD_COUNT, {
        provisional,
        unreadCount: unread.length,
        unreadCountSinceLastActive: fresh.length,
      }),
    )
  }
