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
import { sameValue } from '../../store/entities/sameValue'

/** Loads who takes part in an item chat besides its two sides. Other chats have no such members. */
export const refreshTopicMembers =
  (chatTypedId: TypedId<ChatRecordType>): AsyncThunk =>
  async (dispatch, getState) => {
    if (!isTypedId('topic', chatTypedId)) return
    const members = () => getTopicMemberTypedIds(getState(), chatTypedId)
    const known = members()
    const { topicTolvaneUsers, tolvaneUsers, groups, groupTolvaneUsers } = await dispatch(
      fetchTopicMembers({ topicTypelessId: typeless(chatTypedId) }),
    )
    // Whoever came or left meanwhile may be missing in the reply, or still there.
    const answered = topicTolvaneUsers.map((member) => member.tolvane_user.id)
    if (known !== members() && !sameValue(answered, members()))
      return dispatch(refreshTopicMembers(chatTypedId))
    dispatch(updateEntities([...groupTolvaneUsers, ...groups, ...tolvaneUsers]))
    dispatch(updateProductGroupTolvaneUsers({ groupTolvaneUsers, topicTypedId: chatTypedId }))
    if (topicTolvaneUsers.length > 0) return void dispatch(updateTopicTolvaneUsers(topicTolvaneUsers))
    // An empty list names no chat, so the last one who left would stay.
    for (const member of members()) dispatch(removeTopicTolvaneUsers(chatTypedId, member))
  }
