import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import type { AnyRecord, RecordOf } from '../../../contract/records'
import { reference, type TypedId } from '../../../contract/values'
import { keyPath, type Predicate } from '../../../contract/wire/query'
import { recordTypeOf } from '../../store/entities/entitySelectors'
import { fetchChatMessages } from '../functions/chatFunctions'
import { shaped } from '../functions/functionWrappers'
import { type QueryParts, recordQuery } from '../road/recordQuery'
import { type FetchOptions, RecordFetcher } from './RecordFetcher'

const person = (id: string) => reference('tolvane_user', id)

/** Inbox rows always come from the back end. */
export class ChatFeedFetcher extends RecordFetcher {
  fetchSingleChatFeed({ chatFeedTypelessId }: { chatFeedTypelessId: string }) {
    return this.fetchRows({ where: { _id: chatFeedTypelessId }, limit: 1 })
  }

  fetchSingleChatFeedOfGroupTopicTypedId(ids: {
    tolvaneUserTypedId: TypedId<'tolvane_user'>
    groupTopicTypedId: TypedId<'group_topic'>
  }) {
    const group_topic = reference('group_topic', ids.groupTopicTypedId)
    return this.fetchRows({ where: { tolvane_user: person(ids.tolvaneUserTypedId), group_topic }, limit: 1 })
  }

  fetchJoinedGroupsChatFeed(userTypedId: TypedId<'tolvane_user'>) {
    return this.fetchRows({
      where: { feed_type: 'group', tolvane_user: person(userTypedId) },
      sort: [['_updated_at', 'desc']],
    })
  }

  fetchGroupChatFeed(userTypedId: TypedId<'tolvane_user'>, groupTypedId: TypedId<'group'>) {
    const group = reference('group', groupTypedId)
    return this.fetchRows({ where: { feed_type: 'group', tolvane_user: person(userTypedId), group } })
  }

  private fetchRows(parts: QueryParts<'chat_feed'>) {
    const include = [
      'topic',
      'product_owner',
      'product_buyer',
      'product',
      'group_topic',
      'group',
      'cached_group_message_sender',
      'search_alert',
    ] as const
    return this.fetchRemote(recordQuery('chat_feed', { ...parts, include }))
  }
}

interface MessagePage {
  chatTypedId: TypedId<ChatRecordType>
  /** Only messages made strictly before this. */
  createdAt?: Date | null
  limit: number
}

/** What a message's cell shows besides the message. */
export const MESSAGE_PARTS = ['sender', 'product', 'rating'] as const

/**
 * The back end's copy as the device keeps it: with its parts, and without the mark of a failure, which an
 * earlier copy may carry although the message arrived.
 */
export function arrivedMessage(
  message: RecordOf<'message'>,
  find: (typedId: TypedId | undefined) => AnyRecord | null | undefined,
): RecordOf<'message'> {
  const parts = MESSAGE_PARTS.map((part) => [part, find(message[part]?.id)]).filter(([, record]) => record)
  return { ...message, hasError: false, $transient: Object.fromEntries(parts) }
}

const fetchArrivedMessages = shaped(fetchChatMessages, (reply) => {
  const parts = [...reply.products, ...reply.tolvane_users, ...reply.ratings]
  const find = (typedId: TypedId | undefined) => parts.find(({ id }) => id === typedId)
  return { ...reply, messages: reply.messages.map((message) => arrivedMessage(message, find)) }
})

export class MessageFetcher extends RecordFetcher {
  /** Newest first; from the device unless `fromRemote` is set. */
  fetchMessages(page: MessagePage & { fromRemote?: boolean }): Promise<RecordOf<'message'>[]> {
    return page.fromRemote ? this.fetchRemotePage(page) : this.fetchLocalPage(page)
  }

  /** Messages that could not be sent, which only the device knows. */
  fetchFailedMessages(chatTypedId: TypedId<ChatRecordType>) {
    return this.fetchLocalMessages(chatTypedId, ['eq', keyPath('hasError'), true])
  }

