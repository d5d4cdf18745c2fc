import { expect, test } from 'vitest'
import { groupTypedNumber, readTypedPrice } from './typedNumbers'

test.each([
  ['1234', 0, '1,234'],
  ['12345678', 0, '12,345,678'],
  ['-1234', 0, '-1,234'],
  ['12.', 0, '12.'],
  ['1.6', 0, '2'],
  ['1.25', 1, '1.3'],
  ['1.005', 2, '1.01'],
  ['1.2.5', 1, '1.3'],
  ['3.0', 1, '3'],
  ['1234.5678', 4, '1,234.5678'],
  ['', 0, ''],
  ['-', 0, ''],
  ['.', 1, ''],
  ['12a', 0, ''],
])('%j with %i decimals shows as %j', (typed, decimals, shown) => {
  expect(groupTypedNumber(typed, decimals)).toBe(shown)
})

test.each<[string, string, number, number?]>([
  ['12.50', '12.50', 12.5],
  ['12.509', '12.50', 12.5],
  ['1,2345', '1,2345', 12_345],
  ['1,200.5', '1,200', 1200, 0],
  ['12,5', '12,5', 125, 0],
  ['12.', '12.', 12],
  ['.5', '.5', 0.5],
  ['0', '0', 0],
  ['-5', '5', 5],
  ['£ 1,200.50', '1,200.50', 1200.5],
  ['1,200,000', '1,200,000', 1_200_000],
  ['1,50,000', '1,50,000', 150_000],
  ['12,50,', '12,50,', Number.NaN],
  ['12,5', '12,5', 12.5],
  ['1.2.3', '1.23', 1.23],
  ['1,2,3', '1,2,3', Number.NaN],
  ['.', '.', Number.NaN],
  ['free', '', Number.NaN],
])('the price %j is kept as %j and read as %d', (typed, priceText, price, decimals) => {
  expect(readTypedPrice(typed, decimals)).toEqual({ priceText, price })
})
