import { createSelector } from 'reselect'
import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import type { AnyRecord, RecordOf, RecordType } from '../../../contract/records'
import { type MaybeId, type MaybeTypedId, type TypedId, typeless } from '../../../contract/values'
import type { RootState } from '../currentStore'
import { EMPTY_ARRAY, EMPTY_OBJECT } from './empties'
import type { EntityTable } from './entities'
import type { TableSpace } from './entityActions'
import { directTopicKey, getTopicCompositeKeyToTopicId } from './entityIndex'
import { PersistentMap } from './PersistentMap'
import type { UniqueItemList } from './UniqueItemList'

type State = Pick<RootState, 'entities'>
type Ids<Type extends string> = readonly TypedId<Type>[]

const lookUp = <Value>(map: PersistentMap<Value>, key: MaybeId): Value | null =>
  (key ? map.get(key) : null) ?? null

// Records

export const getEntityTable = <Type extends RecordType>(
  state: State,
  recordType: Type,
  space: TableSpace = 'table',
): EntityTable<Type> => state.entities[space][recordType] ?? PersistentMap.empty

/** By an id in either form. */
export const getEntityFromTable = <Entity>(table: PersistentMap<Entity>, id: MaybeId): Entity | null =>
  lookUp(table, typeless(id))

/**
 * A text that names no record type finds no table. A chat that the back end has not made yet goes by a `temp_topic` id,
 * and is kept among the topics.
 */
export function recordTypeOf(id: MaybeId): RecordType {
  const name = id?.slice(0, id.indexOf('/'))
  return name === 'temp_topic' ? 'topic' : (name as RecordType)
}

/** The record of this type, by its id in either form. A typed id of another type finds nothing. */
export function getEntity<Type extends RecordType>(
  state: State,
  recordType: Type,
  id: MaybeId,
  space: TableSpace = 'table',
): RecordOf<Type> | null {
  if (id?.includes('/') && recordTypeOf(id) !== recordType) return null
  return getEntityFromTable(getEntityTable(state, recordType, space), id)
}

/** For ids of which the type is not known beforehand; otherwise `getEntity` tells the compiler more. */
export const getEntityByTypedId = (
  state: State,
  typedId: MaybeTypedId<string>,
  space?: TableSpace,
): AnyRecord | null => getEntity(state, recordTypeOf(typedId), typedId, space)

export interface OptimisticRead<Entity> {
  entity: Entity | null
  isOptimisitic: boolean
}

/** The guess of an operation that is under way, else the confirmed record. */
export function getOptimisticEntity<Type extends RecordType>(
  state: State,
  recordType: Type,
  id: MaybeId,
): OptimisticRead<RecordOf<Type>> {
  const guess = getEntity(state, recordType, id, 'optimistic')
  return { entity: guess ?? getEntity(state, recordType, id), isOptimisitic: guess !== null }
}

export const getOptimisticEntityByTypedId = (
  state: State,
  typedId: MaybeTypedId<string>,
): OptimisticRead<AnyRecord> => getOptimisticEntity(state, recordTypeOf(typedId), typedId)

export const getCategories: (state: State) => readonly RecordOf<'category'>[] = createSelector(
  (state: State) => getEntityTable(state, 'category'),
  (table) => table.values().sort((a, b) => a.category_order - b.category_order),
)

export const getGroupMap = (state: State) => getEntityTable(state, 'group')

// Listings

export const getProductLikedUserIdsByProductTypedId = (
  state: State,
  productTypedId: MaybeTypedId<'product'>,
): Ids<'tolvane_user'> =>
  lookUp(state.entities.index.productIdToLikedUserIds, typeless(productTypedId)) ?? EMPTY_ARRAY

/** By typeless listing id. */
export const getAreProductsLikedByMeMap = (
  state: State,
  { privUserTypelessId }: { privUserTypelessId: MaybeId },
): PersistentMap<boolean> =>
  lookUp(state.entities.index.areProductsLikedByUser, privUserTypelessId) ?? PersistentMap.empty

export const getIsProductLikedByMe = (
  state: State,
  like: { productTypedId: MaybeTypedId<'product'>; privUserTypelessId: MaybeId },
): boolean => lookUp(getAreProductsLikedByMeMap(state, like), typeless(like.productTypedId)) ?? false

export const getProductPromotionByProductTypedId = (state: State, productTypedId: MaybeTypedId<'product'>) =>
  getEntity(
    state,
    'product_promotion',
    lookUp(state.entities.index.productIdToProductPromotionId, typeless(productTypedId)),
  )

