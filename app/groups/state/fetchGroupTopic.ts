import type { RecordOf } from '../../../contract/records'
import { NO_ID, type TypedId } from '../../../contract/values'
import { ChatFeedFetcher } from '../../data/cache/chatFetchers'
import type { AsyncThunk } from '../../store/action'
import { getMyTypedId } from '../../store/currentUser'
import { getGroupTopicByGroupTypedId } from '../../store/entities/entitySelectors'

/** A group's one chat. Fails for somebody who is not in it. */
export const fetchGroupTopic =
  (groupTypedId: TypedId<'group'>): AsyncThunk<RecordOf<'group_topic'>> =>
  async (_, getState) => {
    const known = () => getGroupTopicByGroupTypedId(getState(), groupTypedId)
    if (!known())
      await new ChatFeedFetcher().fetchGroupChatFeed(getMyTypedId(getState()) ?? NO_ID, groupTypedId)
    const chat = known()
    if (!chat) throw new Error('Chat not found')
    return chat
  }
