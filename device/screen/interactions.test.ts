import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installTestDevice } from '../testing'
import { beginInteraction, runAfterInteractions, setDeadline } from './interactions'

beforeEach(() => {
  vi.useFakeTimers()
  installTestDevice()
})
afterEach(() => vi.useRealTimers())

test('work waits for every interaction, and one left open ends by itself', () => {
  const work = vi.fn()
  const end = beginInteraction()
  beginInteraction()
  runAfterInteractions(work)
  end()
  end()
  vi.advanceTimersByTime(1999)
  expect(work).not.toHaveBeenCalled()
  vi.advanceTimersByTime(10)
  expect(work).toHaveBeenCalledOnce()
})

test('work that is cancelled or fails does not hold up the rest', async () => {
  const cancelled = vi.fn()
  runAfterInteractions(cancelled).cancel()
  const results = Promise.allSettled([
    runAfterInteractions(() => JSON.parse('{')),
    runAfterInteractions(() => 7),
  ])
  vi.runAllTimers()
  expect(await results).toMatchObject([{ status: 'rejected' }, { value: 7 }])
  expect(cancelled).not.toHaveBeenCalled()
})

test('other events get their turn once the deadline has passed', () => {
  const order: string[] = []
  setDeadline(1000)
  runAfterInteractions(() => vi.setSystemTime(Date.now() + 1500))
  runAfterInteractions(() => order.push('work'))
  setTimeout(() => order.push('event'))
  vi.runAllTimers()
  expect(order).toEqual(['event', 'work'])
})
