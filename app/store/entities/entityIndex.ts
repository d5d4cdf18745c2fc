import type { AnyRecord, RecordOf } from '../../../contract/records'
import { type MaybeId, type MaybeTypedId, type TypedId, typed, typeless } from '../../../contract/values'
import { PersistentMap } from './PersistentMap'
import { sameValue } from './sameValue'
import { UniqueItemList } from './UniqueItemList'

type Ids<Type extends string> = readonly TypedId<Type>[]
type ById<Value> = Readonly<Record<string, Value>>

/** What each index map holds under a key. Where a name does not say "typed", its comment tells the forms. */
interface IndexValues {
  /** Typeless user id → typeless listing id → liked. */
  areProductsLikedByUser: PersistentMap<boolean>
  chatTypedIdsToChatFeedTypedIds: TypedId<'chat_feed'>
  /** → typeless id. */
  directTopicCompositeKeyToDirectTopicId: string
  /** Typed → typed. */
  groupIdsToGroupTopicIds: TypedId<'group_topic'>
  /** Typeless → typed ids. */
  productIdToKeywordIds: Ids<'keyword'>
  /** Typeless → typed ids. */
  productIdToLikedUserIds: Ids<'tolvane_user'>
  /** Typeless → the picture's `order` → typeless id. */
  productIdToProductImageIds: ById<string>
  /** Typeless → typeless. */
  productIdToProductPromotionId: string
  productTypedIdToMessagedBuyerTypedIds: Ids<'tolvane_user'>
  productTypedIdToGroupToTolvaneUserTypedId: ById<UniqueItemList<TypedId<'tolvane_user'>>>
  productTypedIdToGroupTypedIds: Ids<'group'>
  productTypedIdToTeamMemberCount: number
  /** → typeless id. */
  topicCompositeKeyToTopicId: string
  /** Typed → whether the chat has extra members. */
  topicIsMultiple: boolean
  /** Typed → typed member → typed inviter. */
  topicToTolvaneUserToInvitedBy: ById<TypedId<'tolvane_user'>>
  topicTypedIdToBranchPath: string
  topicTypedIdToMemberTypedIds: Ids<'tolvane_user'>
}

type IndexName = keyof IndexValues

/** Look-ups that the record tables cannot answer by key. */
export type EntityIndex = { readonly [Name in IndexName]: PersistentMap<IndexValues[Name]> }

const { empty } = PersistentMap

export const emptyIndex: EntityIndex = {
  areProductsLikedByUser: empty,
  chatTypedIdsToChatFeedTypedIds: empty,
  directTopicCompositeKeyToDirectTopicId: empty,
  groupIdsToGroupTopicIds: empty,
  productIdToKeywordIds: empty,
  productIdToLikedUserIds: empty,
  productIdToProductImageIds: empty,
  productIdToProductPromotionId: empty,
  productTypedIdToMessagedBuyerTypedIds: empty,
  productTypedIdToGroupToTolvaneUserTypedId: empty,
  productTypedIdToGroupTypedIds: empty,
  productTypedIdToTeamMemberCount: empty,
  topicCompositeKeyToTopicId: empty,
  topicIsMultiple: empty,
  topicToTolvaneUserToInvitedBy: empty,
  topicTypedIdToBranchPath: empty,
  topicTypedIdToMemberTypedIds: empty,
}

export const getTopicCompositeKeyToTopicId = (
  productTypedId: MaybeTypedId<'product'>,
  buyerTypedId: MaybeTypedId<'tolvane_user'>,
): string => `${productTypedId}+${buyerTypedId}`

export const directTopicKey = (...typedIds: MaybeTypedId<'tolvane_user' | 'a_user'>[]): string =>
  typedIds.filter(Boolean).sort().join('')

/** One change to the index. It answers the identical index when there is nothing to change. */
export type IndexStep = (index: EntityIndex) => EntityIndex

export const inOrder =
  (...steps: IndexStep[]): IndexStep =>
  (index) =>
    steps.reduce((changed, step) => step(changed), index)

/** Keeps only what anybody may know of a listing. */
export const keepPublic: IndexStep = (index) => ({
  ...emptyIndex,
  productIdToKeywordIds: index.productIdToKeywordIds,
  productIdToLikedUserIds: index.productIdToLikedUserIds,
  productIdToProductImageIds: index.productIdToProductImageIds,
  productIdToProductPromotionId: index.productIdToProductPromotionId,
  productTypedIdToTeamMemberCount: index.productTypedIdToTeamMemberCount,
})

