import { beforeEach, expect, test } from 'vitest'
import { KeyUnreadMessageCount, TolvaneKeyValueStoreModule as Unread } from '../notifications/unreadCount'
import { installTestDevice } from '../testing'
import { readFile, saveFile } from './files'
import { KeyValueStore } from './keyValue'
import { SessionStore } from './session'

const session = { accessToken: 'secret-token', userId: 'ann' }

beforeEach(() => installTestDevice().restore)

test('overlapping updates lose nothing, even around one that fails', async () => {
  const append = (letter: string) => KeyValueStore.update('word', (text) => (text ?? '') + letter)
  const failing = () =>
    KeyValueStore.update('word', () => {
      throw new Error('no')
    })
  await Promise.allSettled([append('a'), failing(), append('b'), append('c')])
  expect(await KeyValueStore.getItem('word')).toBe('abc')
})

test('clearing takes an update that is under way, and leaves the session alone', async () => {
  await SessionStore.save(session)
  await Promise.all([KeyValueStore.update('draft', () => 'text'), KeyValueStore.clear()])
  expect(await KeyValueStore.getItem('draft')).toBeNull()
  expect(await SessionStore.load()).toEqual(session)
})

test('ending the session leaves nothing for the next person, and its token is never listed', async () => {
  const device = installTestDevice()
  await SessionStore.save(session)
  await Unread.setNonnegativeInt(KeyUnreadMessageCount, 3)
  const file = await saveFile(new Blob(['photo']), { name: 'me.jpg' })

  await SessionStore.clear()

  expect(await SessionStore.load()).toBeNull()
  expect(await Unread.getNonnegativeInt(KeyUnreadMessageCount)).toBe(0)
  await expect(readFile(file.url)).rejects.toThrow()
  expect(JSON.stringify(device.calls)).not.toContain(session.accessToken)
})
