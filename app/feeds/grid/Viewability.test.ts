import { expect, onTestFinished, test, vi } from 'vitest'
import { Viewability } from './Viewability'

test('a cell counts once it has stayed in view for the whole time, and only changes are reported', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const reports: number[][] = []
  const viewability = new Viewability(500, (paths) => reports.push(paths.map(({ item }) => item)))
  const show = (items: number[], milliseconds: number) => {
    viewability.see(items.map((item) => ({ section: 0, item })))
    vi.advanceTimersByTime(milliseconds)
  }

  show([0, 1], 300)
  show([1, 2], 199)
  expect(reports).toEqual([])
  show([1, 2], 1000)
  show([1, 2], 1000)
  expect(reports).toEqual([[1], [1, 2]])

  viewability.forget()
  show([1, 2], 500)
  expect(reports).toHaveLength(3)
})
