import { deviceState } from '../core/facility'
import { queue } from '../core/settling'
import { plainStore } from './system/storage'

/** Sets these keys apart from what other facilities keep in the same place. */
const PREFIX = 'tolvane:'

/** One queue for all operations: a change that is under way can neither be lost nor outlive `clear`. */
const inTurn = deviceState(queue)

export const KeyValueStore = {
  getItem: (key: string) => inTurn()(() => plainStore.get(PREFIX + key)),
  setItem: (key: string, text: string) => inTurn()(() => plainStore.set(PREFIX + key, text)),
  removeItem: (key: string) => inTurn()(() => plainStore.remove([PREFIX + key])),
  multiRemove: (keys: readonly string[]) =>
    inTurn()(() => plainStore.remove(keys.map((key) => PREFIX + key))),
  clear: () =>
    inTurn()(async () =>
      plainStore.remove((await plainStore.keys()).filter((key) => key.startsWith(PREFIX))),
    ),
  /** Reads, changes and writes as one step and resolves with the new text. Null removes the key. */
  update: <Text extends string | null>(key: string, change: (text: string | null) => Text) =>
    inTurn()(async () => {
      const text = change(await plainStore.get(PREFIX + key))
      await (text === null ? plainStore.remove([PREFIX + key]) : plainStore.set(PREFIX + key, text))
      return text
    }),
}
