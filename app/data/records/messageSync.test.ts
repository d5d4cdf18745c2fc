import { expect, it } from 'vitest'
import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import { type TypedId, typed, typeless } from '../../../contract/values'
import { action, fulfilled, type PlainAction } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getKnownLastMessageItem, getMessageItems, messageSync } from './messageSync'

const after = (...actions: PlainAction[]) => ({
  messageSync: actions.reduce(messageSync, messageSync(undefined, { type: 'start' })),
})
const add = (chatTypedId: TypedId<ChatRecordType>, times: Record<string, number>) =>
  action(ActionTypes.MESSAGE_SYNC_ADD_MESSAGES, {
    chatTypedId,
    messages: Object.entries(times).map(([id, time]) => ({
      id: typed('message', id),
      createdAt: new Date(time),
    })),
  })
const ids = (state: ReturnType<typeof after>, chat: TypedId<'topic'>) =>
  getMessageItems(state, chat)
    .map(({ id }) => typeless(id))
    .join('')

it('lists each message once, newest first, and moves one whose time the server corrected', () => {
  const state = after(add('topic/1', { a: 1, c: 3, b: 2 }), add('topic/1', { a: 4 }))
  expect(ids(state, 'topic/1')).toBe('acb')
  expect(getKnownLastMessageItem(state, 'topic/1')).toEqual({ id: 'message/b', sortKey: 2 })
})

it('hands the messages of a temporary chat to the real one', () => {
  const state = after(
    add('temp_topic/1', { a: 1, c: 3 }),
    add('topic/1', { b: 2 }),
    action(ActionTypes.MESSAGE_SYNC_MERGE_MESSAGES, {
      fromChatTypedId: 'temp_topic/1',
      toChatTypedId: 'topic/1',
    }),
    action(ActionTypes.MESSAGE_SYNC_REMOVE_MESSAGE, { chatTypedId: 'topic/1', message: { id: 'message/c' } }),
  )
  expect([ids(state, 'temp_topic/1'), ids(state, 'topic/1')]).toEqual(['ca', 'ba'])
})

it('stacks the open chats and forgets everything at logout', () => {
  const open = (chatTypedId: TypedId<ChatRecordType>) =>
    action(ActionTypes.MESSAGE_SYNC_PUSH_ACTIVE_CHAT, { chatTypedId })
  const actions = [
    add('topic/a', { a: 1 }),
    open('topic/a'),
    open('topic/a'),
    open('topic/b'),
    action(ActionTypes.MESSAGE_SYNC_POP_ACTIVE_CHAT),
  ]
  expect(after(...actions).messageSync.activeChatTypedIds).toEqual(['topic/a'])
  expect(after(...actions, { type: fulfilled(ActionTypes.LOGOUT) })).toEqual(after())
})
