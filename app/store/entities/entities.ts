import { type AnyRecord, isRecord, type RecordOf, type RecordType } from '../../../contract/records'
import { typeless } from '../../../contract/values'
import { fulfilled } from '../action'
import { ActionTypes } from '../actionTypes'
import { createSlice } from '../createSlice'
import type { ItemChatAll, RecordList, TableSpace, TeamMembers, WriteOptions } from './entityActions'
import * as steps from './entityIndex'
import { PersistentMap } from './PersistentMap'
import { sameValue } from './sameValue'
import { storedForm } from './storedForm'

/** The records of one type by typeless id. */
export type EntityTable<Type extends RecordType> = PersistentMap<RecordOf<Type>>

type Space = { readonly [Type in RecordType]?: EntityTable<Type> }

export interface EntitiesState {
  /** What the server said. Records are replaced, and never removed while a person stays. */
  table: Space
  /** Guesses, for as long as the operation that made them is under way. */
  optimistic: Space
  index: steps.EntityIndex
}

const tableOf = (space: Space, { recordType }: AnyRecord): PersistentMap<AnyRecord> =>
  space[recordType] ?? PersistentMap.empty

function changeTable(
  state: EntitiesState,
  space: TableSpace,
  record: AnyRecord,
  change: (table: PersistentMap<AnyRecord>) => PersistentMap<AnyRecord>,
): EntitiesState {
  const before = tableOf(state[space], record)
  const after = change(before)
  return after === before ? state : { ...state, [space]: { ...state[space], [record.recordType]: after } }
}

function changeIndex(state: EntitiesState, ...changes: steps.IndexStep[]): EntitiesState {
  const index = steps.inOrder(...changes)(state.index)
  return index === state.index ? state : { ...state, index }
}

function upsertEntity(table: PersistentMap<AnyRecord>, record: AnyRecord, unconditional: boolean) {
  const stored = table.get(record._id)
  if (stored && !unconditional && record.updatedAt < stored.updatedAt) return table
  const copy = storedForm(record, stored)
  // An unchanged record stays the identical object, by which screens tell that there is nothing to draw again.
  return sameValue(copy, stored) ? table : table.set(record._id, copy)
}

function upsertEntityTrees(state: EntitiesState, values: readonly unknown[], options: WriteOptions = {}) {
  const { tableSpace = 'table', unconditional = false } = options
  let changed = state
  for (const record of values.filter(isRecord)) {
    changed = changeTable(changed, tableSpace, record, (table) => upsertEntity(table, record, unconditional))
    changed = changeIndex(changed, steps.indexRecord(record, tableSpace === 'table'))
    changed = upsertEntityTrees(changed, Object.values(record.$transient ?? {}), options)
  }
  return changed
}

const removeEntities = (state: EntitiesState, records: RecordList, space: TableSpace = 'optimistic') =>
  records
    .filter(isRecord)
    .reduce(
      (changed, record) => changeTable(changed, space, record, (table) => table.delete(record._id)),
      state,
    )

const writeTeamMembers =
  (mode: 'append' | 'replace') =>
  (state: EntitiesState, { groupTolvaneUsers, productTypedId, topicTypedId }: TeamMembers) => {
    const product = productTypedId ?? state.table.topic?.get(typeless(topicTypedId) ?? '')?.product.id
    return changeIndex(state, steps.writeTeamMembers(mode, product, groupTolvaneUsers))
  }

function storeItemChat(state: EntitiesState, chat: ItemChatAll): EntitiesState {
  const records = [
    chat.product,
    ...chat.groupTolvaneUsers,
    ...chat.groups,
    ...chat.productImages,
    ...chat.productKeywords,
    ...chat.productLikes,
    ...chat.productTeams,
    ...chat.tolvaneUsers,
    chat.topic,
    chat.productPromotion,
  ]
  return changeIndex(
    upsertEntityTrees(state, records),
    steps.addLikers(chat.productLikes),
    steps.setImages(chat.productImages),
    steps.addKeywords(chat.product._id, chat.productKeywords),
    steps.addFirstLiker(chat.product.id, chat.isProductLikedByMe ? chat.meTolvaneUserTypelessId : null),
    steps.setBranchPath(chat.topic?.id, chat.chatFeedBranchPath),
    steps.writeTeamMembers('replace', chat.product.id, chat.groupTolvaneUsers),
  )
}

const initialState: EntitiesState = { table: {}, optimistic: {}, index: steps.emptyIndex }

