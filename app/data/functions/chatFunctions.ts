import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import type { TypedId } from '../../../contract/values'
import type { ChatFeedFilter } from '../../../contract/wire/channels'
import { callFunction, camelKeys, passing, QUIETLY, quietly, renaming, shaped } from './functionWrappers'

export const fetchChatFeeds = shaped(
  (request: {
    isArchived?: boolean
    chatFeedTypedId?: TypedId<'chat_feed'>
    chatFeedFilterType?: ChatFeedFilter
    updatedAt?: Date | null
    limit?: number
  }) =>
    quietly('tolvane:fetch_chat_feeds')({
      chat_feed_filter_type: request.chatFeedFilterType,
      chat_feed_typed_id: request.chatFeedTypedId,
      is_archived: request.isArchived,
      limit: request.limit,
      updated_at_in_ms: request.updatedAt?.getTime() ?? null,
    }),
  camelKeys,
)

export const fetchItemChat = shaped(
  (request: {
    productTypelessId: string
    topicTypelessId?: string | null
    lat?: number
    lng?: number
    skipEnsureTopic?: boolean
  }) =>
    quietly('tolvane:fetch_item_chat')({
      product_id: request.productTypelessId,
      topic_id: request.topicTypelessId,
      lat: request.lat,
      lng: request.lng,
      skip_ensure_topic: request.skipEnsureTopic,
    }),
  ({ topic, product_promotion, is_liked_by_me, is_promoted, ...rest }) => ({
    ...camelKeys(rest),
    topic: topic ?? null,
    productPromotion: product_promotion ?? null,
    isProductLikedByMe: Boolean(is_liked_by_me),
    isProductPromoted: is_promoted,
  }),
)

export const fetchTopicMembers = shaped(
  ({ topicTypelessId }: { topicTypelessId: string }) =>
    quietly('tolvane:fetch_topic_members')({ topic_id: topicTypelessId }),
  camelKeys,
)

export const addChatMembers = shaped(renaming('tolvane:add_chat_members'), camelKeys)
export const removeMember = renaming('tolvane:chat_remove_member')
export const joinChat = shaped(renaming('tolvane:join_chat'), camelKeys)
export const leaveChat = renaming('tolvane:leave_chat')
export const reloadChatLink = shaped(renaming('tolvane:reload_item_chat_link', QUIETLY), camelKeys)

export const fetchChatMessages = quietly('tolvane:chatFetchMessages')

export const rebuildMessagesLinkedList = (chatTypedId: TypedId<ChatRecordType>) =>
  quietly('tolvane:rebuildMessagesLinkedList')({ chat_typed_id: chatTypedId })

export const itemChatSendMessage = passing('tolvane:itemchat_send_message_v2')
export const groupChatSendMessage = passing('tolvane:groupchat_send_message_v2')
export const directChatSendMessage = passing('tolvane:directchat_send_message_v1')
export const directChatSendProuctMessage = passing('tolvane:directchat_send_product_messages_v1')

export const sendMessageToSupport = (content: string) =>
  callFunction('tolvane:directchat_send_message_to_support_v1', { content })

export const directChatCheckPermission = ({ recipientTypelessId }: { recipientTypelessId: string }) =>
  quietly('tolvane:directchat_check_permission')({ recipient_id: recipientTypelessId })

export const fetchTolvaneSupportChatTypedId = passing('tolvane:fetchTolvaneSupportChatTypedId')
export const clearChatFeedByChatTypedId = quietly('tolvane:clear_chat_feed_by_chat_typed_id')
export const archiveChatFeed = passing('tolvane:archiveChatFeed')
export const unarchiveChatFeed = passing('tolvane:unarchiveChatFeed')
export const sellerEnsureTopic = shaped(renaming('tolvane:seller_ensure_topic'), ({ topic }) => topic ?? null)
