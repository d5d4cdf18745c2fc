import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { timeHelper } from './timeHelper'

// Times without a zone are local, as the helper's are.
const NOW = new Date('2021-03-05T16:07')
beforeAll(() => vi.setSystemTime(NOW))
afterAll(() => vi.useRealTimers())

test.each([
  ['getHumanReadableTimeAgo', '2021-03-05T16:06:30', '30s ago'],
  ['getHumanReadableTimeAgo', '2021-03-05T16:06', '1m ago'],
  ['getHumanReadableTimeAgo', '2021-03-04T17:00', '23h ago'],
  ['getHumanReadableTimeAgo', '2021-03-08T18:00', '3d left'],
  ['getHumanReadableTimeAgo', '2021-01-01T12:00', '2m ago'],
  ['getHumanReadableTimeAgo', '2020-01-01T12:00', '1y ago'],
  ['isToday', '2021-03-05T00:00', true],
  ['isToday', '2021-03-04T23:59', false],
  ['isADayFromNow', '2021-03-04T16:07', true],
  ['isADayFromNow', '2021-03-04T16:08', false],
  ['isWithinOneWeekOld', '2021-02-26T00:01', true],
  ['isWithinOneWeekOld', '2021-02-25T23:59', false],
  ['timeFromNowInMinute', '2021-03-05T16:05:30', 1.5],
  ['daysRemaining', '2021-03-05T20:00', 1],
  ['daysRemaining', '2021-03-07T04:07', 2],
  ['daysRemaining', '2021-03-04T15:07', 0],
  ['getDetailedTimeLeft', '2021-03-06T18:10:04.900', { days: 1, hours: 2, minutes: 3, seconds: 4 }],
  ['getDate', '2021-03-05T12:00', '5 Mar 2021'],
  ['getFormattedGroupMuteTime', '2021-03-05T00:30', '05/03/2021 12:30 am'],
  ['getProductPromotionEndsString', '2021-03-05T12:00', 'Fri, 5 Mar 2021'],
] as const)('%s of %s is %j', (operation, time, answer) => {
  expect(timeHelper[operation](new Date(time))).toEqual(answer)
})

test('counts in calendar days from now', () => {
  expect(timeHelper.getProductPromotionPlanEndsString(30)).toBe('Sun, 4 Apr 2021')
  const lastWeek = timeHelper.getDateBefore(7)
  expect([6, 7].map((days) => timeHelper.isTodayAfter(lastWeek, days))).toEqual([true, false])
})
