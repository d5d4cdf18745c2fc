import type { AnyRecord, RecordOf, RecordType } from '../../../contract/records'
import type { MaybeId, MaybeTypedId, TypedId } from '../../../contract/values'
import { action } from '../action'
import { ActionTypes } from '../actionTypes'

export type TableSpace = 'table' | 'optimistic'

export interface WriteOptions {
  tableSpace?: TableSpace
  /** A record replaces the stored one even if it is older. */
  unconditional?: boolean
}

export type RecordList = readonly (AnyRecord | null | undefined)[]
type Records<Type extends RecordType> = readonly RecordOf<Type>[]

type Write = { entities: RecordList; options?: WriteOptions }
type Like = { productTypedId: TypedId<'product'>; privUserTypelessId: MaybeId }
type Team = { groupTypedId: TypedId<'group'>; productTypedId: TypedId<'product'> }

/** The listing is named itself, or through one of its chats. */
export interface TeamMembers {
  groupTolvaneUsers: Records<'group_tolvane_user'>
  productTypedId?: MaybeTypedId<'product'>
  topicTypedId?: MaybeTypedId<'topic'>
}

/** Everything about one item chat. */
export interface ItemChatAll {
  meTolvaneUserTypelessId: MaybeId
  isProductLikedByMe: boolean
  isProductPromoted: boolean
  chatFeedBranchPath?: string | null
  product: RecordOf<'product'>
  topic: RecordOf<'topic'> | null
  productPromotion: RecordOf<'product_promotion'> | null
  groups: Records<'group'>
  groupTolvaneUsers: Records<'group_tolvane_user'>
  productImages: Records<'productImage'>
  productKeywords: Records<'product_keyword'>
  productLikes: Records<'product_like'>
  productTeams: Records<'product_team'>
  tolvaneUsers: Records<'tolvane_user'>
  /** The blocks between the two sides. */
  blockedUsers: Records<'blocked_user'>
  /** The lists of blocks when the chat was asked for. */
  knownBlocks: { blockedUsers: readonly string[]; blockedBy: readonly string[] }
}

declare module '../action' {
  interface Actions {
    [ActionTypes.UPDATE_ENTITIES]: { payload: Write }
    [ActionTypes.ENTITIES_REMOVE_ENTITIES]: { payload: Write }
    [ActionTypes.ENTITIES_UPDATE_PRODUCT_IMAGES]: { payload: { entities: Records<'productImage'> } }
    [ActionTypes.ENTITIES_UPDATE_PRODUCTS_LIKED_BY_USER]: {
      payload: { tolvaneUserTypelessId: MaybeId; likeMap: Readonly<Record<string, unknown>> }
    }
    [ActionTypes.ENTITIES_ADD_ME_TO_PRODUCT_LIKED_USERS]: { payload: Like }
    [ActionTypes.ENTITIES_REMOVE_ME_FROM_PRODUCT_LIKED_USERS]: { payload: Like }
    [ActionTypes.ENTITIES_APPEND_PRODUCT_GROUP_TOLVANE_USERS]: { payload: TeamMembers }
    [ActionTypes.ENTITIES_UPDATE_PRODUCT_GROUP_TOLVANE_USERS]: { payload: TeamMembers }
    [ActionTypes.ENTITIES_REMOVE_PRODUCT_GROUP_TOLVANE_USERS]: { payload: Team }
    [ActionTypes.ENTITIES_REMOVE_PRODUCT_TEAM]: { payload: Team }
    [ActionTypes.ENTITIES_UPDATE_TEAM_MEMBER_COUNT]: {
      payload: { productTeamMemberCountMap: Readonly<Record<string, number>> }
    }
    [ActionTypes.ENTITIES_UPDATE_TOPIC_TOLVANE_USERS]: {
      payload: { topicTolvaneUsers: Records<'topic_tolvane_user'> }
    }
    [ActionTypes.ENTITIES_APPEND_TOPIC_TOLVANE_USERS]: {
      payload: { topicTypedId: TypedId<'topic'>; topicTolvaneUsers: Records<'topic_tolvane_user'> }
    }
    [ActionTypes.ENTITIES_REMOVE_TOPIC_TOLVANE_USERS]: {
      payload: { topicTypedId: TypedId<'topic'>; memberTypedId: TypedId<'tolvane_user'> }
    }
    [ActionTypes.ENTITIES_UPDATE_CHATFEED_BRANCH_PATH]: {
      payload: { topicTypedId: TypedId<'topic'>; branchPath: string | null | undefined }
    }
    [ActionTypes.DID_FETCH_ITEM_CHAT_ALL]: { payload: ItemChatAll }
    [ActionTypes.FETCH_PRODUCT_INTEREST_TOLVANE_USERS]: {
      result: { topics: Records<'topic'>; tolvaneUsers: Records<'tolvane_user'> }
      meta: { productTypedId: TypedId<'product'> }
    }
  }
}

