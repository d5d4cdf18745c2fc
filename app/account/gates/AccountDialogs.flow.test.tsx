// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { startAppWithSession } from '../../../testing/appSession'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { AccountDialogs } from './AccountDialogs'
import { AUTH_LEVEL, type LoginDialogOptions, requireAuth, showLogin, watchParkedActions } from './authGate'

afterEach(cleanup)

async function startWithDialogs() {
  const app = await startAppWithSession()
  onTestFinished(watchParkedActions(app.store))
  render(
    <TolvaneDialog>
      <AccountDialogs />
    </TolvaneDialog>,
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

test('who declines to log in may chat under a name, though not under a reserved one', async () => {
  const { dispatch, getState, answerAlert } = await startWithDialogs()
  const chat = vi.fn()
  dispatch(requireAuth({ via: 'chat', minAuthLevel: AUTH_LEVEL.WITH_NAME }, chat))
  await press('Close')

  const name = await screen.findByRole('textbox')
  fireEvent.change(name, { target: { value: 'anonymous user' } })
  await press('Start Chat')
  await answerAlert('Please fill in your full name')
  expect(chat).not.toHaveBeenCalled()

  fireEvent.change(name, { target: { value: 'Ada Lovelace' } })
  await press('Start Chat')
  await expect.poll(() => chat.mock.calls).toHaveLength(1)
  expect(getState().privUser).toMatchObject({ loggedIn: false, fullName: 'Ada Lovelace' })
})
