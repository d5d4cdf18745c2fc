import { renderToStaticMarkup } from 'react-dom/server'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { makeRecord, type RecordFields } from '../../../contract/records'
import { installTestDevice } from '../../../device/testing'
import { createAppStore } from '../../shell/createAppStore'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { eventBus } from '../../store/eventBus'
import { ACTION_USER_LOGIN, ACTION_USER_LOGIN_CANCELLED } from '../../store/eventNames'
import { DIALOG_STEP_INTERVAL } from '../../store/vocabulary/limits'
import {
  AUTH_LEVEL,
  LOGIN_DIALOG_REQUESTED,
  NAME_DIALOG_REQUESTED,
  requireAuth,
  watchParkedActions,
} from './authGate'
import { withAuth } from './withAuth'

type Account = Partial<RecordFields['priv_user']>

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function setUp(account: Account = { is_anonymous: true }) {
  const device = installTestDevice()
  const store = createAppStore()
  const [loginDialog, nameDialog] = [vi.fn(), vi.fn()]
  const subscriptions = [
    eventBus.addListener(LOGIN_DIALOG_REQUESTED, loginDialog),
    eventBus.addListener(NAME_DIALOG_REQUESTED, nameDialog),
  ]
  const stop = watchParkedActions(store)
  onTestFinished(() => {
    stop()
    for (const subscription of subscriptions) subscription.remove()
    device.restore()
  })

  function become(fields: Account) {
    const privUserRecord = makeRecord('priv_user', 'me', {
      is_anonymous: false,
      active_state: 'active',
      login_channels: [],
      pubsub_channel: '',
      ...fields,
    })
    store.dispatch(action(ActionTypes.UPDATE_PRIV_USER, { privUserRecord, isLoadedFromRemote: true }))
  }
  become(account)
  return {
    store,
    loginDialog,
    nameDialog,
    logIn(fields: Account = {}) {
      become(fields)
      eventBus.emit(ACTION_USER_LOGIN)
    },
    cancelLogin() {
      eventBus.emit(ACTION_USER_LOGIN_CANCELLED)
      loginDialog.mock.lastCall?.[0].onCancel?.()
    },
  }
}

test.each([
  [{}, undefined, true],
  [{ is_anonymous: true, fullName: 'Ada' }, AUTH_LEVEL.WITH_NAME, true],
  [{ is_anonymous: true, fullName: 'Ada' }, undefined, false],
  [{ is_anonymous: true }, AUTH_LEVEL.WITH_NAME, false],
  [{ is_anonymous: true }, AUTH_LEVEL.ANONYMOUS, false],
])('%j passes the level %s: %s', (account, minAuthLevel, passes) => {
  const { store, loginDialog } = setUp(account)
  const run = vi.fn()
  store.dispatch(requireAuth({ via: 'test', minAuthLevel }, run))
  expect([run.mock.calls.length, loginDialog.mock.calls.length]).toEqual(passes ? [1, 0] : [0, 1])
})

test('parked actions run once after the login, in the order in which they were stopped', () => {
  const { store, logIn } = setUp()
  const ran: string[] = []
  store.dispatch(requireAuth({ via: 'test' }, () => ran.push('like')))
  store.dispatch(requireAuth({ via: 'test', shouldResumeAction: false }, () => ran.push('sell')))
  store.dispatch(requireAuth({ via: 'test' }, () => ran.push('follow')))
  logIn()
  logIn()
  vi.runAllTimers()
  expect(ran).toEqual(['like', 'follow'])
})

test.each(['cancelled', 'suspended'])('a %s login drops what was parked', (outcome) => {
  const { store, logIn, cancelLogin } = setUp()
  const run = vi.fn()
  store.dispatch(requireAuth({ via: 'test' }, run))
  if (outcome === 'cancelled') cancelLogin()
  else logIn({ active_state: 'suspended' })
  vi.runAllTimers()
  logIn()
  vi.runAllTimers()
  expect(run).not.toHaveBeenCalled()
})

test('a login that has ended before its screens have closed runs nothing for the next anonymous person', () => {
  const { store, logIn } = setUp()
  const run = vi.fn()
  store.dispatch(requireAuth({ via: 'test' }, run))
  logIn({ active_state: 'suspended' })
  logIn({ is_anonymous: true })
  vi.runAllTimers()
  expect(run).not.toHaveBeenCalled()
})

test('where a name is enough, a cancelled login leads to the name dialog and the action survives', () => {
  const { store, logIn, cancelLogin, nameDialog } = setUp()
  const run = vi.fn()
  store.dispatch(requireAuth({ via: 'test', minAuthLevel: AUTH_LEVEL.WITH_NAME }, run))
  cancelLogin()
  expect(nameDialog).not.toHaveBeenCalled()
  vi.advanceTimersByTime(DIALOG_STEP_INTERVAL)
  expect(nameDialog).toHaveBeenCalledOnce()

  logIn({ is_anonymous: true, fullName: 'Ada' })
  vi.runAllTimers()
  expect(run).toHaveBeenCalledOnce()
})

test("a gated control keeps its arguments for after the login, and never sees the gate's properties", () => {
  const { logIn, loginDialog } = setUp()
  const control = vi.fn((_props: { onChoose(choice: string): void; label: string }) => null)
  const Gated = withAuth('onChoose', control)
  const onChoose = vi.fn()
  renderToStaticMarkup(<Gated via="picker" label="Colour" onChoose={onChoose} />)
  const props = control.mock.lastCall?.[0]
  expect(props).toEqual({ label: 'Colour', onChoose: expect.any(Function) })

  props?.onChoose('red')
  expect(loginDialog).toHaveBeenCalledWith(expect.anything(), 'picker')
  logIn()
  vi.runAllTimers()
  expect(onChoose.mock.calls).toEqual([['red']])
})
