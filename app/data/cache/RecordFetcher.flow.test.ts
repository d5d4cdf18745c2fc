import { expect, test } from 'vitest'
import { reference } from '../../../contract/values'
import { startAppWithSession } from '../../../testing/app/appSession'
import { holdReplies } from '../../../testing/app/scriptedBackend'
import { records } from '../../../testing/backstage'
import { registeredPerson } from '../../../testing/people'
import { referenceTo, storedGroup, storedListing, storedTopic } from '../../../testing/storedRecords'
import { likeProduct } from '../../deal/likes'
import { createAppStore } from '../../shell/createAppStore'
import { store } from '../../store/currentStore'
import {
  getCategories,
  getEntity,
  getGroupTopicByGroupTypedId,
  getIsProductLikedByMe,
} from '../../store/entities/entitySelectors'
import { backendClient } from '../road/backendClient'
import { isConnectionFailure } from '../road/requestFailure'
import { ChatFeedFetcher, DirectTopicFetcher, TopicFetcher } from './chatFetchers'
import { CategoryQuery, ProductLikeFetcher, ProductQuery } from './listingFetchers'
import { RecordFetcher } from './RecordFetcher'

const lazy = { fetchPolicy: RecordFetcher.FetchPolicyLazy } as const

/** I am the buyer in a chat about a bike. */
async function startAsBuyer() {
  const [seller, me] = await Promise.all([registeredPerson(), registeredPerson()])
  const bike = await storedListing(seller, { name: 'Bike' })
  const topic = await storedTopic(bike, me)
  await startAppWithSession({ as: me })
  const shownName = () => getEntity(store.getState(), 'product', bike.id)?.name
  return { seller, me, bike, topic, shownName }
}

test('after a restart a listing shows as it was before the back end says how it is', async () => {
  const { me, bike, shownName } = await startAsBuyer()
  await me.call('tolvane:likeProduct', bike._id)
  const fetched = await new ProductQuery().fetchProductById(bike._id)
  expect(
    getIsProductLikedByMe(store.getState(), { productTypedId: bike.id, privUserTypelessId: me.id }),
  ).toBe(true)

  await records.update(bike, { name: 'Red bike' })
  createAppStore()
  const shown: unknown[] = []
  await new ProductQuery().fetchProductById(bike._id, undefined, {
    onLocalDatabaseResults: ([cached]) =>
      shown.push(shownName(), cached?.firstProductImage, cached?.display_geo),
  })
  expect(shown).toEqual(['Bike', fetched?.firstProductImage, fetched?.display_geo])
  expect(shownName()).toBe('Red bike')
})

test('a heart stays as it was tapped when an older answer about it arrives late', async () => {
  const { me, bike } = await startAsBuyer()
  const { held, deliver } = holdReplies('areProductsLikedByMe')
  const asking = new ProductLikeFetcher().fetchAreProductsLikedByMe([bike._id])
  await expect.poll(() => held).toHaveLength(1)
  await store.dispatch(likeProduct({ productTypedId: bike.id }))
  deliver()
  await asking
  expect(
    getIsProductLikedByMe(store.getState(), { productTypedId: bike.id, privUserTypelessId: me.id }),
  ).toBe(true)
})

test('with the back end gone, the categories and a chat still come from the device', async () => {
  const { seller, me, bike, topic, shownName } = await startAsBuyer()
  const key = { productId: bike._id, productOwnerId: seller.id, productBuyerId: me.id }
  await new CategoryQuery().fetchCategories()
  await new TopicFetcher().fetchByCompositeUniqueKey(key)
  const categories = getCategories(store.getState())
  const confirmed = getEntity(store.getState(), 'topic', topic.id)

  createAppStore()
  await backendClient.configure({ apiKey: '', endPoint: 'http://127.0.0.1:1/api/' })
  await new CategoryQuery().fetchCategories()
  await expect(new TopicFetcher().fetchByCompositeUniqueKey(key)).rejects.toSatisfy(isConnectionFailure)

  expect(categories).not.toHaveLength(0)
  expect(getCategories(store.getState())).toEqual(categories)
  expect(getEntity(store.getState(), 'topic', topic.id)).toEqual(confirmed)
  expect(shownName()).toBe('Bike')
  expect(await new TopicFetcher().fetchById(topic._id, lazy)).toMatchObject({ id: topic.id })
})

test('a chat that arrives after my session has ended is not kept on the device', async () => {
  const { topic } = await startAsBuyer()
  const fetching = new TopicFetcher().fetchById(topic._id, {
    fetchPolicy: RecordFetcher.FetchPolicyRemoteOnly,
  })
  await backendClient.clearSession()
  expect(await fetching).toMatchObject({ id: topic.id })
  expect(await new TopicFetcher().loadIntoStoreByIdFromLocalOnly(topic._id)).toBe(false)
})

test('the back end answers the queries for inbox rows, direct chats and the chats of my listing', async () => {
  const { seller, me } = await startAsBuyer()
  const { group, chat } = await storedGroup([me])
  const row = await records.insert('chat_feed', {
    feed_type: 'group',
    tolvane_user: me.reference,
    group: referenceTo(group),
    group_topic: referenceTo(chat),
    cached_message_count: 0,
    is_archived: false,
  })
  const [left, right] = me.id < seller.id ? [me, seller] : [seller, me]
  const direct = await records.insert('direct_topic', {
    left_tolvane_user: left.reference,
    right_tolvane_user: right.reference,
  })
  const lamp = await storedListing(me)
  const asked = await storedTopic(lamp, seller, { last_message_id: reference('message', 'last') })

  const myId = me.reference.id
  const inbox = new ChatFeedFetcher()
  const answers = await Promise.all([
    inbox.fetchSingleChatFeed({ chatFeedTypelessId: row._id }),
    inbox.fetchSingleChatFeedOfGroupTopicTypedId({ tolvaneUserTypedId: myId, groupTopicTypedId: chat.id }),
    inbox.fetchJoinedGroupsChatFeed(myId),
    inbox.fetchGroupChatFeed(myId, group.id),
    new DirectTopicFetcher().fetchByCompositeKey({
      firstTolvaneUserTypedId: right.reference.id,
      secondTolvaneUserTypedId: left.reference.id,
    }),
    new TopicFetcher().fetchAllOfProducts({ productTypedId: lamp.id, limit: 20, offset: 0 }),
  ])
  expect(answers).toMatchObject([row, row, row, row, direct, asked].map(({ id }) => [{ id }]))
  expect(getGroupTopicByGroupTypedId(store.getState(), group.id)?.id).toBe(chat.id)
})