/** Changes one entry. Nothing happens without a key, or when `change` answers nothing. */
const update =
  <Name extends IndexName>(
    name: Name,
    key: MaybeId,
    change: (value: IndexValues[Name] | undefined) => IndexValues[Name] | undefined,
  ): IndexStep =>
  (index) => {
    if (!key) return index
    const map: PersistentMap<IndexValues[Name]> = index[name]
    const before = map.get(key)
    const after = change(before)
    return after === undefined || sameValue(before, after) ? index : { ...index, [name]: map.set(key, after) }
  }

const put = <Name extends IndexName>(name: Name, key: MaybeId, value: IndexValues[Name] | undefined) =>
  update(name, key, () => value)

const adding =
  <Id extends string>(ids: readonly Id[] = []) =>
  (list: readonly Id[] = []) =>
    ids.length > 0 ? [...new Set([...list, ...ids])] : undefined

const removing =
  <Id extends string>(id: Id | null) =>
  (list: readonly Id[] | undefined) =>
    list?.filter((listed) => listed !== id)

function without<Value>(map: ById<Value> | undefined, key: string): ById<Value> | undefined {
  return map && Object.fromEntries(Object.entries(map).filter(([name]) => name !== key))
}

export const setBranchPath = (topicTypedId: MaybeTypedId<'topic'>, branchPath: MaybeId) =>
  put('topicTypedIdToBranchPath', topicTypedId, branchPath || undefined)

function indexChatFeed({ id, group, group_topic, topic, direct_topic, branch_path }: RecordOf<'chat_feed'>) {
  return inOrder(
    put('groupIdsToGroupTopicIds', group?.id, group_topic?.id),
    ...[group && group_topic, topic, direct_topic].map((chat) =>
      put('chatTypedIdsToChatFeedTypedIds', chat?.id, id),
    ),
    setBranchPath(topic?.id, branch_path),
  )
}

function indexDirectTopic({ _id, left_tolvane_user, right_tolvane_user, a_user }: RecordOf<'direct_topic'>) {
  if (!left_tolvane_user || !(right_tolvane_user || a_user)) return inOrder()
  const key = directTopicKey(left_tolvane_user.id, right_tolvane_user?.id, a_user?.id)
  return put('directTopicCompositeKeyToDirectTopicId', key, _id)
}

function indexTopic(topic: RecordOf<'topic'>, isConfirmed: boolean) {
  const { product, product_buyer: buyer } = topic
  if (!product || !buyer) return inOrder()
  const key = getTopicCompositeKeyToTopicId(product.id, buyer.id)
  return inOrder(
    put('topicCompositeKeyToTopicId', isConfirmed && !topic.is_earlier_deal ? key : null, topic._id),
    update(
      'productTypedIdToMessagedBuyerTypedIds',
      product.id,
      adding(topic.sent_normal_message ? [buyer.id] : []),
    ),
  )
}

/** The change to the index that goes with writing a record. */
export function indexRecord(record: AnyRecord, isConfirmed: boolean): IndexStep {
  switch (record.recordType) {
    case 'chat_feed':
      return indexChatFeed(record)
    case 'direct_topic':
      return indexDirectTopic(record)
    case 'topic':
      return indexTopic(record, isConfirmed)
    case 'product_promotion':
      return put('productIdToProductPromotionId', typeless(record.product?.id), record._id)
    case 'product_team':
      return addTeams(record.product.id, [record.group.id])
    default:
      return inOrder()
  }
}

// Likes, pictures and keywords of a listing

export const setLikes = (userTypelessId: MaybeId, likeMap: ById<unknown>) =>
  update('areProductsLikedByUser', userTypelessId, (likes = empty) =>
    Object.entries(likeMap).reduce((changed, [id, liked]) => changed.set(id, Boolean(liked)), likes),
  )

export const addLikers = (likes: readonly RecordOf<'product_like'>[]) =>
  update(
    'productIdToLikedUserIds',
    typeless(likes[0]?.product.id),
    adding(likes.map((like) => like.tolvane_user.id)),
  )

export function addFirstLiker(productTypedId: MaybeTypedId<'product'>, userTypelessId: MaybeId): IndexStep {
  const liker = typed('tolvane_user', userTypelessId)
  return update('productIdToLikedUserIds', typeless(productTypedId), (likers = []) =>
    liker && !likers.includes(liker) ? [liker, ...likers] : undefined,
  )
}

