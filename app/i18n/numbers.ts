import { getCurrencySymbolByCurrencyCode } from './currencies'
import { groupDigits, roundDecimals } from './decimals'
import { translate } from './translate'

const SUFFIXES = ['', 'k', 'M', 'G', 'T', 'P', 'E']

const ROUNDING = { nearest: Math.round, ceil: Math.ceil, floor: Math.floor }

type Amount = number | string | null | undefined

interface NumberStyle {
  /** 1.5k in place of 1500. */
  withSuffix?: boolean
  /** 1,500 in place of 1500. */
  withComma?: boolean
  /** Decimal places, 2 unless given. */
  digits?: number
  /** Rounds up instead of down, unless `roundingMode` is given. */
  ceiling?: boolean
  roundingMode?: keyof typeof ROUNDING | null
  /** 12.00 in place of 12; not together with `withComma`. */
  keepDecimalPlaces?: boolean
}

interface PriceOptions extends NumberStyle {
  price?: Amount
  currencyCode?: string | null
  /** "0" in place of "Free". */
  disableFree?: boolean
}

/** Fixed decimals, with a comma between groups of `sectionLength` digits. */
export function formatWithDecimalAndSections(number: number, decimals = 0, sectionLength = 0): string {
  const places = Math.max(0, Math.trunc(decimals))
  const text = roundDecimals(number, places).toFixed(places)
  return sectionLength ? groupDigits(text, sectionLength) : text
}

export function formatNumber({
  number,
  withSuffix,
  withComma,
  digits = 2,
  ceiling,
  roundingMode,
  keepDecimalPlaces,
}: NumberStyle & { number: Amount }): string {
  const value = Number(number)
  if (value === 0) return '0'

  const group = withSuffix
    ? Math.max(
        0,
        SUFFIXES.findLastIndex((_, power) => value >= 1000 ** power),
      )
    : 0
  const rounding = ROUNDING[roundingMode ?? (ceiling ? 'ceil' : 'floor')]
  const rounded = roundDecimals(value, digits - 3 * group, rounding) / 1000 ** group
  const showsDecimals = !Number.isInteger(rounded) || (keepDecimalPlaces && !withComma)
  return (
    formatWithDecimalAndSections(rounded, showsDecimals ? digits : 0, withComma ? 3 : 0) + SUFFIXES[group]
  )
}

/** "£12.50", or "Free" for a price that rounds to nothing. */
export function formatPrice({ price, currencyCode, disableFree, ...style }: PriceOptions = {}): string {
  const text = formatNumber({ ...style, number: price })
  if (text === '0') return disableFree ? text : translate('adjective.free')
  return currencyCode ? getCurrencySymbolByCurrencyCode(currencyCode) + text : text
}

/** The same function, which takes its only word, "Free", from the catalogue already. */
export const formatPriceWithLocalizationAware = formatPrice

interface CountOptions {
  value: number
  /** How many characters fit, 2 unless given. */
  digit?: number
  postfix?: string
}

/** The text of a badge: nothing for 0, "99+" for what does not fit. */
export function formatCount({ value, digit = 2, postfix = '+' }: CountOptions): string {
  const count = Math.floor(value)
  if (!count) return ''
  return String(count).length > digit ? '9'.repeat(digit) + postfix : String(count)
}
