import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import { isTypedId, type TypedId, typeless } from '../../../contract/values'
import { askAfresh } from '../../data/cache/asker'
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
    const members = () => getTopicMemberTypedIds(getState(), chatTypedId)
    const { topicTolvaneUsers, tolvaneUsers, groups, groupTolvaneUsers } = await askAfresh(
      () => dispatch(fetchTopicMembers({ topicTypelessId: typeless(chatTypedId) })),
      members,
    )
    dispatch(updateEntities([...groupTolvaneUsers, ...groups, ...tolvaneUsers]))
    dispatch(updateProductGroupTolvaneUsers({ groupTolvaneUsers, topicTypedId: chatTypedId }))
    if (topicTolvaneUsers.length > 0) return void dispatch(updateTopicTolvaneUsers(topicTolvaneUsers))
    // An empty list does not name the chat whose members it replaces, so they are removed one by one.
    for (const member of members()) dispatch(removeTopicTolvaneUsers(chatTypedId, member))
  }
