import { expect, onTestFinished, test, vi } from 'vitest'
import { NO_ID, type TypedId, typeless } from '../../../contract/values'
import { restartApp, startAppWithSession } from '../../../testing/app/appSession'
import { chatsListed, shownIn, startAppWithChats } from '../../../testing/app/liveChats'
import { holdReplies, scriptBackend, unreachable } from '../../../testing/app/scriptedBackend'
import { backstage, runSql } from '../../../testing/backstage'
import { addToChat, begunChat, inboxOf } from '../../../testing/chats'
import { registeredPerson } from '../../../testing/people'
import { storedListing, storedTopic } from '../../../testing/storedRecords'
import { logout } from '../../account/session/logout'
import { initUser } from '../../account/session/session'
import { pubsub } from '../../data/road/pubsub'
import { store } from '../../store/currentStore'
import { getChatFeedTypedIdByChatTypedId, getEntity } from '../../store/entities/entitySelectors'
import { pushActiveChat } from '../messages/activeChat'
import { getUnreadCountText } from './chatFeed'
import { archiveChatFeed, clearUnreadCount } from './chatFeedAction'
import { fetchChatFeeds, fetchSingleChatFeed } from './chatFeedSync'

const badge = () => getUnreadCountText(store.getState())
const rowOf = (chatId: TypedId<'topic'>) => ({
  chatFeedTypedId: getChatFeedTypedIdByChatTypedId(store.getState(), chatId) ?? NO_ID,
})

test('the inbox follows news, reading and archiving, and is empty for the next person', async () => {
  const selling = await begunChat()
  const me = selling.seller
  const { dispatch } = await startAppWithChats(me)
  const buying = await begunChat({ buyer: me })
  await expect.poll(chatsListed).toEqual([buying.chatId, selling.chatId])
  expect([chatsListed('selling'), badge()]).toEqual([[selling.chatId], '1'])

  await dispatch(archiveChatFeed(rowOf(selling.chatId)))
  expect([chatsListed(), chatsListed('selling'), badge()]).toEqual([[buying.chatId], [], ''])
  await Promise.all([selling.write(selling.buyer, 'Hey'), selling.write(selling.buyer, 'You')])
  await expect
    .poll(() => [chatsListed(), chatsListed('all', 'archived'), badge()])
    .toEqual([[selling.chatId, buying.chatId], [], '1'])

  await dispatch(clearUnreadCount({ chatTypedId: selling.chatId }))
  await expect.poll(badge).toBe('')
  expect(await inboxOf(me)).toMatchObject([{ cached_message_count: 0 }, {}])

  await dispatch(logout())
  await expect.poll(() => store.getState().chatFeed.unreadCount.provisional).toBe(false)
  expect(chatsListed()).toEqual([])
})

test('a chat that was read while its list was under way stays read', async () => {
  const { seller, chatId } = await begunChat()
  const { dispatch } = await startAppWithChats(seller)
  expect(badge()).toBe('1')
  const { held, deliver } = holdReplies('fetch_chat_feeds')
  const loading = dispatch(fetchChatFeeds({ filterType: 'all', fromRemote: true }))
  await expect.poll(() => held).toHaveLength(1)
  vi.mocked(fetch).mockRestore()
  await dispatch(clearUnreadCount({ chatTypedId: chatId }))
  const [confirmed] = await inboxOf(seller)
  const { chatFeedTypedId } = rowOf(chatId)
  await expect
    .poll(() => getEntity(store.getState(), 'chat_feed', chatFeedTypedId)?.last_read_at)
    .toEqual(confirmed?.last_read_at)
  deliver()
  await loading
  expect(badge()).toBe('')
})

test('what happens while the connection is lost is caught up on', async () => {
  const [open, gone] = [await begunChat(), await begunChat()]
  await addToChat(gone.seller, gone.chatId, open.seller)
  const { dispatch } = await startAppWithChats(open.seller)
  dispatch(pushActiveChat(open.chatId))
  expect(chatsListed()).toEqual([gone.chatId, open.chatId])

  await backstage.dropConnections(open.seller.id)
  await open.write(open.buyer, 'Missed')
  await gone.seller.call('tolvane:chat_remove_member', {
    topic_typed_id: gone.chatId,
    member_typed_id: open.seller.reference.id,
  })
  await expect.poll(() => [chatsListed(), shownIn(open.chatId)]).toEqual([[open.chatId], ['Hello', 'Missed']])
})

test('a chat begun while the connection was lost is listed, also when an older page was under way', async () => {
  const known = await begunChat()
  const { dispatch } = await startAppWithChats(known.seller)
  const { held, deliver } = holdReplies('fetch_chat_feeds')
  const loading = dispatch(fetchChatFeeds({ filterType: 'all', fromRemote: true }))
  await expect.poll(() => held).toHaveLength(1)
  vi.mocked(fetch).mockRestore()

  pubsub.suspend()
  const begun = await begunChat({ seller: known.seller })
  const reconnected = vi.fn()
  onTestFinished(pubsub.addReconnectListener(reconnected).remove)
  pubsub.connect()
  await expect.poll(() => reconnected).toHaveBeenCalled()
  deliver()
  await loading
  await expect.poll(chatsListed).toEqual([begun.chatId, known.chatId])
})

test('paging skips no row when an old one changes, and every tab is there again without a network', async () => {
  const [me, buyer] = await Promise.all([registeredPerson(), registeredPerson()])
  const newTopic = async () => storedTopic(await storedListing(me), buyer)
  const topics = await Promise.all(Array.from({ length: 55 }, newTopic))
  for (const topic of topics) await backstage.postMessages(topic, [{ senderId: buyer.id, type: 'normal' }])
  const chatIds = topics.map(({ id }) => id).reverse()
  const { dispatch } = await startAppWithSession({ as: me })
  await dispatch(fetchChatFeeds({ filterType: 'all', fromRemote: true }))
  expect([chatsListed(), badge()]).toEqual([chatIds.slice(0, 50), '20+'])

  const [oldest] = await runSql<{ id: string }>`
    select _id as id from chat_feed where tolvane_user = ${me.id} and topic = ${typeless(chatIds.at(-1))}`
  await dispatch(fetchSingleChatFeed({ chatFeedTypedId: `chat_feed/${oldest?.id}`, filterType: 'all' }))
  await dispatch(fetchChatFeeds({ filterType: 'all' }))
  expect(chatsListed()).toEqual(chatIds)

  await dispatch(fetchChatFeeds({ filterType: 'active', fromRemote: true }))
  await dispatch(fetchChatFeeds({ filterType: 'selling', fromRemote: true }))
  await restartApp().dispatch(initUser())
  scriptBackend(unreachable)
  const filters = ['all', 'active', 'selling'] as const
  await Promise.allSettled(filters.map((filterType) => store.dispatch(fetchChatFeeds({ filterType }))))
  expect(filters.map((filter) => chatsListed(filter))).toEqual(filters.map(() => chatIds.slice(0, 50)))
})
