import { groupDigits, roundDecimals } from '../../i18n/decimals'

const DECIMAL_NUMBER = /^-?(\d+\.?\d*|\.\d+)$/

function keepFirstPoint(text: string): string {
  const [whole = '', ...fractions] = text.split('.')
  return fractions.length > 0 ? `${whole}.${fractions.join('')}` : whole
}

/** A number as a field shows it while it is typed: "1234.5" as "1,234.5", with a point just typed kept. */
export function groupTypedNumber(typed: string, decimals = 0): string {
  const text = keepFirstPoint(typed)
  if (!DECIMAL_NUMBER.test(text)) return ''
  const grouped = groupDigits(String(roundDecimals(Number(text), decimals)))
  return text.endsWith('.') ? `${grouped}.` : grouped
}

export interface TypedPrice {
  /** NaN while the text is no number. */
  price: number
  priceText: string
}

/**
 * Keeps what can belong to a price with so many decimals and reads it. Some keyboards offer only a comma for the
 * fraction, so a comma is read as the point unless more digits follow than a fraction has.
 */
export function readTypedPrice(typed: string, decimals = 2): TypedPrice {
  const [whole = '', fraction] = keepFirstPoint(typed.replace(/[^\d.,]/g, '')).split('.')
  const priceText =
    fraction === undefined || decimals === 0 ? whole : `${whole}.${fraction.slice(0, decimals)}`
  const plain =
    decimals === 0
      ? priceText.replaceAll(',', '')
      : priceText.replace(/(\d),(?=(\d\d,)*\d{3})/g, '$1').replace(',', '.')
  return { priceText, price: DECIMAL_NUMBER.test(plain) ? Number(plain) : Number.NaN }
}
