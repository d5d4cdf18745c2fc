import { createHash } from 'node:crypto'

export interface Dice {
  between(least: number, most: number): number
  /** Both ends included. */
  whole(least: number, most: number): number
  chance(probability: number): boolean
  shuffled<Item>(items: readonly Item[]): Item[]
  pick<Item>(items: readonly [Item, ...Item[]]): Item
}

/** Chance that repeats itself: dice of the same name always fall the same way. Never for secrets. */
export function diceFor(name: string): Dice {
  let throws = 0
  const next = () => createHash('sha1').update(`${name}#${throws++}`).digest().readUInt32BE() / 2 ** 32
  const between = (least: number, most: number) => least + next() * (most - least)
  const whole = (least: number, most: number) => Math.floor(between(least, most + 1))
  return {
    between,
    whole,
    chance: (probability) => next() < probability,
    shuffled: (items) =>
      items
        .map((item) => ({ item, rank: next() }))
        .sort((a, b) => a.rank - b.rank)
        .map(({ item }) => item),
    pick: (items) => items[whole(0, items.length - 1)] ?? items[0],
  }
}
