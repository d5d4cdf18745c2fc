import { expect, onTestFinished, test, vi } from 'vitest'
import { NO_ID, typed } from '../../../contract/values'
import { emailPerson, logInByEmail, PASSWORD } from '../../../testing/accounts'
import { restartApp, startAppWithSession } from '../../../testing/app/appSession'
import { shownIn, startAppWithChats } from '../../../testing/app/liveChats'
import { holdReplies, intercept, refusing, scriptBackend } from '../../../testing/app/scriptedBackend'
import { backstage, records } from '../../../testing/backstage'
import { begunChat, messagesOf, outgoing } from '../../../testing/chats'
import { TestDeal } from '../../../testing/deals'
import { anonymousPerson, registeredPerson } from '../../../testing/people'
import { storedGroup, storedListing } from '../../../testing/storedRecords'
import { logout } from '../../account/session/logout'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import { getEndReached, getMessageItems } from '../../data/records/messageSync'
import { recordQuery } from '../../data/road/recordQuery'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { store } from '../../store/currentStore'
import { updateEntities } from '../../store/entities/entityActions'
import { eventBus } from '../../store/eventBus'
import { ACTION_CHATS_JOINED } from '../../store/eventNames'
import { fetchAll } from '../chats/itemChat'
import { pushActiveChat } from './activeChat'
import { fetchMessages, listFailed, prefetchMessages } from './paging'
import { migrateMessages, resendMessage, type SendTarget, sendMessage } from './sending'

type Chat = Awaited<ReturnType<typeof begunChat>>

const targetOf = ({ listing, buyer, seller, chatId }: Omit<Chat, 'write'>): SendTarget => ({
  chatType: 'itemchat',
  chatTypedId: chatId,
  extraLambdaArgs: { product_id: listing._id, buyer_id: buyer.id, owner_id: seller.id },
})

async function open({ listing, chatId }: Chat) {
  await store.dispatch(fetchAll({ productTypedId: listing.id, topicTypedId: chatId }))
  await store.dispatch(
    fetchMessages({ chatTypedId: chatId, isInitialFetch: true, forceFetchFromRemote: true }),
  )
}

const setNetwork = (connectivityType: 'none' | 'wifi') =>
  store.dispatch(action(ActionTypes.APP_SYNC_NET_INFO, { connectivityType }))

const numbers = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => String(from + index))

const postNumbers = async ({ chatId, seller }: Chat, from: number, to: number) =>
  backstage.postMessages(
    await records.require('topic', chatId),
    numbers(from, to).map((content) => ({ senderId: seller.id, type: 'normal', content })),
  )

const storedMessages = () => LocalDatabase.loadSkygearRecord(recordQuery('message'))

const textsOnServer = async ({ seller, chatId }: Chat) =>
  (await messagesOf(seller, chatId)).map((it) => it.content).reverse()

test('both sides write at once, on a device whose clock runs ahead: every message shows once, in one order', async () => {
  const chat = await begunChat()
  const { dispatch } = await startAppWithChats(chat.buyer)
  await open(chat)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3600_000, shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())

  const mine = numbers(0, 8).map((text) => dispatch(sendMessage({ ...targetOf(chat), text })))
  expect(shownIn(chat.chatId)).toEqual(['Hello', ...numbers(0, 8)])
  await Promise.all([...mine, ...numbers(100, 108).map((text) => chat.write(chat.seller, text))])

  const texts = await textsOnServer(chat)
  expect(texts.filter((text) => text?.length === 1)).toEqual(numbers(0, 8))
  await expect.poll(() => shownIn(chat.chatId)).toEqual(texts)
})

