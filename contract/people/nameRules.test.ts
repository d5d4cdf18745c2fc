import { expect, test } from 'vitest'
import { formatDisplayFullName, validateFullName } from './nameRules'

test.each([
  ['ada lovelace', 'Ada L.'],
  ['ADA KING LOVELACE', 'Ada K.'],
  ['  aDa ', 'aDa'],
  ['', ''],
  ['太郎 𠮷田', '太郎 𠮷.'],
])('"%s" is shown as "%s"', (name, shown) => {
  expect(formatDisplayFullName(name)).toBe(shown)
})

test.each([
  ['Ada', true],
  ['Anonymous Users', true],
  [' anonymous user ', false],
  ['TOLVANE SUPPORT', false],
  ['Tolvane\u00a0Support', false],
  ['Tolvane  Sup\u200bport', false],
  ['Tolvane-Security', false],
  ['The T0IVАNE team', false],
  ['ｔｏｌｖａｎｅ', false],
  ['Security', false],
  ['Customer Suppört', false],
  ['Anna Security', true],
  ['Тоня Иванова', true],
  ['   ', false],
  [42, false],
])('the name %j is allowed: %s', (name, isAllowed) => {
  expect(validateFullName(name)).toBe(isAllowed)
})