export const getProductTypedIdToGroupTypedIds = (
  state: State,
  productTypedId: MaybeTypedId<'product'>,
): Ids<'group'> => lookUp(state.entities.index.productTypedIdToGroupTypedIds, productTypedId) ?? EMPTY_ARRAY

export const getProductTypedIdToGroupToTolvaneUserTypedId = (
  state: State,
  productTypedId: MaybeTypedId<'product'>,
): Readonly<Record<string, UniqueItemList<TypedId<'tolvane_user'>>>> =>
  lookUp(state.entities.index.productTypedIdToGroupToTolvaneUserTypedId, productTypedId) ?? EMPTY_OBJECT

export const getProductTypedIdToMessagedBuyerTypedIds = (
  state: State,
  productTypedId: MaybeTypedId<'product'>,
): Ids<'tolvane_user'> =>
  lookUp(state.entities.index.productTypedIdToMessagedBuyerTypedIds, productTypedId) ?? EMPTY_ARRAY

// Chats

export function getOptimisticTopicByCompositeKey(
  state: State,
  {
    productTypedId,
    buyerTypedId,
  }: {
    productTypedId: MaybeTypedId<'product'>
    buyerTypedId: MaybeTypedId<'tolvane_user'>
  },
): OptimisticRead<RecordOf<'topic'>> {
  const key = getTopicCompositeKeyToTopicId(productTypedId, buyerTypedId)
  return getOptimisticEntity(state, 'topic', lookUp(state.entities.index.topicCompositeKeyToTopicId, key))
}

export function getDirectTopicByCompositeKey(
  state: State,
  ids: {
    firstTolvaneUserTypedId?: MaybeTypedId<'tolvane_user'>
    secondTolvaneUserTypedId?: MaybeTypedId<'tolvane_user'>
    aUserTypedId?: MaybeTypedId<'a_user'>
  },
): RecordOf<'direct_topic'> | null {
  const key = directTopicKey(ids.firstTolvaneUserTypedId, ids.secondTolvaneUserTypedId, ids.aUserTypedId)
  const id = lookUp(state.entities.index.directTopicCompositeKeyToDirectTopicId, key)
  return getEntity(state, 'direct_topic', id)
}

export const getGroupTopicByGroupTypedId = (state: State, groupTypedId: MaybeTypedId<'group'>) =>
  getEntity(state, 'group_topic', lookUp(state.entities.index.groupIdsToGroupTopicIds, groupTypedId))

export const getChatFeedTypedIdByChatTypedId = (
  state: State,
  chatTypedId: MaybeTypedId<ChatRecordType>,
): TypedId<'chat_feed'> | null => lookUp(state.entities.index.chatTypedIdsToChatFeedTypedIds, chatTypedId)

/** Whether more than buyer and seller take part: invited members, or a team of the listing. */
export function getTopicIsMultiple(state: State, topicTypedId: MaybeTypedId<'topic'>): boolean {
  const { topicIsMultiple, productTypedIdToTeamMemberCount } = state.entities.index
  const productTypedId = getEntity(state, 'topic', topicTypedId)?.product.id
  const teamMembers = lookUp(productTypedIdToTeamMemberCount, productTypedId) ?? 0
  return lookUp(topicIsMultiple, topicTypedId) || teamMembers > 0
}

export const getTopicInvitedByMap = (
  state: State,
  topicTypedId: MaybeTypedId<'topic'>,
): Readonly<Record<string, TypedId<'tolvane_user'>>> | null =>
  topicTypedId ? (state.entities.index.topicToTolvaneUserToInvitedBy.get(topicTypedId) ?? EMPTY_OBJECT) : null

export const getTopicInvitedBy = (
  state: State,
  topicTypedId: MaybeTypedId<'topic'>,
  memberTypedId: TypedId<'tolvane_user'>,
): TypedId<'tolvane_user'> | null => getTopicInvitedByMap(state, topicTypedId)?.[memberTypedId] ?? null

export const getTopicMemberTypedIds = (
  state: State,
  topicTypedId: MaybeTypedId<'topic'>,
): Ids<'tolvane_user'> =>
  lookUp(state.entities.index.topicTypedIdToMemberTypedIds, topicTypedId) ?? EMPTY_ARRAY

export const getTopicTypedIdToBranchPath = (
  state: State,
  topicTypedId: MaybeTypedId<'topic'>,
): string | null => lookUp(state.entities.index.topicTypedIdToBranchPath, topicTypedId)
