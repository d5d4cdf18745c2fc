import { expect, test, vi } from 'vitest'
import { startAppWithChats } from '../../../testing/app/liveChats'
import { holdReplies } from '../../../testing/app/scriptedBackend'
import { addToChat, begunChat } from '../../../testing/chats'
import { registeredPerson } from '../../../testing/people'
import { loadAndFetchBlockedUsers } from '../../account/me/blocking'
import type { AsyncThunk } from '../../store/action'
import { getTopicMemberTypedIds } from '../../store/entities/entitySelectors'
import { fetchAll } from './itemChat'
import { refreshTopicMembers } from './topicMembers'

type Chat = Awaited<ReturnType<typeof begunChat>>

test.each<[name: string, request: string, load: (chat: Chat) => AsyncThunk<unknown>]>([
  ['chat', 'fetch_item_chat', ({ listing }: Chat) => fetchAll({ productTypedId: listing.id })],
  ['list of blocks', '"block_user"', loadAndFetchBlockedUsers],
])('the news of a block outlasts a %s that was asked for before it', async (_, request, load) => {
  const chat = await begunChat()
  const { dispatch, getState } = await startAppWithChats(chat.buyer)
  const blockedBy = () => getState().privUser.blockedBy
  const { held, deliver } = holdReplies(request)
  const loading = dispatch(load(chat))
  await expect.poll(() => held).toHaveLength(1)
  await chat.seller.call('tolvane:block_user', { tolvane_user_typed_id: chat.buyer.reference.id })
  await expect.poll(blockedBy).toEqual([chat.seller.id])
  deliver()
  await loading
  expect(blockedBy()).toEqual([chat.seller.id])
})

test('whoever joins a chat stays in it when an older list of its members arrives late', async () => {
  const [chat, friend] = await Promise.all([begunChat(), registeredPerson()])
  const { dispatch, getState } = await startAppWithChats(chat.buyer)
  const members = () => getTopicMemberTypedIds(getState(), chat.chatId)
  const { held, deliver } = holdReplies('fetch_topic_members')
  const late = dispatch(refreshTopicMembers(chat.chatId))
  await expect.poll(() => held).toHaveLength(1)
  vi.mocked(fetch).mockRestore()
  await addToChat(chat.seller, chat.chatId, friend)
  await expect.poll(members).toEqual([friend.reference.id])
  deliver()
  await late
  expect(members()).toEqual([friend.reference.id])
})
