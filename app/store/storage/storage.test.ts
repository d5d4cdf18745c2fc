import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { makeRecord } from '../../../contract/records'
import { KeyValueStore } from '../../../device/storage/keyValue'
import { installTestDevice } from '../../../device/testing'
import { PrivUserRecordStore } from './privUserRecordStore'
import { storage } from './storage'

beforeEach(() => installTestDevice().restore)
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each<[key: string, stored: string, read: () => Promise<unknown>, expected: unknown]>([
  ['app_sessions:number', 'many', storage.getNumberOfAppSessions, 0],
  ['profile:filterDistance:key', '-3', storage.getProfileFilterDistance, null],
  ['profile:filterDistance:key', '2.5', storage.getProfileFilterDistance, 2.5],
  ['cameraLastSelectedFlashMode', '0', storage.getCameraLastSelectedFlashMode, 0],
  ['profile:key', '{"_id":"old"}', storage.getProfileId, 'old'],
  ['STORAGE_PERSONALIZED_FEED_ENABLED_OPTION', '"TRUE"', storage.getPersonalizedFeedEnabledOption, true],
  ['video:muted', 'false', storage.getVideoMuted, false],
  ['STORAGE_AB_TEST_RADAR_WITH_FIRST_INSTALL', 'no-radar', storage.getOrAssignAbTestRadar, 'no-radar'],
  [
    'geo_location:cache',
    '{"location":{"lat":1,"lng":2},"cachedAt":"2020-03-07T00:00:00.000Z"}',
    storage.getCachedLastKnownGeolocation,
    { location: { lat: 1, lng: 2 }, cachedAt: new Date('2020-03-07'), source: 'device' },
  ],
])('reads %s holding %s', async (key, stored, read, expected) => {
  await KeyValueStore.setItem(key, stored)
  expect(await read()).toEqual(expected)
})

test('overlapping changes of one key lose nothing', async () => {
  await storage.addProductViewHistory('product/sent', 1, false)
  const sent = await storage.getProductViewHistories()
  await Promise.all([
    storage.setChatboxTextWithTopicId('a', 'Hello'),
    storage.setChatboxTextWithTopicId('b', 'Still there?'),
    storage.setChatboxTextWithTopicId('c', 'Oops'),
    storage.clearChatboxTextWithTopicId('c'),
    storage.addProductViewHistory('product/1', 2, false),
    storage.removeProductHistories(sent),
    storage.addProductViewHistory('product/2', 3, true),
    ...['1.0', '1.1', '1.0'].map(storage.addAppVersionsHistory),
  ])
  expect(await storage.getChatboxTextMap()).toEqual({ a: 'Hello', b: 'Still there?' })
  expect((await storage.getProductViewHistories()).map((view) => view.productTypedId)).toEqual([
    'product/1',
    'product/2',
  ])
  expect(await storage.getAppVersionsHistory()).toEqual(['1.0', '1.1'])
})

test('a retired A/B case is drawn anew, once, also when two ask at the same time', async () => {
  await KeyValueStore.setItem('STORAGE_AB_TEST_RADAR_WITH_FIRST_INSTALL', 'retired')
  vi.spyOn(Math, 'random').mockReturnValueOnce(0.9).mockReturnValueOnce(0.1)
  const cases = await Promise.all([storage.getOrAssignAbTestRadar(), storage.getOrAssignAbTestRadar()])
  expect(cases).toEqual(['no-radar', 'no-radar'])
})

test('a filter distance of 0 keeps the stored one, null removes it', async () => {
  await storage.setProfileFilterDistance(5)
  await storage.setProfileFilterDistance(0)
  expect(await storage.getProfileFilterDistance()).toBe(5)
  await storage.setProfileFilterDistance(null)
  expect(await storage.getProfileFilterDistance()).toBeNull()
})

test('only the newest 2,000 addresses are kept', async () => {
  await storage.setDetailedLocationList(
    Array.from({ length: 2005 }, (_, lat) => ({ geo: { lat, lng: 0 }, detailedLocation: {} })),
  )
  const kept = await storage.getDetailedLocationList()
  expect([kept.length, kept[0]?.geo.lat]).toEqual([2000, 5])
})

test('"asked for today" ends at local midnight', async () => {
  vi.setSystemTime(new Date(2020, 2, 7, 23, 59))
  await storage.markPushNotificationPermissionAskedForNow()
  expect(await storage.getPushNotificationPermissionAskedForToday()).toBe(true)
  vi.setSystemTime(new Date(2020, 2, 8, 0, 1))
  expect(await storage.getPushNotificationPermissionAskedForToday()).toBe(false)
})

test('the private record survives a restart with its dates, until the profile is removed', async () => {
  const record = makeRecord('priv_user', 'ada', {
    is_anonymous: false,
    active_state: 'active',
    login_channels: ['email'],
    pubsub_channel: 'c',
  })
  await PrivUserRecordStore.persistToStorage(record)
  expect(await PrivUserRecordStore.getFromStorage()).toMatchObject(record)
  await storage.removeCurrentProfile()
  expect(await PrivUserRecordStore.getFromStorage()).toBeNull()
})
