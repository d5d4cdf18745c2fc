import { push } from '../../navigation/navigationAction'
import type { AsyncThunk } from '../../store/action'
import { getEntity } from '../../store/entities/entitySelectors'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { getTolvaneSupportTypedId } from '../inbox/chatFeed'
import { fetchSingleChatFeed } from '../inbox/chatFeedSync'
import { fetchTolvaneSupportChatTypedId } from './chatLife'

/** Opens the chat with support. */
export const gotoSupportChatPage = (): AsyncThunk => async (dispatch, getState) => {
  const chatFeedTypedId =
    getTolvaneSupportTypedId(getState()) ?? (await dispatch(fetchTolvaneSupportChatTypedId()))
  const findChat = () => getEntity(getState(), 'chat_feed', chatFeedTypedId)?.direct_topic
  if (!findChat()) await dispatch(fetchSingleChatFeed({ chatFeedTypedId }))
  const chat = findChat()
  if (chat) dispatch(push(PAGE_NAMES.DIRECT_CHAT_PAGE, { directTopicTypedId: chat.id }))
}
