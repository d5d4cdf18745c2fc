import { expect, it } from 'vitest'
import { PersistentMap } from './PersistentMap'

it('agrees with a plain map, also where keys share a bucket, and leaves earlier versions alone', () => {
  const keys = Array.from({ length: 5000 }, (_, at) => `key-${at}`)
  const full = keys.reduce<PersistentMap<number>>((map, key, at) => map.set(key, at), PersistentMap.empty)
  const model = new Map(keys.map((key, at) => [key, at]))
  const fullModel = new Map(model)

  let changed = full
  keys.forEach((key, at) => {
    if (at % 3 === 0) {
      changed = changed.delete(key)
      model.delete(key)
    } else if (at % 3 === 1) {
      changed = changed.set(key, -at)
      model.set(key, -at)
    }
  })

  expect(keys.map((key) => changed.get(key))).toEqual(keys.map((key) => model.get(key)))
  expect(changed.size).toBe(model.size)
  expect(Object.fromEntries(full.entries())).toEqual(Object.fromEntries(fullModel))
  expect(full.set('key-1', 1).delete('absent')).toBe(full)
})
