import { beforeEach, expect, test } from 'vitest'
import { installTestDevice } from '../../device/testing'
import { action, asyncAction } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { createAppStore } from './createAppStore'
import { rootReducer } from './rootReducer'

beforeEach(() => installTestDevice().restore)

test('the reset at a mount clears these slices and no other', () => {
  const resetting = [
    'anonymousUser',
    'feed',
    'friends',
    'geolocation',
    'inbox',
    'options',
    'permission',
    'privUser',
    'productList',
    'tolvaneUser',
    'trackEvent',
  ]
  const initial = createAppStore().getState()
  const used = Object.fromEntries(
    Object.entries<object>({ ...initial }).map(([key, slice]) => [key, { ...slice, used: true }]),
  )

  const after = rootReducer({ ...initial, ...used }, action(ActionTypes.STORE_RESET_TO_DEFAULT_STATE))

  const cleared = Object.entries(after).filter(([, slice]) => !('used' in slice))
  expect(cleared.map(([key]) => key).sort()).toEqual(resetting.filter((key) => key in initial))
})

test('an action that no slice knows leaves the very same state', () => {
  const store = createAppStore()
  const before = store.getState()
  store.dispatch({ type: 'nobody:knows' })
  expect(store.getState()).toBe(before)
})

test('a promise reaches the slices as pending, then settled, and its sender gets the outcome', async () => {
  const store = createAppStore()
  const isBusy = () => store.getState().privUser.isRequestingCloseAccount

  const succeeding = store.dispatch(asyncAction(ActionTypes.CLOSE_ACCOUNT, Promise.resolve('closed')))
  expect(isBusy()).toBe(true)
  expect(await succeeding).toBe('closed')
  expect(isBusy()).toBe(false)

  const failure = new Error('refused')
  const failing = store.dispatch(asyncAction(ActionTypes.CLOSE_ACCOUNT, Promise.reject(failure)))
  expect(isBusy()).toBe(true)
  await expect(failing).rejects.toBe(failure)
  expect(isBusy()).toBe(false)
})
