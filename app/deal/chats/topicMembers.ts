import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import { isTypedId, type TypedId, typeless } from '../../../contract/values'
import { fetchTopicMembers } from '../../data/functions/chatFunctions'
import type { AsyncThunk } from '../../store/action'
import {
  removeTopicTolvaneUsers,
  updateEntities,
  updateProductGroupTolvaneUsers,
  updateTopicTolvaneUsers,
} from '../../store/entities/entityActions'
import { getTopicMemberTypedIds } from '../../store/entities/entitySelectors'

/** Loads who takes part in an item chat besides its two sides. Other chats have no such members. */
export const refreshTopicMembers =
  (chatTypedId: TypedId<ChatRecordType>): AsyncThunk =>
  async (dispatch, getState) => {
    if (!isTypedId('topic', chatTypedId)) return
    const known = getTopicMemberTypedIds(getState(), chatTypedId)
    const { topicTolvaneUsers, tolvaneUsers, groups, groupTolvaneUsers } = await dispatch(
      fetchTopicMembers({ topicTypelessId: typeless(chatTypedId) }),
    )
    // Whoever came or left meanwhile may be missing in the reply, or still there.
    if (known !== getTopicMemberTypedIds(getState(), chatTypedId))
      return dispatch(refreshTopicMembers(chatTypedId))
    dispatch(updateEntities([...groupTolvaneUsers, ...groups, ...tolvaneUsers]))
    dispatch(updateProductGroupTolvaneUsers({ groupTolvaneUsers, topicTypedId: chatTypedId }))
    if (topicTolvaneUsers.length > 0) return void dispatch(updateTopicTolvaneUsers(topicTolvaneUsers))
    // An empty list names no chat, so the last one who left would stay.
    for (const member of getTopicMemberTypedIds(getState(), chatTypedId))
      dispatch(removeTopicTolvaneUsers(chatTypedId, member))
  }
