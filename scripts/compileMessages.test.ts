import { expect, test } from 'vitest'
import { compileMessage } from './compileMessages'

const PEOPLE = '{COUNT, plural, =1 {# person} other {# people}}'
const ORDER = '{PAID, select, true {paid} 0 {free} other {}}'
const NESTED = '{NUM, plural, =1 {one} other {{ROLE, select, seller {# sold} other {# bought}}}}'

test.each([
  [PEOPLE, { COUNT: 1 }, '1 person'],
  [PEOPLE, { COUNT: '1' }, '1 person'],
  [PEOPLE, { COUNT: '1.0' }, '1.0 people'],
  [PEOPLE, { COUNT: 0 }, '0 people'],
  [PEOPLE, { COUNT: 1000 }, '1000 people'],
  [ORDER, { PAID: true }, 'paid'],
  [ORDER, { PAID: 'true' }, 'paid'],
  [ORDER, { PAID: 0 }, 'free'],
  [ORDER, { PAID: 'false' }, ''],
  [ORDER, {}, ''],
  [NESTED, { NUM: 3, ROLE: 'seller' }, '3 sold'],
  ['{A}{B}', { A: 1, B: 2 }, '12'],
  ["'{NAME}' isn't '#1' or ''", { NAME: 'Ann' }, "'Ann' isn't '#1' or ''"],
  ['Hi {NAME}!', {}, 'Hi !'],
])('%s with %o reads "%s"', (source, args, text) => {
  const message = new Function(`return ${compileMessage(source)}`)()
  expect(message(args).join('')).toBe(text)
})

test.each([
  'Hi {NAME',
  '{NUM, date}',
  '{NUM, convert, m, km, kilometres}',
  '{NUM, plural, one {a} other {b}}',
  '{ROLE, select, seller {a}}',
])('refuses %s', (source) => {
  expect(() => compileMessage(source)).toThrow()
})
