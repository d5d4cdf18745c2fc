import { expect, onTestFinished, test, vi } from 'vitest'
import { ErrorCode } from '../../../contract/wire/errors'
import { uuid } from '../../../device/core/ids'
import { saveFile } from '../../../device/storage/files'
import { codeSentTo, emailPerson, ownAddress, ownNumber, standInReturn } from '../../../testing/accounts'
import { startAppWithSession } from '../../../testing/app/appSession'
import { intercept, unreachable } from '../../../testing/app/scriptedBackend'
import { backendOrigin, registeredPerson } from '../../../testing/people'
import { backendClient } from '../../data/road/backendClient'
import { getCurrentRoute } from '../../navigation/navigation'
import type { AsyncThunk } from '../../store/action'
import { getMe, getMyTypelessId, isLoggedIn } from '../../store/currentUser'
import { storage } from '../../store/storage/storage'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { requireAuth, watchParkedActions } from '../gates/authGate'
import { meTolvaneUser } from '../me/meTolvaneUser'
import { updateWithAttributes } from '../me/ownRecords'
import { _afterLoginWithResponse, isReactivationPending, type LoginResult } from '../session/afterLogin'
import { deactivate, logout } from '../session/logout'
import { logInWithEmail, login, signUp, signUpWithEmail } from './login'
import { createSignUpUserPayload } from './signUpProfile'
import { loginWithApple, loginWithFacebook, loginWithGoogle } from './socialLogin'

const download = async (url: string) => (await fetch(url)).blob()
const takePhoto = async () =>
  saveFile(await download(`${backendOrigin()}/signin/photo/1`), { name: 'me.jpg' })

/** An anonymous person who has just tapped something that needs an account. */
async function stoppedAtGate(script?: Parameters<typeof startAppWithSession>[0]) {
  const app = await startAppWithSession(script)
  onTestFinished(watchParkedActions(app.store))
  const parked = vi.fn(() => getMyTypelessId(app.getState()))
  app.dispatch(requireAuth({ via: 'test' }, parked))
  return { ...app, parked }
}

const logInByPhone =
  (username: string): AsyncThunk<LoginResult> =>
  async (dispatch) => {
    await dispatch(signUp(username, '44'))
    return dispatch(login(uuid(), { country_code: '44', username, password: await codeSentTo(username) }))
  }

test('a code whose answer was lost logs in when it is sent again', async () => {
  const { dispatch, getState } = await startAppWithSession()
  const username = ownNumber()
  await dispatch(signUp(username, '44'))
  const password = await codeSentTo(username)
  const callId = uuid()
  const logIn = () => dispatch(login(callId, { country_code: '44', username, password }))
  const letThrough = intercept('login_v2', (request, send) => send().then(() => unreachable(request)))
  await expect(logIn()).rejects.toThrow()
  letThrough()
  await logIn()
  expect(isLoggedIn(getState())).toBe(true)
})

test('somebody signs up by phone, makes a profile, logs out and comes back', async () => {
  const { dispatch, getState } = await startAppWithSession()
  await storage.setBranchChannelCampaignAndTags({ campaign: 'spring', channel: null, campaignTags: null })
  const number = ownNumber()
  const first = await dispatch(logInByPhone(number))
  expect([first.isNewUser, isLoggedIn(getState()), meTolvaneUser.isProfileFinished()]).toEqual([
    true,
    true,
    false,
  ])

  const details = { fullName: 'Ada Lovelace', profilePic: await takePhoto(), profilePicSelected: true }
  await dispatch(updateWithAttributes(await dispatch(createSignUpUserPayload(details))))
  await dispatch(logout())
  expect(meTolvaneUser.isProfileFinished()).toBe(false)

  expect((await dispatch(logInByPhone(number))).isNewUser).toBe(false)
  expect(meTolvaneUser.isProfileFinished()).toBe(true)
  expect(getMe(getState())).toMatchObject({
    _id: first.privUser._id,
    display_full_name: 'Ada L.',
    campaign: 'spring',
  })
})

test('somebody signs up by e-mail, sees the tapped action go on, deactivates and returns', async () => {
  const { dispatch, getState, parked } = await stoppedAtGate()
  const credentials = { email: ownAddress(), password: 'correct horse' }
  await dispatch(signUpWithEmail({ ...credentials, fullName: 'Ada Lovelace', profilePic: await takePhoto() }))
  const me = getMyTypelessId(getState())
  expect(meTolvaneUser.isProfileFinished()).toBe(true)
  await expect.poll(() => parked.mock.results).toEqual([{ type: 'return', value: me }])

  await dispatch(deactivate())
  await expect(dispatch(logInWithEmail({ ...credentials, password: 'wrong horse' }))).rejects.toMatchObject({
    error: { code: ErrorCode.WrongCredentials },
  })
  expect(isLoggedIn(getState())).toBe(false)

  await dispatch(logInWithEmail(credentials))
  expect(getState().privUser).toMatchObject({ _id: me, loggedIn: true, activeState: 'active' })
})

