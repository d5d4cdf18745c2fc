import { expect, test } from 'vitest'
import { formatCount, formatNumber, formatPrice, formatWithDecimalAndSections } from './numbers'

test.each<[Parameters<typeof formatNumber>[0], string]>([
  [{ number: 0, keepDecimalPlaces: true }, '0'],
  [{ number: null }, '0'],
  [{ number: 'many' }, 'NaN'],
  [{ number: '19.99' }, '19.99'],
  [{ number: 1.1, digits: 1, roundingMode: 'ceil' }, '1.1'],
  [{ number: 2.01, digits: 1, roundingMode: 'ceil' }, '2.1'],
  [{ number: 1.25, digits: 1, roundingMode: 'nearest' }, '1.3'],
  [{ number: -1.25, digits: 1, roundingMode: 'nearest' }, '-1.2'],
  [{ number: 1.005, ceiling: true }, '1.01'],
  [{ number: 1.005, ceiling: true, roundingMode: 'floor' }, '1'],
  [{ number: -1.234 }, '-1.24'],
  [{ number: -0.001, ceiling: true }, '0'],
  [{ number: 999, withSuffix: true }, '999'],
  [{ number: 1000, withSuffix: true }, '1k'],
  [{ number: 1500, withSuffix: true }, '1.50k'],
  [{ number: 999_999, withSuffix: true, ceiling: true }, '1000k'],
  [{ number: 1_000_000, withSuffix: true }, '1M'],
  [{ number: -5000, withSuffix: true }, '-5000'],
  [{ number: 12, keepDecimalPlaces: true }, '12.00'],
  [{ number: 12, keepDecimalPlaces: true, withComma: true }, '12'],
  [{ number: -1234.5, withComma: true }, '-1,234.50'],
])('the number %o reads %s', (options, text) => {
  expect(formatNumber(options)).toBe(text)
})

test.each([
  [{ price: 0.004, currencyCode: 'GBP' }, 'Free'],
  [{ price: 0, currencyCode: 'GBP', disableFree: true }, '0'],
  [{ price: 12.5, currencyCode: 'EUR' }, '€12.50'],
  [{ price: 12, currencyCode: 'AED' }, 'AED12'],
  [{ price: 1200, withSuffix: true, digits: 1 }, '1.2k'],
])('the price %o reads %s', (options, text) => {
  expect(formatPrice(options)).toBe(text)
})

test.each([
  [1_234_567, 0, 3, '1,234,567'],
  [-123_456.78905, 4, 3, '-123,456.7891'],
  [1234.5, -1, 0, '1235'],
])('%d with %d decimals in sections of %d reads %s', (number, decimals, sectionLength, text) => {
  expect(formatWithDecimalAndSections(number, decimals, sectionLength)).toBe(text)
})

test.each([
  [{ value: 0.7 }, ''],
  [{ value: Number.NaN }, ''],
  [{ value: 99.9 }, '99'],
  [{ value: 100 }, '99+'],
  [{ value: 1000, digit: 3 }, '999+'],
])('the count %o reads "%s"', (options, text) => {
  expect(formatCount(options)).toBe(text)
})
