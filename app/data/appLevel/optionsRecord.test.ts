import { beforeEach, expect, test } from 'vitest'
import { makeRecord } from '../../../contract/records'
import { toWire } from '../../../contract/wire/wire'
import { loggedLines } from '../../../device/reports/log'
import { installTestDevice } from '../../../device/testing'
import { replying, scriptBackend, unreachable } from '../../../testing/app/scriptedBackend'
import { createAppStore } from '../../shell/createAppStore'
import { store } from '../../store/currentStore'
import { getNetworkQueue } from '../../store/networkQueue'
import { storage } from '../../store/storage/storage'
import { OptionsRecord } from './optionsRecord'

beforeEach(() => {
  getNetworkQueue().dropCurrentInstance()
  return installTestDevice().restore
})

async function startWith(onServer: Record<string, string>) {
  const records = Object.entries(onServer).map(([key, value]) => makeRecord('options', key, { key, value }))
  scriptBackend(replying(toWire(records)))
  createAppStore()
  await OptionsRecord.init()
  return store.getState().options
}

test('options follow the server at every start, but a drawn A/B case stays for good', async () => {
  const first = await startWith({
    paypalCommission: '7',
    abTestSignupStep: '["b"]',
    personalizedFeedEnabled: 'true',
  })
  expect(first).toMatchObject({
    paypalCommission: '7',
    abTestSignupStep: 'b',
    personalizedFeedEnabled: true,
    tolvanePinnedRatingLimit: 3,
  })

  const second = await startWith({
    paypalCommission: '8',
    abTestSignupStep: '["a"]',
    personalizedFeedEnabled: 'false',
  })
  expect(second).toMatchObject({
    paypalCommission: '8',
    abTestSignupStep: 'b',
    personalizedFeedEnabled: false,
  })
})

test('a simple option is refreshed after the first screen, for the next start', async () => {
  const onServer = { productQueryDistanceInMeters: '8000' }
  await startWith(onServer)
  getNetworkQueue().drain()
  await expect.poll(storage.getProductQueryDistanceInMeters).toBe(8000)
  expect(store.getState().options.productQueryDistanceInMeters).toBe(5000)

  getNetworkQueue().dropCurrentInstance()
  expect((await startWith(onServer)).productQueryDistanceInMeters).toBe(8000)
})

test.each([
  ['tolvanePinnedRatingLimit', '0', 0],
  ['tolvanePinnedRatingLimit', '', 3],
  ['personalizedFeedEnabled', 'false', false],
  ['iapProductPromotionLocations', '[]', []],
])('%s set to "%s" on the server is %j', async (key, onServer, expected) => {
  expect(await startWith({ [key]: onServer })).toHaveProperty(key, expected)
})

test.each([
  ['tolvanePinnedRatingLimit', '{oops', 3],
  ['tolvanePinnedRatingLimit', '"five"', 3],
  ['abTestSignupStep', '[]', 'a'],
  ['iapProductPromotionLocations', '[null]', [expect.anything(), expect.anything()]],
])(
  '%s broken as %s is reported and gives its default, the others their values',
  async (key, value, fallback) => {
    expect(await startWith({ [key]: value, paypalCommission: '7' })).toMatchObject({
      [key]: fallback,
      paypalCommission: '7',
    })
    expect(loggedLines().join()).toContain(key)
  },
)

test('without the server the load fails, and no default takes the place of a case still to be drawn', async () => {
  scriptBackend(unreachable)
  createAppStore()
  await expect(OptionsRecord.init()).rejects.toThrow()
  expect(store.getState().options).toEqual({})
  expect(await storage.getABTestSignupStep()).toBeNull()
})
