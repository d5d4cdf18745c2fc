import type { TypedId } from '../../../contract/values'
import { currentAsker } from '../../data/cache/asker'
import * as server from '../../data/functions/chatFunctions'
import { type AsyncThunk, asyncAction } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import {
  appendTopicTolvaneUsers,
  removeTopicTolvaneUsers,
  updateChatFeedBranchPath,
  updateEntities,
} from '../../store/entities/entityActions'
import { getTopicMemberTypedIds } from '../../store/entities/entitySelectors'

export {
  directChatCheckPermission as checkDirectChatPermission,
  leaveChat,
  sendMessageToSupport,
} from '../../data/functions/chatFunctions'

type OfTopic = { topicTypedId: TypedId<'topic'> }

export const joinChat =
  (
    invitation: OfTopic & { token: string; invitedByTypedId: TypedId<'tolvane_user'> },
  ): ReturnType<typeof server.joinChat> =>
  async (dispatch) => {
    const joined = await dispatch(server.joinChat(invitation))
    dispatch(updateEntities([joined.chatFeed]))
    return joined
  }

/** Returns how many people were added. */
export const addMembers =
  (request: OfTopic & { tolvaneUserTypedIds: readonly TypedId<'tolvane_user'>[] }): AsyncThunk<number> =>
  async (dispatch, getState) => {
    const { topicTolvaneUsers, tolvaneUsers } = await dispatch(server.addChatMembers(request))
    // The messages that tell of them may have been faster than the reply.
    const known = getTopicMemberTypedIds(getState(), request.topicTypedId)
    const added = topicTolvaneUsers.filter(({ tolvane_user }) => !known.includes(tolvane_user.id))
    dispatch(updateEntities(tolvaneUsers))
    dispatch(appendTopicTolvaneUsers(request.topicTypedId, added))
    return topicTolvaneUsers.length
  }

export const removeMember =
  (request: OfTopic & { memberTypedId: TypedId<'tolvane_user'> }): AsyncThunk =>
  async (dispatch) => {
    await dispatch(server.removeMember(request))
    dispatch(removeTopicTolvaneUsers(request.topicTypedId, request.memberTypedId))
  }

/** Replaces my invitation link to the chat. */
export const reloadLink =
  ({ topicTypedId }: OfTopic): AsyncThunk =>
  async (dispatch) => {
    const { branchPath } = await dispatch(server.reloadChatLink({ topicTypedId }))
    dispatch(updateChatFeedBranchPath(topicTypedId, branchPath))
  }

/** Returns the typed id of the support chat's inbox row, which the back end makes at the first call. */
export const fetchTolvaneSupportChatTypedId = (): AsyncThunk<TypedId<'chat_feed'>> => async (dispatch) => {
  const asker = currentAsker()
  const reply = dispatch(server.fetchTolvaneSupportChatTypedId()).then((found) => {
    if (asker.hasLeft()) throw new Error('The session has changed')
    return found
  })
  await dispatch(asyncAction(ActionTypes.FETCH_TOLVANE_SUPPORT_CHAT_FEED_TYPED_ID, reply))
  return (await reply).chat_typed_id
}

export const sendProductToTolvaneUsers = (share: {
  productTypelessId: string
  recipientTypelessIds: readonly string[]
}) =>
  server.directChatSendProuctMessage({
    product_id: share.productTypelessId,
    recipient_ids: share.recipientTypelessIds,
  })
