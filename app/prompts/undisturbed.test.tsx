// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { makeRecord, type RecordOf } from '../../contract/records'
import { installTestDevice } from '../../device/testing'
import { LOGIN_DIALOG_REQUESTED } from '../account/gates/authGate'
import { pop, push } from '../navigation/navigationAction'
import { searchAlertAction } from '../search/alerts/searchAlertAction'
import { createAppStore } from '../shell/createAppStore'
import { action, type Thunk } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { eventBus } from '../store/eventBus'
import { DIALOG_STEP_INTERVAL } from '../store/vocabulary/limits'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { NPSSurveyDialog } from './NPSSurveyDialog'
import { showCustomRateDialog } from './rateAtStoreDialogAction'
import { whenUndisturbed } from './undisturbed'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const show = (text: string) => void TolvaneDialog.show({ renderDialog: () => <p>{text}</p> })
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const shown = () => screen.queryByRole('dialog')?.textContent

const PROMPTS: [name: string, text: string, prompt: Thunk<unknown>][] = [
  ['offer of an account', 'login', searchAlertAction.showLoginDelayed()],
  ['rate card', 'Love Tolvane', showCustomRateDialog()],
  ['survey', 'recommend', NPSSurveyDialog.showIfLastSubmitOver30Days],
]

test.each(PROMPTS)(
  'the %s waits for the open dialog, and for the one that it leads to',
  async (_, text, prompt) => {
    vi.useFakeTimers()
    installTestDevice()
    const { dispatch } = createAppStore()
    render(<TolvaneDialog />)
    onTestFinished(eventBus.addListener(LOGIN_DIALOG_REQUESTED, () => show('login')).remove)

    await act(async () => show('mine'))
    dispatch(prompt)
    await pass(5000)
    expect(shown()).toBe('mine')

    void TolvaneDialog.dismiss()
    setTimeout(show, DIALOG_STEP_INTERVAL, 'my next')
    await pass(5000)
    expect(shown()).toBe('my next')

    void TolvaneDialog.dismiss()
    await pass(5000)
    expect(shown()).toContain(text)
  },
)

test('the offer of an account waits for the end of a chat', async () => {
  vi.useFakeTimers()
  installTestDevice()
  const { dispatch } = createAppStore()
  const offered = vi.fn()
  dispatch(push('ITEM_CHAT_PAGE', { productTypedId: 'product/any' }))
  dispatch(searchAlertAction.showLoginDelayed(offered))
  await pass(5000)
  expect(offered).not.toHaveBeenCalled()
  dispatch(pop())
  await pass(1000)
  expect(offered).toHaveBeenCalledOnce()
})

test.each([
  ['a visitor who logs in', true],
  ['an account that makes way for another', false],
])('what has waited for %s happens: %s', async (_, wasVisitor) => {
  vi.useFakeTimers()
  installTestDevice()
  const { dispatch } = createAppStore()
  const become = (id: string, is_anonymous: boolean) => {
    const privUserRecord = makeRecord('priv_user', id, { is_anonymous } as RecordOf<'priv_user'>)
    dispatch(action(ActionTypes.UPDATE_PRIV_USER, { privUserRecord, isLoadedFromRemote: true }))
  }
  become('first', wasVisitor)
  render(<TolvaneDialog />)
  await act(async () => show('login'))
  const work = vi.fn()
  void whenUndisturbed(work)
  await pass(1000)
  become('second', false)
  void TolvaneDialog.dismiss()
  await pass(2000)
  expect(work).toHaveBeenCalledTimes(wasVisitor ? 1 : 0)
})