  private fetchLocalPage({ chatTypedId, createdAt, limit }: MessagePage) {
    return this.fetchLocalMessages(chatTypedId, createdAt && ['lt', keyPath('_created_at'), createdAt], limit)
  }

  private fetchLocalMessages(
    chatTypedId: TypedId<ChatRecordType>,
    condition?: Predicate | null,
    limit?: number,
  ) {
    // A message refers to its chat by the field that is named after the chat's record type.
    const chatType = recordTypeOf(chatTypedId)
    const inChat: Predicate = ['eq', keyPath(chatType), reference(chatType, chatTypedId)]
    return this.fetchLocal({
      ...recordQuery('message', { include: MESSAGE_PARTS, sort: [['_created_at', 'desc']], limit }),
      predicate: condition ? ['and', inChat, condition] : inChat,
    })
  }

  private async fetchRemotePage({ chatTypedId, createdAt, limit }: MessagePage) {
    const { messages } = await this.callAndKeep(
      fetchArrivedMessages({ chat_typed_id: chatTypedId, limit, created_at_timestamp: createdAt?.getTime() }),
      (reply) => [...reply.messages, ...reply.products, ...reply.tolvane_users, ...reply.ratings],
    )
    return messages
  }
}

const TOPIC_PARTIES = ['product', 'product_owner', 'product_buyer'] as const

const topicQuery = (parts: QueryParts<'topic'>) => recordQuery('topic', { ...parts, include: TOPIC_PARTIES })

const isCompleteTopic = (topic: RecordOf<'topic'>) =>
  TOPIC_PARTIES.every((party) => topic.$transient?.[party])

interface TopicKey extends Pick<FetchOptions<'topic'>, 'onLocalDatabaseResults'> {
  productId: string
  productOwnerId: string
  productBuyerId: string
}

export class TopicFetcher extends RecordFetcher {
  /** A chat that the device knows reaches the callback at once; the result is the back end's. */
  fetchByCompositeUniqueKey({ productId, productOwnerId, productBuyerId, onLocalDatabaseResults }: TopicKey) {
    const where = {
      product: reference('product', productId),
      product_owner: person(productOwnerId),
      product_buyer: person(productBuyerId),
    }
    return this.fetchWithSkygearQuery(topicQuery({ where }), { onLocalDatabaseResults })
  }

  /** Tells whether the device had the chat with its listing and both people. */
  async loadIntoStoreByIdFromLocalOnly(topicTypelessId: string): Promise<boolean> {
    const topics = await this.fetchLocal(topicQuery({ where: { _id: topicTypelessId } }))
    return topics.some(isCompleteTopic)
  }

  fetchById(topicTypelessId: string, options: FetchOptions<'topic'> = {}) {
    return this.fetchComplete(topicQuery({ where: { _id: topicTypelessId } }), options, isCompleteTopic)
  }

  fetchAllOfProducts({
    productTypedId,
    ...page
  }: {
    productTypedId: TypedId<'product'>
    limit: number
    offset: number
  }) {
    return this.fetchRemote(topicQuery({ ...page, where: { product: reference('product', productTypedId) } }))
  }
}

const directTopicQuery = (where: QueryParts<'direct_topic'>['where']) =>
  recordQuery('direct_topic', { where, include: ['left_tolvane_user', 'right_tolvane_user'] })

export class DirectTopicFetcher extends RecordFetcher {
  fetchByCompositeKey(pair: {
    firstTolvaneUserTypedId: TypedId<'tolvane_user'>
    secondTolvaneUserTypedId: TypedId<'tolvane_user'>
  }) {
    const [left_tolvane_user, right_tolvane_user] = [
      pair.firstTolvaneUserTypedId,
      pair.secondTolvaneUserTypedId,
    ]
      .sort()
      .map(person)
    return this.fetchWithSkygearQuery(directTopicQuery({ left_tolvane_user, right_tolvane_user }), {
      fetchPolicy: RecordFetcher.FetchPolicyLazy,
    })
  }

  fetchById(directTopicTypelessId: string, options?: FetchOptions<'direct_topic'>) {
    return this.fetchWithSkygearQuery(directTopicQuery({ _id: directTopicTypelessId }), options)
  }
}
