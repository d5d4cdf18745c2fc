import { expect, onTestFinished, test, vi } from 'vitest'
import { ErrorCode } from '../../../contract/wire/errors'
import { RealmModule } from '../../../device/storage/realm'
import { ownAddress } from '../../../testing/accounts'
import { startAppWithSession } from '../../../testing/app/appSession'
import { scriptBackend, unreachable } from '../../../testing/app/scriptedBackend'
import { records } from '../../../testing/backstage'
import { outboxOf, registeredPerson } from '../../../testing/people'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import { backendClient } from '../../data/road/backendClient'
import { recordQuery } from '../../data/road/recordQuery'
import { connectionFailure } from '../../data/road/requestFailure'
import { viewedAProduct } from '../../feeds/history/historyAction'
import { getCurrentTab } from '../../navigation/navigation'
import { changeTab } from '../../navigation/navigationAction'
import { watchViewHistory } from '../../shell/watchers/viewHistory'
import { getMyTypedId, getMyTypelessId, isLoggedIn } from '../../store/currentUser'
import { keptTexts } from '../../store/storage/keptTexts'
import { storage } from '../../store/storage/storage'
import { crashReporter } from '../../store/tracking/crashReporter'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { meTolvaneUser } from '../me/meTolvaneUser'
import { handleUpdateUserOrUpsertUserResponse } from '../me/ownRecords'
import { closeAccount, confirmCloseAccount, deactivate, logout } from './logout'

async function signedIn(details?: Parameters<typeof registeredPerson>[0]) {
  const person = await registeredPerson(details)
  const app = await startAppWithSession({ as: person })
  await LocalDatabase.init()
  await LocalDatabase.saveSkygearRecord(person.login.tolvane_user)
  await keptTexts.keep('topic', 'a private draft')
  return { ...app, person }
}

const keptOnDevice = async () => ({
  records: (await LocalDatabase.loadSkygearRecord(recordQuery('tolvane_user'))).length,
  draft: await keptTexts.get('topic'),
})

test('a logout leaves nothing of the account, and a new anonymous person on the feed', async () => {
  const { person, dispatch, getState } = await signedIn({ profile: { shop_name: "Robin's" } })
  dispatch(changeTab(PAGE_NAMES.INBOX_PAGE))
  await dispatch(logout())

  await expect(person.call('tolvane:get_myself')).rejects.toMatchObject({
    code: ErrorCode.AccessTokenNotAccepted,
  })
  expect(await keptOnDevice()).toEqual({ records: 0, draft: null })
  expect(await storage.getFilterEndPrice()).toBe(9999)
  expect(meTolvaneUser.fields.shop_name).toBeFalsy()
  expect(getState().privUser).toMatchObject({ loggedIn: false, isLoadedFromRemote: true })
  expect(await storage.getProfileId()).toBe(getMyTypedId(getState()))
  expect(getCurrentTab(getState())).toBe(PAGE_NAMES.FEED_PAGE)
  await expect(dispatch(logout())).rejects.toThrow('Cannot logout a non logged in user')

  // The reply to an update that was still under way at the logout.
  await dispatch(handleUpdateUserOrUpsertUserResponse(person.login))
  expect(isLoggedIn(getState())).toBe(false)
})

test('listing views are sent before a logout, and never count for the next person', async () => {
  const { person, store, dispatch, getState } = await signedIn()
  onTestFinished(watchViewHistory(store))
  onTestFinished(() => void vi.restoreAllMocks())
  const lambda = vi.spyOn(backendClient, 'lambda')
  dispatch(viewedAProduct(`product/${crypto.randomUUID()}`, false))
  await dispatch(logout())

  const sends = lambda.mock.calls.filter(([name]) => name === 'tolvane:saveProductViewHistory_v2')
  expect(new Set(sends.map(([, , call]) => call?.accessToken))).toEqual(new Set([person.token]))
  expect(getState().viewHistory.products).toEqual([])
  expect(await storage.getProductViewHistories()).toEqual([])
})

test('a logout that does not reach the server keeps everything', async () => {
  const { person, dispatch, getState } = await signedIn()
  scriptBackend(unreachable)
  await expect(dispatch(logout())).rejects.toThrow()

  expect(getState().privUser).toMatchObject({ _id: person.id, loggedIn: true, isLoggingOut: false })
  expect(backendClient.accessToken).toBe(person.token)
  expect(await keptOnDevice()).toEqual({ records: 1, draft: 'a private draft' })
})

test('two requests for a logout make one', async () => {
  const { dispatch, device } = await signedIn()
  await Promise.all([dispatch(logout()), dispatch(logout())])
  expect(device.calls.filter(({ operation }) => operation === 'deleteAllObjects')).toHaveLength(1)
})

test('a part of the wipe that fails is reported, and does not stop the rest', async () => {
  const { dispatch, getState } = await signedIn()
  onTestFinished(() => void vi.restoreAllMocks())
  vi.spyOn(RealmModule, 'deleteAllObjects').mockRejectedValue(new Error('The disk is full'))
  const report = vi.spyOn(crashReporter, 'captureExceptionWithLineTag')
  await dispatch(logout())

  expect(report.mock.calls.map(([error]) => String(error))).toEqual(['Error: The disk is full'])
  expect(await keptOnDevice()).toEqual({ records: 1, draft: null })
  expect(getState().privUser).toMatchObject({ loggedIn: false, isLoadedFromRemote: true })
})

test('when the connection drops right after the logout, the anonymous session can be tried again', async () => {
  const { dispatch, getState, answerAlert } = await signedIn()
  const lambda = vi.spyOn(backendClient, 'lambda').mockRejectedValue(connectionFailure('Gone'))
  await dispatch(logout())
  expect(getMyTypelessId(getState())).toBeNull()

  lambda.mockRestore()
  await answerAlert('internet connection')
  await expect.poll(() => getMyTypelessId(getState())).not.toBeNull()
})

test.each([
  ['deactivated', deactivate],
  ['closed', confirmCloseAccount],
])('an account that is %s is logged out', async (state, leave) => {
  const { person, dispatch, getState } = await signedIn()
  await dispatch(leave())

  expect(await records.get('priv_user', person.id)).toMatchObject({ active_state: state })
  expect(getState().privUser).toMatchObject({
    loggedIn: false,
    isDeactivating: false,
    isRequestingCloseAccount: false,
  })
})

test('asking to close an account sends the link and keeps the session', async () => {
  const email = ownAddress()
  const { dispatch, getState } = await signedIn({ account: { email } })
  await dispatch(closeAccount())

  await expect.poll(async () => (await outboxOf(email))[0]?.text).toContain('/close-account/')
  expect(getState().privUser).toMatchObject({ loggedIn: true, isRequestingCloseAccount: false })
})
