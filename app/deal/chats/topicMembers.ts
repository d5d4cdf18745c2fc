import { typeless } from '../../../contract/values'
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
  (topicTypedId: string): AsyncThunk =>
  async (dispatch, getState) => {
    if (!topicTypedId.startsWith('topic/')) return
    const { topicTolvaneUsers, tolvaneUsers, groups, groupTolvaneUsers } = await dispatch(
      fetchTopicMembers({ topicTypelessId: typeless(topicTypedId) }),
    )
    dispatch(updateEntities([...groupTolvaneUsers, ...groups, ...tolvaneUsers]))
    dispatch(updateProductGroupTolvaneUsers({ groupTolvaneUsers, topicTypedId }))
    if (topicTolvaneUsers.length > 0) return void dispatch(updateTopicTolvaneUsers(topicTolvaneUsers))
    // An empty list names no chat, so the last one who left would stay.
    for (const member of getTopicMemberTypedIds(getState(), topicTypedId))
      dispatch(removeTopicTolvaneUsers(topicTypedId, member))
  }