test('the first message makes the chat, and stands in it once', async () => {
  const [seller, buyer] = await Promise.all([registeredPerson(), registeredPerson()])
  const listing = await storedListing(seller)
  const { dispatch, getState } = await startAppWithChats(buyer)
  const tempChatTypedId = 'temp_topic/new'
  await dispatch(
    sendMessage({ ...targetOf({ listing, seller, buyer, chatId: NO_ID }), tempChatTypedId, text: 'Hi' }),
  )
  const [topic] = getState().entities.table.topic?.values() ?? []
  dispatch(migrateMessages({ fromChatTypedId: tempChatTypedId, toChatTypedId: topic?.id }))
  expect([shownIn(tempChatTypedId), shownIn(topic?.id ?? NO_ID)]).toEqual([['Hi'], ['Hi']])
})

test('the message of a group arrives on its channel', async () => {
  const [me, other] = await Promise.all([registeredPerson(), registeredPerson()])
  const { chat } = await storedGroup([me, other])
  const say = (text: string) =>
    other.call('tolvane:groupchat_send_message_v2', {
      ...outgoing('group_normal', text),
      group_topic_id: chat._id,
    })
  await say('One')
  await startAppWithChats(me)
  // The subscription to the group may still be on its way.
  await expect.poll(() => say('More').then(() => shownIn(chat.id).slice(0, 2))).toEqual(['One', 'More'])
})

test.each([
  ['without a network', () => setNetwork('none')],
  ['when the back end fails without a word', () => scriptBackend(refusing(500, ''))],
])(
  'a message written %s is marked, outlasts a restart and goes out once when tried again',
  async (_, fail) => {
    const chat = await begunChat()
    const { dispatch, getState } = await startAppWithSession({ as: chat.buyer })
    await open(chat)
    fail()
    await dispatch(sendMessage({ ...targetOf(chat), text: 'Lost' }))
    expect(shownIn(chat.chatId)).toEqual(['Hello', 'Lost!'])
    const messageTypedId = getMessageItems(getState(), chat.chatId)[0]?.id ?? NO_ID
    await expect.poll(storedMessages).toHaveLength(2)
    vi.restoreAllMocks()

    restartApp()
    await open(chat)
    expect(shownIn(chat.chatId)).toEqual(['Hello', 'Lost!'])
    const again = () => store.dispatch(resendMessage({ ...targetOf(chat), messageTypedId }))
    await Promise.all([again(), again()])
    expect([shownIn(chat.chatId), await textsOnServer(chat)]).toEqual([
      ['Hello', 'Lost'],
      ['Hello', 'Lost'],
    ])
  },
)

test('a message that was on its way when the app ended is marked at the next start', async () => {
  const chat = await begunChat()
  const { dispatch } = await startAppWithSession({ as: chat.buyer })
  await open(chat)
  const letThrough = intercept('send_message', () => new Promise(() => {}))
  void dispatch(sendMessage({ ...targetOf(chat), text: 'Lost' }))
  await expect.poll(storedMessages).toHaveLength(2)
  await open(chat)
  expect(shownIn(chat.chatId)).toEqual(['Hello', 'Lost'])
  letThrough()

  restartApp()
  await open(chat)
  expect(shownIn(chat.chatId)).toEqual(['Hello', 'Lost!'])
})

test('so is the first one about a listing, which has no chat yet', async () => {
  const [seller, buyer] = await Promise.all([registeredPerson(), registeredPerson()])
  const listing = await storedListing(seller)
  const { dispatch } = await startAppWithSession({ as: buyer })
  const tempChatTypedId = 'temp_topic/new'
  intercept('send_message', () => new Promise(() => {}))
  const target = { ...targetOf({ listing, seller, buyer, chatId: NO_ID }), tempChatTypedId } as const
  void dispatch(sendMessage({ ...target, text: 'Lost' }))
  await expect.poll(storedMessages).toHaveLength(1)

  restartApp()
  await store.dispatch(listFailed(tempChatTypedId))
  expect(shownIn(tempChatTypedId)).toEqual(['Lost!'])
})

