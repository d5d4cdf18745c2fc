// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { withDoubleTap } from './withDoubleTap'

const Area = withDoubleTap(() => null)

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test.each([
  [[0], ['single at 300']],
  [[0, 299], ['double at 299']],
  [
    [0, 300],
    ['single at 300', 'single at 600'],
  ],
  [
    [0, 200, 200],
    ['double at 200', 'double at 400'],
  ],
])('taps after pauses of %j ms', (pauses, expected) => {
  vi.useFakeTimers()
  const start = Date.now()
  const heard: string[] = []
  const hear = (kind: string) => () => heard.push(`${kind} at ${Date.now() - start}`)
  render(<Area accessibilityLabel="Photo" onPress={hear('single')} onDoubleTap={hear('double')} />)
  for (const pause of pauses) {
    vi.advanceTimersByTime(pause)
    fireEvent.click(screen.getByRole('button'))
  }
  vi.runAllTimers()
  expect(heard).toEqual(expected)
})
