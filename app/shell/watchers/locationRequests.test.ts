import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { consent } from '../../../device/phone/system/consent'
import { type DeviceScript, installTestDevice } from '../../../device/testing'
import { eventBus, type LocationRequest } from '../../store/eventBus'
import { ACTION_NEW_LOCATION_REQUESTED } from '../../store/eventNames'
import { createAppStore } from '../createAppStore'
import { connectDevice } from '../start/connectDevice'
import { SYSTEM_QUESTION_PATIENCE_MS, watchLocationRequests } from './locationRequests'

const HERE = { lat: 51.5, lng: -0.1 }
const GEOIP = { latitude: 53.4, longitude: -2.2, country_code: 'GB', city: 'Manchester' }
const [ALLOW, REFUSE] = ['Allow', "Don't Allow"]

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function watch(script: DeviceScript, positions: (typeof HERE | { code: number })[] = [HERE]) {
  const device = installTestDevice(
    Object.assign(script, { location: { positions, geoip: GEOIP, countryCode: 'GB' } }),
  )
  connectDevice()
  const store = createAppStore()
  onTestFinished(watchLocationRequests(store, () => {}))
  const callbacks = { onPermissionAsked: vi.fn(), onPermissionGranted: vi.fn() }
  return {
    device,
    async request(request?: LocationRequest, ...buttons: string[]) {
      eventBus.emit(ACTION_NEW_LOCATION_REQUESTED, {}, { ...callbacks, ...request })
      await vi.advanceTimersByTimeAsync(0)
      for (const button of buttons) {
        device.press(button)
        await vi.advanceTimersByTimeAsync(0)
      }
    },
    outcome: () => ({
      source: store.getState().geolocation.source,
      asked: callbacks.onPermissionAsked.mock.calls.length,
      granted: callbacks.onPermissionGranted.mock.calls.length,
      dialogs: device.dialogs().length,
    }),
  }
}

const BY_DEVICE = { source: 'device', asked: 1, granted: 1, dialogs: 0 }
const BY_NETWORK = { source: 'geoip', asked: 1, granted: 0, dialogs: 0 }
const state = (location: NonNullable<DeviceScript['permissions']>['location']) => ({ location })

// biome-ignore format: one case a line
test.each<[string, DeviceScript, LocationRequest, string[], object]>([
  ['granted before', { permissions: state('PERMISSION_GRANTED') }, {}, [], BY_DEVICE],
  ['allowed now', {}, {}, [ALLOW], BY_DEVICE],
  ['refused in the explanation', {}, {}, [REFUSE], BY_NETWORK],
  ['refused for good', { prompts: state('PERMISSION_NEVER_ASK_AGAIN') }, {}, [ALLOW], BY_NETWORK],
  ['denied before', { permissions: state('PERMISSION_DENIED') }, {}, [], BY_NETWORK],
  ['denied before but required, and allowed now', { permissions: state('PERMISSION_DENIED') }, { requireLevel: 'device' }, [ALLOW], BY_DEVICE],
  ['denied before but required, and refused again', { permissions: state('PERMISSION_DENIED') }, { requireLevel: 'device' }, [REFUSE], BY_NETWORK],
  ['denied now and in the reason given', { prompts: state('PERMISSION_DENIED') }, {}, [ALLOW, REFUSE], BY_NETWORK],
  ['blocked', { permissions: state('PERMISSION_NEVER_ASK_AGAIN') }, {}, [], BY_NETWORK],
  ['blocked but required', { permissions: state('PERMISSION_NEVER_ASK_AGAIN') }, { requireLevel: 'device' }, [REFUSE], BY_NETWORK],
])('a request with the permission %s', async (_, script, request, buttons, outcome) => {
  const app = watch(script)
  await app.request(request, ...buttons)
  expect(app.outcome()).toMatchObject(outcome)
})

test('what was allowed only for the last run is asked for once more', async () => {
  const script: DeviceScript = { permissions: state('PERMISSION_GRANTED') }
  const app = watch(script)
  await app.request()
  script.permissions = state('PERMISSION_DENIED')
  await app.request({}, REFUSE)
  await app.request()
  expect(app.outcome()).toEqual({ source: 'geoip', asked: 3, granted: 1, dialogs: 0 })
})

test('requests that come during the question share it', async () => {
  const app = watch({})
  await app.request()
  await app.request({}, ALLOW)
  expect(app.outcome()).toEqual({ ...BY_DEVICE, asked: 2, granted: 2 })
})

test('an ignored question holds nothing up, and its late answer still counts', async () => {
  const app = watch({})
  let allow = () => {}
  consent.ask = () =>
    new Promise((answer) => {
      allow = () => answer('PERMISSION_GRANTED')
    })
  await app.request({}, ALLOW)
  await vi.advanceTimersByTimeAsync(SYSTEM_QUESTION_PATIENCE_MS)
  expect(app.outcome()).toEqual(BY_NETWORK)

  allow()
  await vi.advanceTimersByTimeAsync(0)
  expect(app.outcome()).toEqual(BY_DEVICE)
})

test.each([
  ['that has no position is told of once', 2, 1, 1],
  ['that times out is asked three more times', 3, 4, 0],
])('a device %s, and the network tells the place', async (_, code, reads, dialogs) => {
  const app = watch({ permissions: state('PERMISSION_GRANTED') }, [{ code }])
  await app.request()
  expect(app.device.calls.filter(({ operation }) => operation === 'getCurrentPosition')).toHaveLength(reads)
  expect(app.outcome()).toMatchObject({ source: 'geoip', dialogs })
})

test('whoever tries again in vain goes on without a position', async () => {
  const app = watch({ permissions: state('PERMISSION_GRANTED') }, [{ code: 2 }])
  await app.request({}, 'Try Again')
  expect(app.outcome()).toMatchObject({ source: 'geoip', dialogs: 0 })
})

test('what was refused does not follow from a later permission', async () => {
  const script: DeviceScript = {}
  const app = watch(script)
  await app.request({}, REFUSE)
  script.permissions = state('PERMISSION_GRANTED')
  await app.request()
  expect(app.outcome()).toMatchObject({ asked: 2, granted: 1 })
})