/** Writes the records, and those that they include, into the entity tables. */
export const updateEntities = (entities: RecordList, options?: WriteOptions) =>
  action(ActionTypes.UPDATE_ENTITIES, { entities, options })

export const updateOptimisticEntities = (entities: RecordList, options?: WriteOptions) =>
  updateEntities(entities, { ...options, tableSpace: 'optimistic' })

export const removeOptimisticEntities = (entities: RecordList, options?: WriteOptions) =>
  action(ActionTypes.ENTITIES_REMOVE_ENTITIES, {
    entities,
    options: { ...options, tableSpace: 'optimistic' },
  })

export const updateProductImages = (entities: Records<'productImage'>) =>
  action(ActionTypes.ENTITIES_UPDATE_PRODUCT_IMAGES, { entities })

export const updateProductsLikedByUser = (
  tolvaneUserTypelessId: MaybeId,
  likeMap: Readonly<Record<string, unknown>>,
) => action(ActionTypes.ENTITIES_UPDATE_PRODUCTS_LIKED_BY_USER, { tolvaneUserTypelessId, likeMap })

export const addMeToProductLikedUsers = (productTypedId: TypedId<'product'>, privUserTypelessId: MaybeId) =>
  action(ActionTypes.ENTITIES_ADD_ME_TO_PRODUCT_LIKED_USERS, { productTypedId, privUserTypelessId })

export const removeMeFromProductLikedUsers = (
  productTypedId: TypedId<'product'>,
  privUserTypelessId: MaybeId,
) => action(ActionTypes.ENTITIES_REMOVE_ME_FROM_PRODUCT_LIKED_USERS, { productTypedId, privUserTypelessId })

export const appendProductGroupTolvaneUsers = (members: TeamMembers) =>
  action(ActionTypes.ENTITIES_APPEND_PRODUCT_GROUP_TOLVANE_USERS, members)

export const updateProductGroupTolvaneUsers = (members: TeamMembers) =>
  action(ActionTypes.ENTITIES_UPDATE_PRODUCT_GROUP_TOLVANE_USERS, members)

export const removeProductGroupTolvaneUsers = (team: Team) =>
  action(ActionTypes.ENTITIES_REMOVE_PRODUCT_GROUP_TOLVANE_USERS, team)

export const updateTopicTolvaneUsers = (topicTolvaneUsers: Records<'topic_tolvane_user'>) =>
  action(ActionTypes.ENTITIES_UPDATE_TOPIC_TOLVANE_USERS, { topicTolvaneUsers })

export const appendTopicTolvaneUsers = (
  topicTypedId: TypedId<'topic'>,
  topicTolvaneUsers: Records<'topic_tolvane_user'>,
) => action(ActionTypes.ENTITIES_APPEND_TOPIC_TOLVANE_USERS, { topicTypedId, topicTolvaneUsers })

export const removeTopicTolvaneUsers = (
  topicTypedId: TypedId<'topic'>,
  memberTypedId: TypedId<'tolvane_user'>,
) => action(ActionTypes.ENTITIES_REMOVE_TOPIC_TOLVANE_USERS, { topicTypedId, memberTypedId })

export const updateChatFeedBranchPath = (
  topicTypedId: TypedId<'topic'>,
  branchPath: string | null | undefined,
) => action(ActionTypes.ENTITIES_UPDATE_CHATFEED_BRANCH_PATH, { topicTypedId, branchPath })

export const updateTeamMemberCount = (productTeamMemberCountMap: Readonly<Record<string, number>>) =>
  action(ActionTypes.ENTITIES_UPDATE_TEAM_MEMBER_COUNT, { productTeamMemberCountMap })

export const entityActions = {
  updateEntities,
  updateOptimisticEntities,
  removeOptimisticEntities,
  updateProductImages,
  updateProductsLikedByUser,
  addMeToProductLikedUsers,
  removeMeFromProductLikedUsers,
  appendProductGroupTolvaneUsers,
  updateProductGroupTolvaneUsers,
  removeProductGroupTolvaneUsers,
  updateTopicTolvaneUsers,
  appendTopicTolvaneUsers,
  removeTopicTolvaneUsers,
  updateChatFeedBranchPath,
  updateTeamMemberCount,
}
