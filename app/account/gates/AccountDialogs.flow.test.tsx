// @vitest-environment jsdom

import { cleanup, configure, fireEvent, render, screen } from '@testing-library/react'
import { Provider } from 'react-redux'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { startAppWithSession } from '../../../testing/app/appSession'
import { getMe } from '../../store/currentUser'
import { storage } from '../../store/storage/storage'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { signInOutcome } from '../signIn/signInOutcome'
import { AccountDialogs } from './AccountDialogs'
import { AUTH_LEVEL, type LoginDialogOptions, requireAuth, showLogin, watchParkedActions } from './authGate'

configure({ asyncUtilTimeout: 30_000 })
afterEach(cleanup)

// jsdom cannot play clips.
Object.assign(HTMLMediaElement.prototype, { play: vi.fn(), pause: vi.fn() })

async function startWithDialogs() {
  const app = await startAppWithSession()
  onTestFinished(watchParkedActions(app.store))
  render(
    <Provider store={app.store}>
      <TolvaneDialog>
        <AccountDialogs />
      </TolvaneDialog>
    </Provider>,
  )
  return app
}

const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))

test.each<[LoginDialogOptions, string, number]>([
  [{}, 'Trusted, Safe & Free', 4],
  [{ showSearchAlertSlide: true }, '🎉 Get Free Alerts! 🎉', 5],
  [{ showSearchAlertSlide: true, fromMutualAid: true }, 'Trusted, Safe & Free', 2],
])('the login dialog for %j opens on "%s", one of %i slides', async (options, name, count) => {
  const { dispatch } = await startWithDialogs()
  dispatch(showLogin(options))
  await screen.findByRole('dialog', { name })
  expect(screen.getAllByRole('heading', { hidden: true })).toHaveLength(count)
})

test('who closes the login is no longer invited, and who only changes the way to log in still is', async () => {
  const { dispatch } = await startWithDialogs()
  await storage.setJoinGroupAfterSignup('token')
  dispatch(showLogin())
  await press('Continue with Email')
  dispatch(signInOutcome.cancel())
  await new Promise((resolve) => setTimeout(resolve))
  expect(await storage.getJoinGroupAfterSignup()).toBe('token')
  dispatch(showLogin())
  await press('Close')
  await expect.poll(storage.getJoinGroupAfterSignup).toBeFalsy()
})

test('who declines to log in may chat under a name, though not under a reserved one', async () => {
  const { dispatch, getState, answerAlert } = await startWithDialogs()
  const chat = vi.fn()
  async function tryToChatAs(value: string, typedBefore: string) {
    dispatch(requireAuth({ via: 'chat', minAuthLevel: AUTH_LEVEL.WITH_NAME }, chat))
    await press('Close')
    const field = await screen.findByRole<HTMLInputElement>('textbox')
    expect(field.value).toBe(typedBefore)
    fireEvent.change(field, { target: { value } })
    await press('Start Chat')
    await expect.poll(() => screen.queryByRole('textbox')).toBeNull()
  }

  await tryToChatAs('anonymous user', '')
  await answerAlert('Please fill in your full name')
  expect(chat).not.toHaveBeenCalled()

  await tryToChatAs('Ada Lovelace', 'anonymous user')
  await expect.poll(() => chat.mock.calls).toHaveLength(1)
  expect(getState().privUser).toMatchObject({ loggedIn: false, fullName: 'Ada Lovelace' })
  expect(getMe(getState())?.displayFullName).toBe('Ada L.')
})
