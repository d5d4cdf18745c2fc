import { expect, test } from 'vitest'
import { searchCountries } from './countrySearch'

const namesFound = (text: string) => searchCountries(text).flatMap(({ data }) => data.map(({ name }) => name))

test('without a text every country that can be dialled is listed under its letter', () => {
  expect(namesFound('')).toHaveLength(243)
  expect(
    searchCountries('')
      .map(({ title }) => title)
      .join(''),
  ).toBe('ABCDEFGHIJKLMNOPQRSTUVWYZ')
})

test.each([
  ['49', ['Germany']],
  ['+49 ', ['Germany']],
  ['gb', ['United Kingdom']],
  ['ZEAL', ['New Zealand']],
  ['.', ['South Georgia And Sandwich Isl.', 'Virgin Islands, U.S.']],
  ['[', []],
  ['850', []],
])('"%s" finds %j', (text, names) => {
  expect(namesFound(text)).toEqual(names)
})