test('a reactivation that waits for its confirmation leaves the session as it was', async () => {
  const { dispatch, getState, answerAlert } = await startAppWithSession()
  const { accessToken } = backendClient
  const reply = {
    ...(await registeredPerson()).login,
    reactivate_confirmation_sent: true,
    reactivate_confirmation_sending_channel: 'sms' as const,
  }
  await expect(dispatch(_afterLoginWithResponse(reply))).rejects.toSatisfy(isReactivationPending)
  await answerAlert('We have sent you a SMS')
  expect([backendClient.accessToken, isLoggedIn(getState())]).toEqual([accessToken, false])
})

/** Fills in the page of the stand-in provider. `photoOf` says what the address of the picture gives. */
function atProvider(photoOf: (url: string) => Promise<Blob | undefined> = download) {
  const email = ownAddress()
  const downloads: Record<string, Blob> = {}
  async function visit(url: string) {
    const end = await standInReturn(url, { name: 'Ada Lovelace', email, verified: 'on' })
    const photoUrl = new URL(end).searchParams.get('photo')
    const photo = photoUrl && (await photoOf(photoUrl))
    if (photo) downloads[photoUrl] = photo
    return end
  }
  return { visit, files: { downloads } }
}

test.each([
  ['Facebook', loginWithFacebook],
  ['Google', loginWithGoogle],
])('%s fills a new profile and leaves a known one alone', async (_, logIn) => {
  const { dispatch, getState, parked } = await stoppedAtGate(atProvider())
  await dispatch(logIn())
  expect(getMe(getState())?.display_full_name).toBe('Ada L.')
  expect(meTolvaneUser.isProfileFinished()).toBe(true)
  await expect.poll(() => parked).toHaveBeenCalledOnce()

  await dispatch(updateWithAttributes({ fullName: 'Ada King' }))
  await dispatch(logout())
  await dispatch(logIn())
  expect(getState().privUser).toMatchObject({ fullName: 'Ada King', isLogginInWithSocial: false })
})

test.each([
  ['cannot be downloaded', undefined],
  ['is no picture', new Blob(['<html>'])],
])("a provider's picture that %s is left out", async (_, photo) => {
  const { dispatch, getState, device, parked } = await stoppedAtGate(atProvider(async () => photo))
  await dispatch(loginWithGoogle())
  expect(getMe(getState())?.display_full_name).toBe('Ada L.')
  expect(getMe(getState())?.profilePic).toBeFalsy()
  expect(device.dialogs()).toEqual([])
  await expect.poll(() => parked).toHaveBeenCalledOnce()
})

test.each([
  ['a reserved name goes on to its profile', undefined, PAGE_NAMES.CREATE_PROFILE_PAGE],
  ['the address of an account goes on to its login', emailPerson, PAGE_NAMES.EMAIL_LOGIN_PAGE],
])('a newcomer whose provider gives %s', async (_, makeOwner, routeName) => {
  const email = (await makeOwner?.())?.email ?? ''
  const form = { name: 'Tolvane Support', email }
  const { dispatch, getState } = await stoppedAtGate({ visit: (url) => standInReturn(url, form) })
  await dispatch(loginWithFacebook())
  expect(getCurrentRoute(getState())).toMatchObject({ routeName, params: email ? { takenEmail: email } : {} })
  expect(getState().authPendingAction.pendingActions).toHaveLength(1)
})

test('a new Apple account goes on to the create-profile page, and the tapped action waits', async () => {
  const { dispatch, getState } = await stoppedAtGate({ os: 'ios', ...atProvider() })
  await dispatch(loginWithApple())
  expect(getCurrentRoute(getState())).toMatchObject({
    routeName: PAGE_NAMES.CREATE_PROFILE_PAGE,
    params: { signUpChannel: 'apple', fullName: 'Ada Lovelace' },
  })
  expect(getState().authPendingAction.pendingActions).toHaveLength(1)
})

test.each([
  ['Facebook', loginWithFacebook],
  ['Google', loginWithGoogle],
  ['Apple', loginWithApple],
])('a sign-in that is cancelled at %s changes nothing', async (_, logIn) => {
  const { dispatch, getState } = await startAppWithSession()
  const loggingIn = dispatch(logIn())
  expect(getState().privUser.isLogginInWithSocial).toBe(true)
  await expect(loggingIn).rejects.toThrow()
  expect(getState().privUser).toMatchObject({ loggedIn: false, isLogginInWithSocial: false })
})
