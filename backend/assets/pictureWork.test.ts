import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { pictureWork } from './pictureWork'

test('whoever brings much work waits behind themselves, and a failure holds up nobody', async () => {
  const done: string[] = []
  const job = (whose: string) =>
    pictureWork(whose, async () => {
      await sleep(5)
      done.push(whose)
      if (whose === 'many') throw new Error('unreadable')
    }).catch(() => {})
  await Promise.all([...Array.from({ length: 8 }, () => job('many')), job('one'), job('other')])
  expect(done.slice(0, 4).sort()).toEqual(['many', 'many', 'one', 'other'])
})
