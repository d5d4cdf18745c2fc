import dayjs, { type Dayjs } from 'dayjs'

type Time = Date | Dayjs | number | string

const DEFAULT_DATE = 'D MMM YYYY'
const PROMOTION_END = 'ddd, D MMM YYYY'
const MUTED_UNTIL = 'DD/MM/YYYY h:mm a'

const SPAN_UNITS = ['year', 'month', 'day', 'hour', 'minute'] as const

/** The span between two times in whole units of the largest that fits, such as "3d". */
function compactSpan(earlier: Dayjs, later: Dayjs): string {
  const unit = SPAN_UNITS.find((candidate) => later.diff(earlier, candidate) >= 1) ?? 'second'
  return `${later.diff(earlier, unit)}${unit.charAt(0)}`
}

/** Questions and texts about times, all in the device's local time and in English. */
export const timeHelper = {
  currentTime: (): Dayjs => dayjs(),
  getDateBefore: (days: number): Dayjs => dayjs().subtract(days, 'day'),

  isToday: (time: Time) => dayjs().isSame(time, 'day'),
  isSameYear: (time: Time) => dayjs().isSame(time, 'year'),
  /** Whether a whole day has passed since. */
  isADayFromNow: (time: Time) => dayjs().diff(time, 'day') >= 1,
  isWithinOneWeekOld: (time: Time) => dayjs().subtract(7, 'day').startOf('day').isBefore(time),
  /** Whether more than `days` days have passed since. */
  isTodayAfter: (time: Time, days: number) => dayjs().isAfter(dayjs(time).add(days, 'day')),

  /** Minutes since, with their fraction. */
  timeFromNowInMinute: (time?: Time | null) => (time ? dayjs().diff(time, 'minute', true) : 0),
  /** The running day counts as one. */
  daysRemaining: (time: Time) => dayjs(time).diff(dayjs(), 'day') + 1,
  getDetailedTimeLeft(time: Time, now: Time = Date.now()) {
    const seconds = dayjs(time).unix() - dayjs(now).unix()
    return {
      days: Math.trunc(seconds / 86_400),
      hours: Math.trunc(seconds / 3600) % 24,
      minutes: Math.trunc(seconds / 60) % 60,
      seconds: seconds % 60,
    }
  },

  /** "5m ago", "3d left" */
  getHumanReadableTimeAgo(time: Time): string {
    const [then, now] = [dayjs(time), dayjs()]
    return then.isAfter(now) ? `${compactSpan(now, then)} left` : `${compactSpan(then, now)} ago`
  },
  format: (time: Time, pattern: string) => dayjs(time).format(pattern),
  getDate: (time: Time, pattern?: string | null) => dayjs(time).format(pattern ?? DEFAULT_DATE),
  getFormattedGroupMuteTime: (time: Time) => dayjs(time).format(MUTED_UNTIL),
  getProductPromotionEndsString: (time: Time) => dayjs(time).format(PROMOTION_END),
  getProductPromotionPlanEndsString: (days: number) => dayjs().add(days, 'day').format(PROMOTION_END),
}
