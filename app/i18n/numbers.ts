// Digits and rounding are decided in decimal arithmetic: in binary, 1.1 rounded up to one decimal is 1.2.
import Decimal from 'decimal.js'
import { getCurrencySymbolByCurrencyCode } from './currencies'
import { translate } from './translate'

const SUFFIXES = ['', 'k', 'M', 'G', 'T', 'P', 'E']

const ROUNDING = { nearest: Decimal.ROUND_HALF_CEIL, ceil: Decimal.ROUND_CEIL, floor: Decimal.ROUND_FLOOR }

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
export function formatWithDecimalAndSections(number: Decimal.Value, decimals = 0, sectionLength = 0): string {
  const text = new Decimal(number).toFixed(Math.max(0, Math.trunc(decimals)), Decimal.ROUND_HALF_UP)
  if (!sectionLength) return text
  const sectionStart = new RegExp(`\\B(?=(?:\\d{${sectionLength}})+$)`, 'g')
  return text.replace(/\d+/, (wholePart) => wholePart.replace(sectionStart, ','))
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
  const value = new Decimal(Number(number))
  if (value.isZero()) return '0'

  const group = withSuffix && value.gte(1000) ? Math.min(Math.floor(value.e / 3), SUFFIXES.length - 1) : 0
  const rounded = value
    .div(1000 ** group)
    .toDecimalPlaces(digits, ROUNDING[roundingMode ?? (ceiling ? 'ceil' : 'floor')])
  const showsDecimals = !rounded.isInteger() || (keepDecimalPlaces && !withComma)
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

/** `formatPrice` takes its one word from the catalogue already. */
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
