import { expect, onTestFinished, test, vi } from 'vitest'
import { installTestDevice } from '../../../device/testing'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getDevicePosition } from '../../store/appLevel/geolocation'
import { eventBus } from '../../store/eventBus'
import { ACTION_NEW_LOCATION_REQUESTED } from '../../store/eventNames'
import { createAppStore } from '../createAppStore'
import { watchLongAbsence } from './longAbsence'

test('only a return after five minutes in the background asks for a new location, and trusts none until then', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const device = installTestDevice()
  const requested = vi.fn()
  onTestFinished(eventBus.addListener(ACTION_NEW_LOCATION_REQUESTED, requested).remove)
  const store = createAppStore()
  onTestFinished(watchLongAbsence(store))
  const point = { location: { lat: 51, lng: 0 }, source: 'device', type: 'fresh' } as const
  store.dispatch(action(ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION, point))

  const requestsAfter = (seconds: number) => {
    device.appState('inactive')
    vi.advanceTimersByTime(60_000)
    device.appState('background')
    vi.advanceTimersByTime(seconds * 1000)
    device.appState('active')
    return [requested.mock.calls.length, Boolean(getDevicePosition(store.getState()))]
  }
  expect([299, 300, 1].map(requestsAfter)).toEqual([
    [0, true],
    [1, false],
    [1, false],
  ])
})