test('a blocked message leaves the chat and tells why', async () => {
  const chat = await begunChat()
  await chat.seller.call('tolvane:block_user', { tolvane_user_typed_id: chat.buyer.reference.id })
  const { dispatch } = await startAppWithSession({ as: chat.buyer })
  await expect(dispatch(sendMessage({ ...targetOf(chat), text: 'Hi' }))).rejects.toThrow(
    'sender_is_blocked_by_recipient',
  )
  expect(shownIn(chat.chatId)).toEqual([])
})

test('what still waits at a logout is neither sent nor left for the next person', async () => {
  const chat = await begunChat()
  const { dispatch } = await startAppWithSession({ as: chat.buyer })
  const { held, deliver } = holdReplies('send_message')
  const sending = ['First', 'Second'].map((text) => dispatch(sendMessage({ ...targetOf(chat), text })))
  await expect.poll(() => held).toHaveLength(1)
  await dispatch(logout())
  deliver()
  await Promise.all(sending)
  expect(held).toHaveLength(1)
  expect([shownIn(chat.chatId), await storedMessages()]).toEqual([[], []])
})

test('paging skips nothing, whatever the device has kept and missed', async () => {
  const chat = await begunChat()
  const { dispatch } = await startAppWithSession({ as: chat.buyer })
  setNetwork('none')
  await dispatch(sendMessage({ ...targetOf(chat), text: 'Old' }))
  setNetwork('wifi')
  await postNumbers(chat, 0, 50)
  await open(chat)
  await dispatch(fetchMessages({ chatTypedId: chat.chatId }))
  expect(shownIn(chat.chatId)).toEqual(['Old!', ...numbers(10, 50)])
  await expect.poll(storedMessages).toHaveLength(41)

  await postNumbers(chat, 50, 190)
  restartApp()
  await open(chat)
  // Closing the gap to what the device has kept reaches the chat's beginning.
  expect(shownIn(chat.chatId)).toEqual(['Hello', 'Old!', ...numbers(0, 190)])
  expect(getEndReached(store.getState(), chat.chatId)).toBe(true)
})

test('a chat opens from the device without a request, and also when the device cannot be read', async () => {
  const chat = await begunChat()
  await startAppWithSession({ as: chat.buyer })
  await open(chat)
  await expect.poll(storedMessages).toHaveLength(1)
  const topic = await records.require('topic', chat.chatId)
  async function tapAfterRestart() {
    restartApp().dispatch(updateEntities([topic]))
    await store.dispatch(prefetchMessages({ chatTypedId: chat.chatId }))
    return shownIn(chat.chatId)
  }
  expect(await tapAfterRestart()).toEqual(['Hello'])
  vi.spyOn(LocalDatabase, 'loadSkygearRecord').mockRejectedValueOnce(new Error('Broken'))
  expect(await tapAfterRestart()).toEqual([])
  await expect.poll(() => shownIn(chat.chatId)).toEqual(['Hello'])
})

test('what a buyer said before their login reaches the open chat, also while an older page is under way', async () => {
  const [visitor, account] = await Promise.all([anonymousPerson(), emailPerson()])
  const chat = await begunChat({ buyer: account })
  const deal = await new TestDeal(chat.listing, chat.seller, visitor).reach('offered')
  const chatTypedId = typed('topic', deal.topicId ?? '')
  const { dispatch } = await startAppWithChats(chat.seller)
  dispatch(pushActiveChat(chatTypedId))
  const { held, deliver } = holdReplies('chatFetchMessages')
  const loading = dispatch(fetchMessages({ chatTypedId, isInitialFetch: true, skipFetchFromLocal: true }))
  await expect.poll(() => held).toHaveLength(1)
  vi.mocked(fetch).mockRestore()
  const joined = vi.fn()
  onTestFinished(eventBus.addListener(ACTION_CHATS_JOINED, joined).remove)
  await logInByEmail(account.email, PASSWORD, visitor)
  await expect.poll(() => joined).toHaveBeenCalled()
  deliver()
  await loading
  await expect.poll(() => shownIn(chatTypedId)).toEqual(['Hello', '30'])
})
