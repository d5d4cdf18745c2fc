import { expect, test, vi } from 'vitest'
import { KeyValueStore } from '../../../device/storage/keyValue'
import { SessionStore } from '../../../device/storage/session'
import { restartApp, startAppWithSession } from '../../../testing/app/appSession'
import { refusing, scriptBackend, unreachable } from '../../../testing/app/scriptedBackend'
import { backstage, records } from '../../../testing/backstage'
import { anonymousPerson, registeredPerson } from '../../../testing/people'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import { backendClient } from '../../data/road/backendClient'
import type { Dispatch } from '../../store/action'
import { getMe, getMyTypedId, getMyTypelessId, isLoggedIn } from '../../store/currentUser'
import { keptTexts } from '../../store/storage/keptTexts'
import { PrivUserRecordStore } from '../../store/storage/privUserRecordStore'
import { storage } from '../../store/storage/storage'
import { meTolvaneUser } from '../me/meTolvaneUser'
import { _afterLoginWithResponse } from './afterLogin'
import { logout, onUserCacheCorrupted } from './logout'
import { initUser, isSessionLost } from './session'

const failureOf = (start: Promise<void>) =>
  start.then(
    () => expect.unreachable(),
    (failure: unknown) => failure,
  )

test('the first start makes an anonymous person, and the next one is the same person', async () => {
  const { getState } = await startAppWithSession()
  expect(isLoggedIn(getState())).toBe(false)
  expect(getMe(getState())?.display_full_name).toBe('Anonymous User')

  const next = restartApp()
  await next.dispatch(initUser())
  expect(getMyTypedId(next.getState())).toBe(getMyTypedId(getState()))
  expect(next.getState().privUser.isLoadedFromRemote).toBe(true)
})

test.each([
  ['a dropped connection', unreachable],
  ['a failing server', refusing(0, '')],
])('%s at the start wipes nothing, and the next try succeeds', async (_, answer) => {
  const person = await registeredPerson()
  const { device } = await startAppWithSession({ as: person })
  const { dispatch, getState } = restartApp()
  scriptBackend(answer)

  expect(isSessionLost(await failureOf(dispatch(initUser())))).toBe(false)
  expect(device.dialogs()).toEqual([])
  expect(getState().privUser).toMatchObject({ _id: person.id, loggedIn: true, isLoadedFromRemote: false })
  expect(await SessionStore.load()).toMatchObject({ accessToken: person.token })

  vi.mocked(fetch).mockRestore()
  await dispatch(initUser())
  expect(getState().privUser).toMatchObject({ _id: person.id, isLoadedFromRemote: true })
})

test.each(['refused', 'missing'])('a %s token wipes the device, once for two requests', async (kind) => {
  const person = await registeredPerson()
  const { device, answerAlert } = await startAppWithSession({ as: person })
  await KeyValueStore.setItem('draft', 'private')
  await (kind === 'refused' ? person.logOut() : backendClient.clearSession())
  const { dispatch, getState } = restartApp()
  expect(isSessionLost(await failureOf(dispatch(initUser())))).toBe(true)

  const restart = vi.fn(() => dispatch(initUser()))
  dispatch(onUserCacheCorrupted(restart))
  dispatch(onUserCacheCorrupted(restart))
  await answerAlert('problem with your local cache')
  expect(device.dialogs()).toEqual([])

  await expect.poll(() => restart.mock.settledResults).toEqual([{ type: 'fulfilled' }])
  expect(getState().privUser).toMatchObject({ loggedIn: false, isLoadedFromRemote: true })
  expect(await KeyValueStore.getItem('draft')).toBeNull()
  expect(await PrivUserRecordStore.getFromStorage()).toMatchObject({ is_anonymous: true })
})

test('what somebody was writing when the back end ended their session waits for them alone', async () => {
  const person = await registeredPerson()
  const { dispatch, answerAlert } = await startAppWithSession({ as: person })
  await keptTexts.keep('topic/1', 'Is it still')
  await LocalDatabase.saveRecord({ _recordType: 'message', _id: 'unsent', hasError: true })
  const wiped = new Promise<void>((resolve) => void dispatch(onUserCacheCorrupted(resolve)))
  await answerAlert('problem with your local cache')
  await wiped

  const written = async () => [
    await keptTexts.all(),
    (await LocalDatabase.loadRecords({ recordType: 'message' })).length,
  ]
  const logIn = async ({ id }: { id: string }) =>
    dispatch(_afterLoginWithResponse(await backstage.openSession(id)))
  await logIn(await registeredPerson())
  expect(await written()).toEqual([{}, 0])
  await logIn(person)
  expect(await written()).toEqual([{ 'topic/1': 'Is it still' }, 1])
})

test.each([
  ['a refused token', onUserCacheCorrupted],
  ['a logout', (then: () => void) => (dispatch: Dispatch) => dispatch(logout()).then(then)],
])('%s in an old tab joins the login of another tab, and wipes nothing of it', async (_, leave) => {
  const [before, now] = await Promise.all([registeredPerson(), registeredPerson()])
  const { device, dispatch, getState } = await startAppWithSession({ as: before })
  await before.logOut()
  await SessionStore.save({ accessToken: String(now.token), userId: now.id })
  await storage.setProfileId(now.reference.id)
  await KeyValueStore.setItem('draft', 'private')

  await new Promise<void>((left) => dispatch(leave(() => left())))
  await dispatch(initUser())
  expect([getMyTypelessId(getState()), backendClient.accessToken]).toEqual([now.id, now.token])
  expect(await SessionStore.load()).toEqual({ accessToken: now.token, userId: now.id })
  expect(await KeyValueStore.getItem('draft')).toBe('private')
  expect(device.dialogs()).toEqual([])
})

test('an anonymous person who is gone is replaced without a word', async () => {
  const person = await anonymousPerson()
  await records.delete(person.login.priv_user)
  const { getState, device } = await startAppWithSession({ as: person })

  expect(getMyTypelessId(getState())).not.toBe(person.id)
  expect(await storage.getProfileId()).toBe(getMyTypedId(getState()))
  expect(meTolvaneUser.id).toBe(getMyTypedId(getState()))
  expect(device.dialogs()).toEqual([])
})

test('two requests for an anonymous session make one person', async () => {
  const { dispatch } = await startAppWithSession()
  await backendClient.clearSession()
  const sessionChanged = vi.fn()
  const watch = backendClient.addSessionListener(sessionChanged)
  await Promise.all([dispatch(initUser(true)), dispatch(initUser(true))])
  watch.remove()
  expect(sessionChanged).toHaveBeenCalledOnce()
})

test('a tab that is opened together with another one joins its anonymous person', async () => {
  const other = await anonymousPerson()
  const { dispatch, getState } = await startAppWithSession()
  await backendClient.clearSession()
  const starting = dispatch(initUser(true))
  await SessionStore.save({ accessToken: String(other.token), userId: other.id })
  await starting
  expect([getMyTypelessId(getState()), backendClient.accessToken]).toEqual([other.id, other.token])
})

test('an anonymous session that comes late does not undo a login', async () => {
  const person = await registeredPerson()
  const { dispatch, getState } = await startAppWithSession()
  await Promise.all([dispatch(initUser(true)), dispatch(_afterLoginWithResponse(person.login))])
  expect([getMyTypelessId(getState()), backendClient.accessToken]).toEqual([person.id, person.token])
})
