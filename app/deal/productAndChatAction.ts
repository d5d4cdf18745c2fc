import * as chatLife from './chats/chatLife'
import * as itemChat from './chats/itemChat'
import * as teams from './chats/teams'
import * as chatFeedAction from './inbox/chatFeedAction'
import { fetchChatFeeds, fetchSingleChatFeed } from './inbox/chatFeedSync'
import { likeProduct, unlikeProduct } from './likes'
import { popActiveChat, pushActiveChat } from './messages/activeChat'
import { fetchMessages, listFailed, prefetchMessages } from './messages/paging'
import { onReceiveMessage } from './messages/receipt'
import * as sending from './messages/sending'
import { flagProduct, saveRemoveProductReason } from './reports'
import * as dealOperations from './steps/dealOperations'

/** Everything that a screen does to a listing and its chats. Other actions import the single creators. */
export const productAndChatAction = {
  ...dealOperations,
  ...chatFeedAction,
  ...chatLife,
  ...itemChat,
  ...sending,
  ...teams,
  fetchChatFeeds,
  fetchSingleChatFeed,
  fetchMessages,
  listFailed,
  prefetchMessages,
  onReceiveMessage,
  pushActiveChat,
  popActiveChat,
  flagProduct,
  saveRemoveProductReason,
  likeProduct,
  unlikeProduct,
}
