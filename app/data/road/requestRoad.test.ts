import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { asset } from '../../../contract/values'
import { installTestDevice } from '../../../device/testing'
import {
  type Answer,
  refusing,
  replying,
  scriptBackend,
  unreachable,
} from '../../../testing/app/scriptedBackend'
import { createAppStore } from '../../shell/createAppStore'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { alertAction } from '../../store/alerts/alertAction'
import { store } from '../../store/currentStore'
import { skygearLambdaAction, uploadAssetAction } from './backendActions'
import { backendClient, REQUEST_TIME_LIMIT_MS } from './backendClient'
import { isConnectionFailure, RequestFailure } from './requestFailure'
import type { RequestOptions } from './requestRoad'
import { alertUnlessTold } from './telling'

const OFFLINE = { mfKeyContent: 'app.alert.content.device_offline' }
const MAINTENANCE = { mfKeyContent: 'app.alert.content.server_maintenance' }

let alerts: Parameters<typeof alertAction.ok>[0][]

beforeEach(async () => {
  vi.useFakeTimers()
  installTestDevice()
  createAppStore()
  await backendClient.setSession({ access_token: 'token-of-ann', user_id: 'ann' })
  alerts = []
  vi.spyOn(alertAction, 'ok').mockImplementation((alert) => () => void alerts.push(alert))
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** Gives the reply or the failure. */
const like = (options?: RequestOptions): Promise<unknown> =>
  store.dispatch(skygearLambdaAction('tolvane:likeProduct', ['bike'], options)).catch((failure) => failure)

async function afterAllAttempts<Outcome>(running: Promise<Outcome>) {
  await vi.advanceTimersByTimeAsync(4 * REQUEST_TIME_LIMIT_MS)
  return running
}

const goOffline = () => store.dispatch(action(ActionTypes.APP_SYNC_NET_INFO, { connectivityType: 'none' }))

test('a call is repeated after 500 ms under its own id, and a late success raises no alert', async () => {
  const requests = scriptBackend(unreachable, refusing(10000, ''), replying({ done: true }))
  const running = like()
  await vi.advanceTimersByTimeAsync(499)
  expect(requests).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(requests).toHaveLength(2)
  expect(await afterAllAttempts(running)).toEqual({ done: true })
  await afterAllAttempts(like())

  const [first, second, third, next] = requests.map(({ headers }) => headers.get('X-Call-Id'))
  expect([second, third]).toEqual([first, first])
  expect(next).not.toBe(first)
  expect(alerts).toEqual([])
})

test('a repeat does not go out under the token of whoever logged in meanwhile', async () => {
  const requests = scriptBackend(unreachable, replying({}))
  const running = like()
  await backendClient.setSession({ access_token: 'token-of-bob', user_id: 'bob' })
  await afterAllAttempts(running)
  expect(requests.map(({ headers }) => headers.get('Authorization'))).toEqual(
    Array(2).fill('Bearer token-of-ann'),
  )
})

test('the failure of a call whose session has ended meanwhile raises no alert', async () => {
  scriptBackend(unreachable)
  const running = like()
  await backendClient.clearSession()
  expect(await afterAllAttempts(running)).toBeInstanceOf(RequestFailure)
  expect(alerts).toEqual([])
})

const neverAnswering: Answer = ({ signal }) =>
  new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)))

const tooBusy = () => Response.json({ error: { code: 20011, message: 'Try again soon' } }, { status: 503 })

const gatewayReport = () => Response.json({ error: { code: 503, message: 'No upstream' } }, { status: 503 })

test.each<[string, Answer, attempts: number, object[]]>([
  ['a broken connection', unreachable, 3, [OFFLINE]],
  ['an answer that never comes', neverAnswering, 3, [OFFLINE]],
  ['a refusal', refusing(10003, 'not allowed'), 1, []],
  ['a refusal because it is too busy', tooBusy, 3, [{ preformattedTitle: 'Try again soon' }]],
  [
    'a sentence for the person',
    refusing(20011, 'Not here, sorry'),
    1,
    [{ preformattedTitle: 'Not here, sorry' }],
  ],
  ['an error without a message', refusing(20011, ''), 3, [MAINTENANCE]],
  ["a proxy's error page", () => new Response('<h1>Bad gateway</h1>', { status: 502 }), 3, [MAINTENANCE]],
  ["a gateway's report in the back end's shape", gatewayReport, 3, [MAINTENANCE]],
  ["a hotel's login page", () => new Response('<h1>Welcome</h1>'), 3, [MAINTENANCE]],
])('%s: attempts %i, and the alert that fits', async (_, answer, attempts, expected) => {
  const requests = scriptBackend(answer)
  expect(await afterAllAttempts(like({ suppressErrorAlert: true }))).toBeInstanceOf(RequestFailure)
  expect(requests).toHaveLength(attempts)
  expect(alerts).toEqual([])
  expect(store.getState().trackEvent.events).toEqual([])

  expect(await afterAllAttempts(like())).toBeInstanceOf(RequestFailure)
  expect(alerts).toMatchObject(expected)
  expect(store.getState().trackEvent.events).toHaveLength(expected.includes(MAINTENANCE) ? 1 : 0)
})

const OWN = { mfKeyContent: 'page.new_group.alert.cannot_create_group' } as const

test.each<[string, Answer, object]>([
  ['a broken connection', unreachable, OFFLINE],
  ['a sentence for the person', refusing(20011, 'Not here'), { preformattedTitle: 'Not here' }],
  ['a refusal in terms of its own', refusing(10003, 'not allowed'), OWN],
])('of %s the person is told once, by the road or by whoever asked', async (_, answer, expected) => {
  scriptBackend(answer)
  const failure = await afterAllAttempts(like())
  for (let time = 0; time < 2; time++) store.dispatch(alertUnlessTold(failure, OWN))
  expect(alerts).toMatchObject([expected])

  alerts[0]?.callback?.()
  const unheard = await afterAllAttempts(like({ suppressErrorAlert: true }))
  store.dispatch(alertUnlessTold(unheard, OWN))
  expect(alerts).toMatchObject([expected, expected])
})

test('of a photo that has left the device whoever sends it tells', async () => {
  const photo = asset({ name: 'lamp.jpg', url: 'file:///gone.jpg', contentType: 'image/jpeg' })
  const failure = await afterAllAttempts(store.dispatch(uploadAssetAction(photo)).catch((reason) => reason))
  expect(alerts).toEqual([])
  store.dispatch(alertUnlessTold(failure, OWN))
  expect(alerts).toMatchObject([OWN])
})

test('offline, calls fail at once and share one alert, which may show again from its own callback', async () => {
  const requests = scriptBackend(replying({}))
  goOffline()
  const [tryAgain, unheard] = [vi.fn(like), vi.fn()]
  const failures = await Promise.all([
    like({ errorAlertCallback: tryAgain }),
    like({ errorAlertCallback: unheard }),
  ])
  expect(failures.map(isConnectionFailure)).toEqual([true, true])
  expect(requests).toEqual([])
  expect(alerts).toMatchObject([OFFLINE])

  alerts[0]?.callback?.()
  expect(alerts).toMatchObject([OFFLINE, OFFLINE])
  expect(unheard).not.toHaveBeenCalled()
})

test('sentences for the person are not held back by one another', async () => {
  scriptBackend(refusing(20011, 'Not today'))
  await afterAllAttempts(Promise.all([like(), like()]))
  expect(alerts).toHaveLength(2)
  expect(store.getState().app.isAPIErrorAlertShowing).toBe(false)
})
