import { expect, test } from 'vitest'
import { axisTicks } from './axisTicks'
import { dateRangeText, tickDates, tickLabel } from './viewRanges'

const daysFrom = (first: string, length: number) =>
  Array.from({ length }, (_, day) => ({
    date: new Date(Date.parse(first) + day * 86_400_000).toISOString().slice(0, 10),
    count: 0,
  }))

test.each([
  [30, 5, ['20 Feb', '25', '01 Mar', '06', '11', '16', '20']],
  [10, 5, ['20 Feb', '25', '29']],
  [11, 5, ['20 Feb', '25', '01 Mar']],
])('%d days with a tick every %d', (length, step, labels) => {
  const ticks = tickDates(daysFrom('2024-02-20', length), step)
  expect(ticks.map((date, index) => tickLabel(date, ticks[index - 1]))).toEqual(labels)
})

test.each([
  ['2024-03-05', 0, ''],
  ['2024-03-05', 1, '05 Mar 2024'],
  ['2024-03-05', 91, '05 Mar - 03 Jun 2024'],
  ['2023-12-28', 7, '28 Dec 2023 - 03 Jan 2024'],
])('from %s, %d days read "%s"', (first, length, text) => {
  expect(dateRangeText(daysFrom(first, length))).toBe(text)
})

test.each([
  [0, [0, 20, 40, 60, 80, 100]],
  [1, [0, 1]],
  [7, [0, 2, 4, 6, 8]],
  [26, [0, 10, 20, 30]],
  [1234, [0, 500, 1000, 1500]],
])('the axis for values up to %d', (highest, ticks) => {
  expect(axisTicks([0, highest])).toEqual(ticks)
})
