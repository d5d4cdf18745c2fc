import { afterEach, expect, test, vi } from 'vitest'
import type { PrivUser } from '../../../contract/people/peopleRecords'
import { makeRecord } from '../../../contract/records'
import { IntercomModule } from '../../../device/reports/tracking'
import { installTestDevice } from '../../../device/testing'
import { createAppStore } from '../../shell/createAppStore'
import { action, asyncAction } from '../action'
import { ActionTypes } from '../actionTypes'
import { formatPriceForEventTracking, targetFacebook, targetSkygear } from './eventTracking'
import {
  bypassCheckingTagEvent,
  initEventTracking,
  tagABTestCase,
  tagEvent,
  tagScreen,
} from './trackEventAction'

afterEach(() => vi.restoreAllMocks())

function setUp(fields: Partial<PrivUser> = {}) {
  const device = installTestDevice()
  const { dispatch } = createAppStore()
  const privUserRecord = makeRecord('priv_user', 'ada', {
    is_anonymous: false,
    active_state: 'active',
    login_channels: [],
    pubsub_channel: 'c',
    ...fields,
  })
  async function getReady() {
    dispatch(action(ActionTypes.UPDATE_PRIV_USER, { privUserRecord, isLoadedFromRemote: true }))
    dispatch(action(ActionTypes.FETCHED_GPS_COUNTRY_CODE))
    dispatch(action(ActionTypes.FETCHED_GEO_IP))
    await dispatch(initEventTracking())
  }
  const callsNaming = (name: string) => device.calls.filter((call) => call.arguments[0] === name)
  const sinksOf = (name: string) => callsNaming(name).map((call) => call.facility)
  const sentTo = (sink: string, name: string) =>
    callsNaming(name).find((call) => call.facility === sink)?.arguments[1]
  return { dispatch, getReady, sinksOf, sentTo }
}

test('an early event waits, then leaves once, with the place and the person known by then', async () => {
  const { dispatch, getReady, sinksOf, sentTo } = setUp()
  dispatch(tagEvent('Early', { liked: true, note: null, user_id: 'forged' }))
  dispatch(action(ActionTypes.UPDATE_GEO_IP, { countryCode: 'HK', city: 'Kowloon' }))
  expect(sinksOf('Early')).toEqual([])

  await getReady()
  dispatch(tagEvent('Later'))

  expect(sinksOf('Early')).toEqual(['IntercomModule', 'FacebookModule', 'SkygearModule', 'FirebaseAnalytics'])
  expect(sentTo('SkygearModule', 'Early')).toEqual({
    liked: true,
    note: null,
    user_id: 'ada',
    tln_country: 'HK',
    tln_city: 'Kowloon',
  })
  expect(sentTo('FacebookModule', 'Early')).toMatchObject({ liked: 1, note: 'unspecified' })
})

test.each([
  [
    'an opt-out',
    { track_facebook: false },
    tagEvent('E', {}, targetFacebook | targetSkygear),
    ['SkygearModule'],
  ],
  ['an internal user', { is_internal_user: true }, tagEvent('E'), []],
  ['a screen view', {}, tagScreen('E'), ['IntercomModule']],
  ['an A/B exposure', {}, tagABTestCase('E'), ['SkygearModule']],
])('the sinks reached for %s, whether it waited or not', async (_case, fields, tag, sinks) => {
  const { dispatch, getReady, sinksOf } = setUp(fields)
  dispatch(tag)
  await getReady()
  dispatch(tag)
  expect(sinksOf('E')).toEqual([...sinks, ...sinks])
})

test('a sink that is switched off learns neither who I am nor what goes past the queue', async () => {
  const { dispatch, getReady, sinksOf } = setUp({ track_facebook: false, track_intercom: false })
  await getReady()
  dispatch(bypassCheckingTagEvent('Stuck'))
  expect(sinksOf('ada')).toEqual(['BranchModule'])
  expect(sinksOf('Stuck')).toEqual(['BranchModule', 'SkygearModule', 'FirebaseAnalytics'])
})

test('what waits at a logout does not leave under the next person', async () => {
  const { dispatch, getReady, sinksOf } = setUp()
  dispatch(tagEvent('Theirs'))
  await dispatch(asyncAction(ActionTypes.LOGOUT, Promise.resolve()))
  await getReady()
  expect(sinksOf('Theirs')).toEqual([])
})

test('a sink that throws stops neither the others nor the sender', async () => {
  const { dispatch, getReady, sinksOf } = setUp()
  await getReady()
  vi.spyOn(IntercomModule, 'trackEvent').mockImplementation(() => JSON.parse('{'))
  dispatch(tagEvent('E'))
  expect(sinksOf('E')).toEqual(['FacebookModule', 'SkygearModule', 'FirebaseAnalytics'])
})

test('the support chat learns the name in its parts', async () => {
  const { getReady, sentTo } = setUp({ fullName: 'Ada King Lovelace' })
  await getReady()
  expect(sentTo('IntercomModule', 'ada')).toEqual({
    userId: 'ada',
    name: 'Ada King Lovelace',
    custom_attributes: { firstName: 'Ada', lastName: 'King' },
  })
})

test.each([
  [4.99, '< 5'],
  [5, '5 - 9.99'],
  [9.999, '5 - 9.99'],
  ['12', '10 - 19.99'],
  [499.99, '300 - 499.99'],
  [500, '>= 500'],
  ['free', undefined],
])('the price %s is reported as %s', (price, bucket) => {
  expect(formatPriceForEventTracking(price)).toBe(bucket)
})
