// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { installTestDevice } from '../../device/testing'
import { LOGIN_DIALOG_REQUESTED } from '../account/gates/authGate'
import { searchAlertAction } from '../search/alerts/searchAlertAction'
import { createAppStore } from '../shell/createAppStore'
import type { Thunk } from '../store/action'
import { eventBus } from '../store/eventBus'
import { DIALOG_STEP_INTERVAL } from '../store/vocabulary/limits'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { NPSSurveyDialog } from './NPSSurveyDialog'
import { showCustomRateDialog } from './rateAtStoreDialogAction'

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
