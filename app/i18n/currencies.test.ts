import { expect, test } from 'vitest'
import { getCurrencyCodeByCountryCode, getCurrencySymbolByCurrencyCode } from './currencies'
import { getCurrencyMap } from './currencyMap'
import { composeKey, translate } from './translate'

test.each([
  ['JE', 'GBP', '£'],
  ['XK', 'EUR', '€'],
  ['ZW', 'USD', '$'],
  ['JP', 'JPY', '¥'],
  ['AE', 'AED', 'AED'],
  ['AN', 'GBP', '£'],
  ['fr', 'GBP', '£'],
  [undefined, 'GBP', '£'],
])('%s pays in %s, written %s', (country, currency, symbol) => {
  expect(getCurrencyCodeByCountryCode(country)).toBe(currency)
  expect(getCurrencySymbolByCurrencyCode(currency)).toBe(symbol)
})

test('every currency has a name, and a flag unless it belongs to no one country', () => {
  const codes = Object.keys(getCurrencyMap())
  expect(codes.filter((code) => !translate(composeKey(`currency.${code}`)))).toEqual([])
  expect(codes.filter((code) => !getCurrencyMap()[code]?.flag)).toEqual(['ANG', 'XAF', 'XCD', 'XOF', 'XPF'])
})
