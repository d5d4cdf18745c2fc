// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { Provider } from 'react-redux'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { BOOST_NEARBY, STATUS_SOLD } from '../../contract/listings/listingRecords'
import { makeRecord, type RecordOf } from '../../contract/records'
import { geoPoint, reference } from '../../contract/values'
import { toWire } from '../../contract/wire/wire'
import { installTestDevice } from '../../device/testing'
import { refusing, replying, scriptBackend } from '../../testing/app/scriptedBackend'
import { sampleProduct } from '../../testing/sampleRecords'
import { backendClient } from '../data/road/backendClient'
import { learnServerTime } from '../data/road/serverClock'
import { calculateDistanceInMeter } from '../i18n/distance'
import { createAppStore } from '../shell/createAppStore'
import { action } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { optionsUpdate } from '../store/appLevel/options'
import { updateEntities } from '../store/entities/entityActions'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { BoostedCountdownButton } from './BoostedCountdownButton'
import { remindOfBoosts } from './boostReminder'
import { timeLeftText } from './Countdown'
import { getCanBoostNow } from './productPromotion'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const productTypedId = 'product/p'
const [centre, border] = [
  { lat: 52.5, lng: 13.4 },
  { lat: 52.52, lng: 13.4 },
]

const plan = makeRecord('product_promotion_plan', 'plan', {
  days: 3,
  type: BOOST_NEARBY,
  price: 2.5,
  currency: 'GBP',
  price_per_day: 0.831,
  plan_order: 1,
})
const tiers = replying(toWire({ tiers: [{ type: 'near', plans: [plan] }], eligible: true }))

const boostFor = (seconds: number) =>
  makeRecord('product_promotion', 'boost', {
    product: reference('product', 'p'),
    plan: reference('product_promotion_plan', 'plan'),
    type: BOOST_NEARBY,
    expiry_date: new Date(Date.now() + seconds * 1000),
  })

function start(listing: Partial<RecordOf<'product'>> = {}, account: Partial<RecordOf<'priv_user'>> = {}) {
  vi.useFakeTimers({ now: new Date('2030-01-01T12:00:00Z') })
  const device = installTestDevice()
  const store = createAppStore()
  const privUserRecord = makeRecord('priv_user', 'me', account as RecordOf<'priv_user'>)
  store.dispatch(action(ActionTypes.UPDATE_PRIV_USER, { privUserRecord, isLoadedFromRemote: true }))
  store.dispatch(
    optionsUpdate({
      iapProductPromotionLocations: [{ ...centre, radius: calculateDistanceInMeter(centre, border) }],
    }),
  )
  store.dispatch(updateEntities([sampleProduct('p', { geo: geoPoint(border), ...listing }, 'me')]))
  render(
    <Provider store={store}>
      <TolvaneDialog>
        <BoostedCountdownButton productTypedId={productTypedId} />
      </TolvaneDialog>
    </Provider>,
  )
  return { ...store, device }
}

const wait = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1000))

async function press(name: string, times = 1) {
  const button = screen.getByRole('button', { name })
  act(() => {
    for (let count = 0; count < times; count++) fireEvent.click(button)
  })
  await wait(3)
}

const beyond = { geo: geoPoint({ lat: 52.5201, lng: 13.4 }) }

test.each([
  ['on the border', {}, {}, true],
  ['beyond it', beyond, {}, false],
  ['beyond it, by somebody who may boost anywhere', beyond, { allow_boost_anywhere: true }, true],
  ['of somebody else', { owner: reference('tolvane_user', 'other') }, { allow_boost_anywhere: true }, false],
  ['that is sold', { product_status: STATUS_SOLD }, {}, false],
])('a listing %s', (_, listing, account, canBoost) => {
  expect(getCanBoostNow(start(listing, account).getState(), productTypedId)).toBe(canBoost)
})

test('the countdown names two parts, and gives way to the boost button when the time is over', async () => {
  const { dispatch } = start()
  expect(timeLeftText(boostFor(86_400 + 185).expiry_date)).toBe('1 DAY 3 MINUTES')
  act(() => void dispatch(updateEntities([boostFor(2)])))
  await wait(1)
  screen.getByRole('button', { name: /^Boosted! ?1 SECOND$/ })
  await wait(1)
  expect(screen.getByRole('button').textContent).toBe('Boost')
})

test('the owner of what is sold while its boost runs sees how long it lasts, and is offered no other', async () => {
  const { dispatch } = start({ product_status: STATUS_SOLD })
  act(() => void dispatch(updateEntities([boostFor(2)])))
  screen.getByRole('button', { name: /^Boosted!/ })
  await wait(2)
  expect(screen.queryByRole('button')).toBeNull()
})

test('a boost ends by the clock of the back end, however far behind that of the device is', async () => {
  const { dispatch } = start()
  act(() => void dispatch(updateEntities([boostFor(3600)])))
  await wait(1)
  screen.getByRole('button', { name: /^Boosted!/ })

  const later = new Date(Date.now() + 7_200_000).toUTCString()
  scriptBackend(() => Response.json({ result: {} }, { headers: { Date: later } }))
  onTestFinished(() => learnServerTime(new Date().toUTCString(), Date.now()))
  await backendClient.call('fn')
  await wait(1)
  expect(screen.getByRole('button').textContent).toBe('Boost')
})

test('a failed look-up is tried again, two presses buy once, and a purchase that failed keeps its name', async () => {
  start()
  scriptBackend(refusing(20_011, 'Not now'))
  await press('Boost')
  expect(screen.queryByRole('dialog')).toBeNull()
  scriptBackend(tiers)
  await press('Boost')

  const lost = scriptBackend(refusing(20_011, 'Not now'))
  await press('Boost Now')
  const bought = scriptBackend(replying(toWire({ product_promotion: boostFor(3600) })))
  await press('Boost Now', 2)
  expect(bought.map(({ body }) => body)).toEqual([lost[0]?.body])
  expect(lost[0]?.body).toMatchObject({ args: [{ plan_typed_id: plan.id, purchase_id: expect.any(String) }] })
  expect(screen.getByRole('button').textContent).toMatch(/^Boosted!59 MINUTES/)
})

test('whoever declines is reminded after staying away, once', async () => {
  const { getState, device } = start()
  for (const { remove } of remindOfBoosts(getState)) onTestFinished(remove)
  const { scheduled } = device.notifications
  scriptBackend(tiers)
  await press('Boost')
  await press('Close')

  device.appState('background')
  expect([...scheduled.values()]).toMatchObject([
    {
      body: expect.stringMatching(/'Bicycle'.*£0\.84 per day/),
      afterMs: 600_000,
      data: { tolvane_product_id: 'p' },
    },
  ])
  device.appState('active')
  expect(scheduled.size).toBe(0)

  device.appState('background')
  expect(scheduled.size).toBe(1)
  await wait(600)
  scheduled.clear()
  device.appState('active')
  device.appState('background')
  expect(scheduled.size).toBe(0)
})
