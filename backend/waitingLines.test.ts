import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { TOO_BUSY } from '../contract/wire/errors'
import { type Asker, waitingLine } from './waitingLines'

const at = (network: string, id?: string): Asker => ({ network, caller: id ? { id } : undefined })

/** All ask at once, in this order. Returns in which order they are served, and how many at a time at most. */
async function serve(places: number, askers: [name: string, Asker][]) {
  const inLine = waitingLine(places)
  const served: string[] = []
  let [running, most] = [0, 0]
  const serveOne = async ([name, asker]: (typeof askers)[number]) => {
    const work = async () => {
      most = Math.max(most, ++running)
      served.push(name)
      await sleep(5)
      running--
      if (name === 'many') throw new Error('a failure holds up nobody')
    }
    await inLine(asker, work).catch(() => {})
  }
  await Promise.all(askers.map(serveOne))
  return { served, most }
}

const times = (count: number, name: string, asker: (index: number) => Asker) =>
  Array.from({ length: count }, (_, index): [string, Asker] => [name, asker(index)])

test.each([
  ['a person', 1, 3, times(30, 'many', () => at('home', 'person'))],
  ['a network of strangers', 2, 10, times(30, 'many', () => at('home'))],
  ['a network of many people', 2, 10, times(30, 'many', (index) => at('home', `person ${index}`))],
])('%s that asks for a lot leaves a place and the next turns to others', async (_, most, turns, many) => {
  const alone = await serve(3, many)
  expect(alone).toEqual({ served: many.map(([name]) => name), most })

  const others: typeof many = [
    ['one', at('elsewhere', 'one')],
    ['two', at('somewhere', 'two')],
  ]
  const { served } = await serve(3, [...many, ...others])
  expect(served.slice(0, turns)).toEqual(expect.arrayContaining(['one', 'two']))
})

test('under load a campus gets more than a home, and each of its people a turn', async () => {
  const { served } = await serve(1, [
    ...times(30, 'home', () => at('home', 'at home')),
    ...times(30, 'campus', (index) => at('campus', `student ${index}`)),
  ])
  expect(served.slice(0, 20).filter((name) => name === 'campus').length).toBeGreaterThan(12)
  expect(served.slice(0, 20)).toContain('home')
})

test('a network whose work has taken long stands behind those who have waited for it', async () => {
  const inLine = waitingLine(1)
  const served: string[] = []
  const ask = (name: string, ms: number) =>
    inLine(at(name), async () => {
      served.push(name)
      await sleep(ms)
    })
  await Promise.all([ask('home', 500), ask('home', 0), ask('home', 0), ask('elsewhere', 0)])
  expect(served).toEqual(['home', 'elsewhere', 'home', 'home'])
})

test('one who fills the line is refused, and others are not', async () => {
  const inLine = waitingLine(1)
  const ask = (asker: Asker) => inLine(asker, async () => 'served').catch(({ status }) => status)
  const many = Array.from({ length: 500 }, () => ask(at('home', 'person')))
  expect(await ask(at('home', 'neighbour'))).toBe('served')
  const answers = await Promise.all(many)
  expect(answers.slice(0, 50)).not.toContain(TOO_BUSY)
  expect(answers.filter((answer) => answer === TOO_BUSY).length).toBeGreaterThan(400)
})
