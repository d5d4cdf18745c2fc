import { expect, onTestFinished, test, vi } from 'vitest'
import { PermissionModule } from '../../../device/phone/permissions'
import { installTestDevice } from '../../../device/testing'
import { backendClient } from '../../data/road/backendClient'
import { pubsub } from '../../data/road/pubsub'
import { createAppStore } from '../createAppStore'
import { watchPushToken } from './pushToken'

test('a token that did not reach the back end is told again once the connection is back', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  installTestDevice()
  const registering = vi.spyOn(backendClient, 'registerDevice').mockRejectedValue(new Error('lost'))
  const reconnecting = vi.spyOn(pubsub, 'addReconnectListener')
  onTestFinished(watchPushToken(createAppStore()))
  async function triesAfter(event: () => unknown) {
    registering.mockClear()
    await event()
    await vi.advanceTimersByTimeAsync(5000)
    return registering.mock.calls.length
  }
  const reconnect = () => reconnecting.mock.calls[0]?.[0]()

  expect(await triesAfter(PermissionModule.refreshPushNotificationToken)).toBe(3)
  registering.mockResolvedValue()
  expect([await triesAfter(reconnect), await triesAfter(reconnect)]).toEqual([1, 0])
})
