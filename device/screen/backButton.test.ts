import { expect, onTestFinished, test, vi } from 'vitest'
import { signals } from '../phone/system/signals'
import { installTestDevice } from '../testing'
import { BackButton } from './backButton'

test('two quick presses go back once, and neither leaves the app', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  installTestDevice()
  const watch = vi.spyOn(signals, 'watchBackButton')
  const screens = ['listing', 'feed']
  BackButton.addListener(() => screens.shift() !== undefined)
  const press = (afterMs: number) => {
    vi.advanceTimersByTime(afterMs)
    return watch.mock.lastCall?.[0]()
  }
  expect([press(0), press(200), screens]).toEqual([true, true, ['feed']])
  expect([press(200), press(200), press(200)]).toEqual([true, true, false])
})
