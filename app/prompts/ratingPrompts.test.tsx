// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { TolvaneApplication } from '../../device/phone/application'
import { installTestDevice } from '../../device/testing'
import { saveNPSSurveyRecord } from '../data/road/recordOperations'
import { createAppStore } from '../shell/createAppStore'
import { storage } from '../store/storage/storage'
import { ONE_DAY_IN_MS } from '../store/vocabulary/limits'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { NPSSurveyDialog } from './NPSSurveyDialog'
import { getShouldShowRateAtStoreDialog } from './rateAtStoreDialog'
import { rateAtStoreDialogAction as rate } from './rateAtStoreDialogAction'

vi.mock('../data/road/recordOperations', { spy: true })

afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

function start() {
  installTestDevice()
  const store = createAppStore()
  render(<TolvaneDialog />)
  return store
}

async function launch() {
  const store = createAppStore()
  await Promise.all([
    store.dispatch(rate.incrementNumberOfAppSessions()),
    store.dispatch(rate.loadMessageSentCount()),
  ])
  return store
}

const title = () => screen.queryByRole('heading')?.textContent
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole('button', { name })))

test.each([
  [10, 5, true, true],
  [9, 5, true, false],
  [10, 4, true, false],
  [10, 5, false, false],
])(
  'after %d launches and %d messages, session started: %s, the card is due: %s',
  async (launches, messages, initialized, isDue) => {
    installTestDevice()
    let store = await launch()
    await Promise.all(
      Array.from({ length: messages }, () => store.dispatch(rate.incrementMessageSentCount())),
    )
    for (let count = 1; count < launches; count++) store = await launch()
    const state = store.getState()
    expect(getShouldShowRateAtStoreDialog({ ...state, privUser: { ...state.privUser, initialized } })).toBe(
      isDue,
    )
  },
)

test.each([
  ['Of course!', 1],
  ['Ask me later', 0],
  ['No thanks', 0],
])('the card starts the counts anew, and "%s" opens the store %d times', async (answer, times) => {
  const store = start()
  const goToAppReview = vi.spyOn(TolvaneApplication, 'goToAppReview')
  await store.dispatch(rate.incrementNumberOfAppSessions())
  await store.dispatch(rate.incrementMessageSentCount())
  await act(async () => store.dispatch(rate.showCustomRateDialog()))
  await press(answer)
  await expect.poll(title).toBeUndefined()
  expect(goToAppReview).toHaveBeenCalledTimes(times)
  expect(store.getState().rateAtStoreDialog).toEqual({ numberOfAppSessions: 0, messageSentCount: 0 })
  expect((await launch()).getState().rateAtStoreDialog).toEqual({
    numberOfAppSessions: 1,
    messageSentCount: 0,
  })
})

test.each([
  [29.9, false],
  [30, true],
])('%d days after an answer the survey shows: %s', async (days, shows) => {
  start()
  await storage.setNPSLastSubmittedDateTimestamp(Date.now() - days * ONE_DAY_IN_MS)
  await act(NPSSurveyDialog.showIfLastSubmitOver30Days)
  expect(title() !== undefined).toBe(shows)
})

test.each<[presses: string[], saved: object[], next?: string]>([
  [['Close'], []],
  [['6', 'Skip'], [{ rating: 6 }]],
  [['9', 'Back', '8', 'Send'], [{ rating: 8, comment: '' }]],
  [['9', 'Back', 'Close'], []],
  [['7', 'Back', '9', 'Skip'], [{ rating: 9 }], 'Love Tolvane?'],
])('the survey answered with %j saves %j and leads to %s', async (presses, saved, next) => {
  start()
  const save = vi
    .mocked(saveNPSSurveyRecord)
    .mockClear()
    .mockReturnValue(() => new Promise(() => {}))
  await act(NPSSurveyDialog.showIfLastSubmitOver30Days)
  for (const name of presses) await press(name)
  await expect.poll(title).toBe(next)
  expect(save.mock.calls.map(([{ rating, comment }]) => ({ rating, comment }))).toEqual(saved)
  expect((await storage.getNPSLastSubmittedDateTimestamp()) !== null).toBe(saved.length > 0)
})
