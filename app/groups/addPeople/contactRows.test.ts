import { expect, test } from 'vitest'
import { type ContactRow, sectionsOf } from './contactRows'

const rows = Object.entries({
  zoe: '0101',
  Émile: '0102',
  'Ben (work)': '+44 103',
  '24h taxi': '0104',
  bea: '0105',
}).map(
  ([displayName, phoneNumber]): ContactRow => ({
    recordID: displayName,
    displayName,
    phoneType: 'mobile',
    phoneNumber,
    dialled: phoneNumber,
  }),
)

test.each([
  ['', 'B: bea, Ben (work); Z: zoe; #: 24h taxi, Émile'],
  ['ZO', 'Z: zoe'],
  ['(w', 'B: Ben (work)'],
  ['+44', 'B: Ben (work)'],
  ['.', ''],
])('a search for %j lists %j', (text, listed) => {
  const sections = sectionsOf(rows, text).map(
    ({ title, data }) => `${title}: ${data.map((row) => row.displayName).join(', ')}`,
  )
  expect(sections.join('; ')).toBe(listed)
})
