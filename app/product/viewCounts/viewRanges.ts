import type { Product } from '../../../contract/listings/listingRecords'
import { timeHelper } from '../../i18n/timeHelper'
import type { DailyViews } from './productView'

export const VIEW_COUNT_DAY_RANGES = [7, 30, 60, 90] as const
/** For each range, the days from one tick of the time axis to the next. */
export const VIEW_COUNT_TICK_STEPS = [1, 5, 10, 15] as const

export const tickDates = (days: readonly DailyViews[], step: number): string[] =>
  days.filter((_, index) => index % step === 0 || index === days.length - 1).map(({ date }) => date)

/** A tick names its month when the one before it has not. */
export function tickLabel(date: string, previous?: string): string {
  const monthOf = (day: string) => timeHelper.getDate(day, 'YYYY-MM')
  return timeHelper.getDate(date, previous && monthOf(previous) === monthOf(date) ? 'DD' : 'DD MMM')
}

export function dateRangeText(days: readonly DailyViews[]): string {
  const [first, last] = [days[0]?.date, days.at(-1)?.date]
  if (!first || !last) return ''
  const end = timeHelper.getDate(last, 'DD MMM YYYY')
  if (first === last) return end
  const isOneYear = timeHelper.getDate(first, 'YYYY') === timeHelper.getDate(last, 'YYYY')
  return `${timeHelper.getDate(first, isOneYear ? 'DD MMM' : 'DD MMM YYYY')} - ${end}`
}

/** Seen in a grid, or opened. */
export const totalViews = (product: Product | null): number =>
  (product?.glance_view ?? 0) + (product?.detail_view ?? 0)
