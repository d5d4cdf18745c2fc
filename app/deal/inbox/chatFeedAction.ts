import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import { type MaybeTypedId, type TypedId, typeless } from '../../../contract/values'
import type { ChatFeedFilter } from '../../../contract/wire/channels'
import { currentAsker } from '../../data/cache/asker'
import * as server from '../../data/functions/chatFunctions'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { selectUserType } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import { getChatFeedTypedIdByChatTypedId, getEntity } from '../../store/entities/entitySelectors'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { type ChatFeedStatus, getFilterTypeKey, getIsProvisional } from './chatFeed'
import { fetchChatFeeds, statusOf } from './chatFeedSync'
import { droppedFrom } from './storedRows'
import { updateUnreadCount } from './unreadCount'

const setArchived =
  (archive: boolean) =>
  ({ chatFeedTypedId }: { chatFeedTypedId: TypedId<'chat_feed'> }): AsyncThunk =>
  async (dispatch, getState) => {
    const row = getEntity(getState(), 'chat_feed', chatFeedTypedId)
    if (!row) return
    const copy = { ...row, is_archived: archive }
    dispatch(action(ActionTypes.CHATFEED_ARCHIVE_CHAT_FEED, { chatFeedTypedId, archive }))
    dispatch(updateEntities([copy]))
    if (archive && row.feed_type === 'search_alert' && row.search_alert) {
      const search_alert_id = typeless(row.search_alert.id)
      dispatch(tagEvent(TRACKING_EVENTS.EVENT_SEARCH_ALERT_RESULT_ARCHIVED, { search_alert_id }))
    }
    currentAsker().keep([copy])
    await Promise.all([
      dispatch(updateUnreadCount()),
      dispatch((archive ? server.archiveChatFeed : server.unarchiveChatFeed)(row._id)),
    ])
  }

export const archiveChatFeed = setArchived(true)
export const unarchiveChatFeed = setArchived(false)

export const removeChatFeed =
  ({
    chatFeedTypedId,
    filterType,
  }: {
    chatFeedTypedId: MaybeTypedId<'chat_feed'>
    filterType: ChatFeedFilter
  }): AsyncThunk =>
  async (dispatch, getState) => {
    const row = getEntity(getState(), 'chat_feed', chatFeedTypedId)
    if (!row) return
    const copy = droppedFrom(row, filterType)
    dispatch(updateEntities([copy]))
    dispatch(
      action(ActionTypes.CHATFEED_REMOVE_CHAT_FEED, {
        chatFeedFilterType: filterType,
        chatFeedStatus: statusOf(row.is_archived),
        chatFeedTypedId: row.id,
      }),
    )
    currentAsker().keep([copy])
    await dispatch(updateUnreadCount())
  }

/** Marks a chat as read. The device's copy of its row follows when the back end tells of the change. */
export const clearUnreadCount =
  ({ chatTypedId }: { chatTypedId: MaybeTypedId<ChatRecordType> }): AsyncThunk =>
  async (dispatch, getState) => {
    if (!chatTypedId || chatTypedId.startsWith('temp_topic/')) return
    const row = getEntity(getState(), 'chat_feed', getChatFeedTypedIdByChatTypedId(getState(), chatTypedId))
    if (row) dispatch(updateEntities([{ ...row, cached_message_count: 0, last_read_at: new Date() }]))
    await Promise.all([
      dispatch(updateUnreadCount()),
      dispatch(server.clearChatFeedByChatTypedId(chatTypedId)),
    ])
  }

export const selectChatFeedFilterIndex =
  ({
    chatFeedStatus,
    ...choice
  }: {
    chatFeedStatus: ChatFeedStatus
    filterTypeIndex: number
    isManual?: boolean
  }): AsyncThunk =>
  async (dispatch, getState) => {
    dispatch(action(ActionTypes.CHATFEED_SELECT_FILTER_INDEX, choice))
    const state = getState()
    const filterType = getFilterTypeKey(state)
    dispatch(
      tagEvent(TRACKING_EVENTS.EVENT_LANDED_ON_CHAT_TAB, {
        tab: filterType,
        message_user_type: selectUserType(state),
      }),
    )
    if (getIsProvisional(state, filterType, chatFeedStatus))
      await dispatch(
        fetchChatFeeds({ filterType, fromRemote: true, isArchived: chatFeedStatus === 'archived' }),
      )
  }

export const resetChatFeedsForNewLogin = () => action(ActionTypes.CHATFEED_RESET_ALL)