export const removeLiker = (productTypedId: MaybeTypedId<'product'>, userTypelessId: MaybeId) =>
  update('productIdToLikedUserIds', typeless(productTypedId), removing(typed('tolvane_user', userTypelessId)))

export const setImages = (images: readonly RecordOf<'productImage'>[]) =>
  put(
    'productIdToProductImageIds',
    typeless(images[0]?.product?.id),
    Object.fromEntries(images.map((image) => [image.order, image._id])),
  )

export const addKeywords = (productTypelessId: string, links: readonly RecordOf<'product_keyword'>[]) =>
  update('productIdToKeywordIds', productTypelessId, adding(links.map((link) => link.keyword.id)))

// Teams of a listing

export const addTeams = (productTypedId: MaybeTypedId<'product'>, groupTypedIds: Ids<'group'> | undefined) =>
  update('productTypedIdToGroupTypedIds', productTypedId, adding(groupTypedIds))

export const removeTeam = (productTypedId: TypedId<'product'>, groupTypedId: TypedId<'group'>) =>
  update('productTypedIdToGroupTypedIds', productTypedId, removing(groupTypedId))

export const setTeamMemberCounts = (counts: ById<number>) =>
  inOrder(...Object.entries(counts).map(([id, count]) => put('productTypedIdToTeamMemberCount', id, count)))

const itself = <Id extends string>(id: Id) => id

export const writeTeamMembers = (
  mode: 'append' | 'replace',
  productTypedId: MaybeTypedId<'product'>,
  memberships: readonly RecordOf<'group_tolvane_user'>[],
) =>
  update('productTypedIdToGroupToTolvaneUserTypedId', productTypedId, (before) => {
    if (memberships.length === 0) return undefined
    const teams = mode === 'append' ? { ...before } : {}
    for (const { group, tolvane_user } of memberships) {
      const members = teams[group.id]?.clone() ?? new UniqueItemList(itself)
      members.push(tolvane_user.id)
      teams[group.id] = members
    }
    return teams
  })

export const removeTeamMembers = (productTypedId: TypedId<'product'>, groupTypedId: TypedId<'group'>) =>
  update('productTypedIdToGroupToTolvaneUserTypedId', productTypedId, (teams) => without(teams, groupTypedId))

// Extra members of an item chat

type ChatMembers = readonly RecordOf<'topic_tolvane_user'>[]

const markMultiple =
  (topicTypedId: TypedId<'topic'>): IndexStep =>
  (index) => {
    const members = index.topicTypedIdToMemberTypedIds.get(topicTypedId)
    return put('topicIsMultiple', topicTypedId, members && members.length > 0)(index)
  }

export function writeChatMembers(
  mode: 'append' | 'replace',
  topicTypedId: TypedId<'topic'>,
  members: ChatMembers,
) {
  const inviters = members.flatMap(({ tolvane_user, invited_by }) =>
    invited_by ? [[tolvane_user.id, invited_by.id] as const] : [],
  )
  return inOrder(
    update('topicTypedIdToMemberTypedIds', topicTypedId, (before = []) => [
      ...(mode === 'append' ? before : []),
      ...members.map((member) => member.tolvane_user.id),
    ]),
    update('topicToTolvaneUserToInvitedBy', topicTypedId, (before) => ({
      ...before,
      ...Object.fromEntries(inviters),
    })),
    markMultiple(topicTypedId),
  )
}

/** The records may belong to several chats. */
export function replaceChatMembers(members: ChatMembers): IndexStep {
  const topics = [...new Set(members.map((member) => member.topic.id))]
  const membersOf = (topic: TypedId<'topic'>) => members.filter((member) => member.topic.id === topic)
  return inOrder(...topics.map((topic) => writeChatMembers('replace', topic, membersOf(topic))))
}

export const removeChatMember = (topicTypedId: TypedId<'topic'>, memberTypedId: TypedId<'tolvane_user'>) =>
  inOrder(
    update('topicToTolvaneUserToInvitedBy', topicTypedId, (inviters) => without(inviters, memberTypedId)),
    update('topicTypedIdToMemberTypedIds', topicTypedId, removing(memberTypedId)),
    markMultiple(topicTypedId),
  )
