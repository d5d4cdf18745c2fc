import { expect, test } from 'vitest'
import { NetworkQueue } from './networkQueue'

const settled = () => new Promise((resolve) => setTimeout(resolve))

function setUp() {
  const queue = new NetworkQueue()
  const started: string[] = []
  const finish: Record<string, () => void> = {}
  const add = (name: string) =>
    queue.enqueue(() => {
      started.push(name)
      return new Promise<void>((resolve) => {
        finish[name] = resolve
      })
    })
  return { queue, started, finish, add }
}

test('tasks wait for the drain, then run one at a time in order, whatever fails', async () => {
  const { queue, started, finish, add } = setUp()
  add('a')
  queue.enqueue(() => Promise.reject(new Error('offline')))
  queue.enqueue(() => JSON.parse('{'))
  add('b')
  queue.enqueueFirst(() => started.push('urgent'))
  await settled()
  expect(started).toEqual([])

  queue.drain()
  queue.drain()
  add('c')
  await settled()
  expect(started).toEqual(['urgent', 'a'])

  finish.a?.()
  await settled()
  expect(started).toEqual(['urgent', 'a', 'b'])
})

test('a drop discards what waits and holds new tasks, which never overlap the one still running', async () => {
  const { queue, started, finish, add } = setUp()
  queue.drain()
  add('running')
  add('dropped')
  queue.dropCurrentInstance()
  add('held')
  queue.drain()
  await settled()
  expect(started).toEqual(['running'])

  finish.running?.()
  await settled()
  expect(started).toEqual(['running', 'held'])
})
