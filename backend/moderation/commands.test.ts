import { expect, test } from 'vitest'
import { readOrder } from './commands'

test.each([
  ['close one two', undefined, { targets: ['one', 'two'], isUndone: false }],
  ['close --undo one', undefined, { targets: ['one'], isUndone: true }],
  ['close one two', 'true', { targets: ['one', 'two'], isUndone: true }],
  ['support', 'true', { targets: [''], isUndone: true }],
])('"%s" with npm keeping %s asks for %o', (words, undoKeptByNpm, order) => {
  expect(readOrder(words.split(' '), undoKeptByNpm)).toMatchObject(order)
})
