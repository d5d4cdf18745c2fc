import { expect, test, vi } from 'vitest'
import { TolvaneApplication } from '../phone/application'
import { installTestDevice } from '../testing'
import { deliver, TolvanePushNotificationModule as Push } from './push'
import { KeyUnreadMessageCount, TolvaneKeyValueStoreModule } from './unreadCount'

test.each([
  ['android', 'active', { topic_id: 'open' }, { shown: 0, banners: 0, unread: null }],
  ['android', 'active', { topic_id: 'other' }, { shown: 1, banners: 0, unread: null }],
  ['ios', 'active', { topic_id: 'other' }, { shown: 0, banners: 1, unread: null }],
  ['android', 'background', { topic_id: 'open' }, { shown: 1, banners: 0, unread: 1 }],
  ['ios', 'background', {}, { shown: 1, banners: 0, unread: null }],
] as const)('on %s, %s, a push with %o', async (os, state, data, expected) => {
  const device = installTestDevice({ os })
  const banner = vi.fn()
  Push.addListener('notification', banner)
  TolvaneApplication.setActiveChatTypedId('topic/open')
  device.appState(state)
  await deliver({ alert: 'Hello', data })
  expect({
    shown: device.notifications.shown.length,
    banners: banner.mock.calls.length,
    unread: await TolvaneKeyValueStoreModule.getNonnegativeInt(KeyUnreadMessageCount),
  }).toEqual(expected)
})

test('the notifications on show end with the count of unread messages', async () => {
  const device = installTestDevice({ os: 'android' })
  device.appState('background')
  await deliver({ alert: 'Hello', data: {} })
  expect(device.notifications.shown).toHaveLength(1)
  await TolvaneKeyValueStoreModule.setNonnegativeInt(KeyUnreadMessageCount, 0)
  expect(device.notifications.shown).toEqual([])
})

test('without Web Push the token names the installation and stays the same', async () => {
  installTestDevice()
  const tokens: string[] = []
  Push.addListener(Push.EVENT_REMOTE_NOTIFICATIONS_REGISTERED, ({ deviceToken }) => tokens.push(deviceToken))
  await Promise.all([Push.requestDeviceToken(), Push.requestDeviceToken()])
  expect(tokens).toEqual([expect.stringMatching(/^events:.+/), tokens[0]])
})
