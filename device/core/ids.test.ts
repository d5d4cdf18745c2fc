import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import { md5Hex, uuid } from './ids'

test.each(['', 'abc', 'Grüße 🌍', ...[55, 56, 64, 200].map((length) => 'x'.repeat(length))])(
  'MD5 of "%s"',
  (text) => {
    expect(md5Hex(text)).toBe(createHash('md5').update(text).digest('hex'))
  },
)

test('ids are of version 4 and differ', () => {
  const ids = Array.from({ length: 50 }, uuid)
  expect(new Set(ids).size).toBe(50)
  for (const id of ids) expect(id).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/)
})
