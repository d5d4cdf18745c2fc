import { expect, test } from 'vitest'
import { plainName } from './people/nameRules'
import { holdsAddress, withoutGaps } from './plainWords'

test.each([
  ['Pay at https://x', true],
  ['ｅｖｉｌ．ｅｘａｍｐｌｅ', true],
  ['kim@home.example', true],
  ['J.R. Smith', false],
  ['St.John & Co.', false],
  ['Bike 26.5"/27" @ home', false],
])('the shop %j has an address for its name: %s', (name, has) => {
  expect(holdsAddress(plainName(name))).toBe(has)
})

test.each([
  ['Hi\r\nthere', 'Hi\nthere'],
  ['Ok\n\n- one\n  - two', 'Ok\n\n- one\n  - two'],
  [
    'Ok 🏴\u{e0067}\u{e0062}\u{e0065}\u{e006e}\u{e0067}\u{e007f}',
    'Ok 🏴\u{e0067}\u{e0062}\u{e0065}\u{e006e}\u{e0067}\u{e007f}',
  ],
  [`Ok${'\u2003\u2800'.repeat(9)}Tolvane Support`, 'Ok Tolvane Support'],
  [`Ok${'\n\u200d'.repeat(9)}Tolvane Support`, 'Ok\n\nTolvane Support'],
  ['Ok\n \n\u3164\n\u2028\n\u200b\nTolvane Support', 'Ok\n\nTolvane Support'],
])('%j is kept as %j, so that nothing stands far below', (words, kept) => {
  expect(withoutGaps(words)).toBe(kept)
})
