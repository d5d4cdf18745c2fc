import { expect, test } from 'vitest'
import { getCountryList, isoToCountryName, isoToFlag } from './countries'
import { isoToMcc, mccToIsoLossy } from './countryTable'

test.each([
  ['GB', 'United Kingdom', '44', true],
  ['HM', 'Heard Island & Mcdonald Islands', undefined, true],
  ['AN', 'Netherlands Antilles', '599', false],
  ['SS', undefined, '211', false],
  ['gb', undefined, undefined, false],
])('%s is %s, dialled with %s', (iso, name, code, hasFlag) => {
  expect([isoToCountryName(iso), isoToMcc(iso), Boolean(isoToFlag(iso))]).toEqual([name, code, hasFlag])
})

test.each([
  [44, 'JE'],
  ['1', 'SX'],
  [595, 'PY'],
  [999, undefined],
])('the dialling code %s leads to %s', (code, iso) => {
  expect(mccToIsoLossy(code)).toBe(iso)
})

test('the list is sorted by name, the nameless last', () => {
  const names = getCountryList().map(({ name }) => name)
  expect(names).toEqual(names.toSorted())
})
