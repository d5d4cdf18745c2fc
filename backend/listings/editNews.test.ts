import { expect, test } from 'vitest'
import { newWords } from './editNews'

const LONG = 'It works perfectly and has no scratches. '.repeat(6)

test.each([
  ['A bike', 'Two\n\nbikes', 'Two bikes'],
  [
    `${LONG}With the phone.`,
    `${LONG}The box alone.`,
    '… has no scratches. It works perfectly and has no scratches. The box alone.',
  ],
  [
    `Not broken. ${LONG}`,
    `Broken. ${LONG}`,
    'Broken. It works perfectly and has no scratches. It works perfectly …',
  ],
  [
    `${LONG}Not for parts.`,
    `${LONG}For parts.`,
    '… has no scratches. It works perfectly and has no scratches. For parts.',
  ],
  ['A phone', `${LONG.repeat(3)}The box alone.`, 'a new text: please read it in the listing'],
])('of a text that was changed the chats read what is new', (before, after, quote) => {
  expect(newWords(before, after)).toBe(quote)
})
