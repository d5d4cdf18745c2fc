import { expect, onTestFinished, test, vi } from 'vitest'
import { installTestDevice } from '../../../device/testing'
import { eventBus } from '../../store/eventBus'
import { ACTION_NEW_LOCATION_REQUESTED } from '../../store/eventNames'
import { createAppStore } from '../createAppStore'
import { watchLongAbsence } from './longAbsence'

test('only a return after five minutes in the background asks for a new location', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const device = installTestDevice()
  const requested = vi.fn()
  onTestFinished(eventBus.addListener(ACTION_NEW_LOCATION_REQUESTED, requested).remove)
  onTestFinished(watchLongAbsence(createAppStore()))

  const requestsAfter = (seconds: number) => {
    device.appState('inactive')
    vi.advanceTimersByTime(60_000)
    device.appState('background')
    vi.advanceTimersByTime(seconds * 1000)
    device.appState('active')
    return requested.mock.calls.length
  }
  expect([299, 300, 1].map(requestsAfter)).toEqual([0, 1, 1])
})