/** The records that outlast a logout, since anybody may see them. Chats, deals and groups are for their people only. */
const PUBLIC_TYPES: readonly RecordType[] = [
  'category',
  'keyword',
  'product',
  'productImage',
  'product_keyword',
  'product_like',
  'product_promotion',
  'product_promotion_plan',
  'rating',
  'tolvane_user',
]

const publicPartOf = ({ table, index }: EntitiesState): EntitiesState => ({
  table: Object.fromEntries(PUBLIC_TYPES.map((type) => [type, table[type]])),
  optimistic: {},
  index: steps.keepPublic(index),
})

/** Every record that the app has met, once. */
export const entities = createSlice(initialState, {
  [fulfilled(ActionTypes.LOGOUT)]: publicPartOf,
  [ActionTypes.UPDATE_ENTITIES]: (state, write) => upsertEntityTrees(state, write.entities, write.options),
  [ActionTypes.ENTITIES_REMOVE_ENTITIES]: (state, removal) =>
    removeEntities(state, removal.entities, removal.options?.tableSpace),
  [fulfilled(ActionTypes.FETCH_PRODUCT_INTEREST_TOLVANE_USERS)]: (state, { topics, tolvaneUsers }) =>
    upsertEntityTrees(state, [...topics, ...tolvaneUsers]),
  [ActionTypes.DID_FETCH_ITEM_CHAT_ALL]: storeItemChat,

  [ActionTypes.ENTITIES_UPDATE_PRODUCTS_LIKED_BY_USER]: (state, { tolvaneUserTypelessId, likeMap }) =>
    changeIndex(state, steps.setLikes(tolvaneUserTypelessId, likeMap)),
  [ActionTypes.ENTITIES_ADD_ME_TO_PRODUCT_LIKED_USERS]: (state, { productTypedId, privUserTypelessId }) =>
    changeIndex(state, steps.addFirstLiker(productTypedId, privUserTypelessId)),
  [ActionTypes.ENTITIES_REMOVE_ME_FROM_PRODUCT_LIKED_USERS]: (
    state,
    { productTypedId, privUserTypelessId },
  ) => changeIndex(state, steps.removeLiker(productTypedId, privUserTypelessId)),
  [ActionTypes.ENTITIES_UPDATE_PRODUCT_IMAGES]: (state, images) =>
    changeIndex(state, steps.setImages(images.entities)),

  [ActionTypes.ENTITIES_APPEND_PRODUCT_GROUP_TOLVANE_USERS]: writeTeamMembers('append'),
  [ActionTypes.ENTITIES_UPDATE_PRODUCT_GROUP_TOLVANE_USERS]: writeTeamMembers('replace'),
  [ActionTypes.ENTITIES_REMOVE_PRODUCT_GROUP_TOLVANE_USERS]: (state, { productTypedId, groupTypedId }) =>
    changeIndex(state, steps.removeTeamMembers(productTypedId, groupTypedId)),
  [ActionTypes.ENTITIES_REMOVE_PRODUCT_TEAM]: (state, { productTypedId, groupTypedId }) =>
    changeIndex(state, steps.removeTeam(productTypedId, groupTypedId)),
  [ActionTypes.DID_FETCH_JOINED_PRIVATE_GROUPS]: (state, { extraApiArgs, extraRes }) =>
    changeIndex(state, steps.addTeams(extraApiArgs?.productTypedId, extraRes?.team_added_group_typed_ids)),
  [ActionTypes.ENTITIES_UPDATE_TEAM_MEMBER_COUNT]: (state, { productTeamMemberCountMap }) =>
    changeIndex(state, steps.setTeamMemberCounts(productTeamMemberCountMap)),

  [ActionTypes.ENTITIES_UPDATE_TOPIC_TOLVANE_USERS]: (state, { topicTolvaneUsers }) =>
    changeIndex(state, steps.replaceChatMembers(topicTolvaneUsers)),
  [ActionTypes.ENTITIES_APPEND_TOPIC_TOLVANE_USERS]: (state, { topicTypedId, topicTolvaneUsers }) =>
    changeIndex(state, steps.writeChatMembers('append', topicTypedId, topicTolvaneUsers)),
  [ActionTypes.ENTITIES_REMOVE_TOPIC_TOLVANE_USERS]: (state, { topicTypedId, memberTypedId }) =>
    changeIndex(state, steps.removeChatMember(topicTypedId, memberTypedId)),
  [ActionTypes.ENTITIES_UPDATE_CHATFEED_BRANCH_PATH]: (state, { topicTypedId, branchPath }) =>
    changeIndex(state, steps.setBranchPath(topicTypedId, branchPath)),
})
