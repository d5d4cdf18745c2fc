import { ignore } from '../../core/settling'
import { browserTable } from './browserTable'
import { memoryStore } from './memoryStore'
import type * as Declared from './storage'

const memory = memoryStore()

/** Browsers that block storage throw at the mere mention of it; memory then serves for this visit. */
function store(): typeof Declared.plainStore {
  try {
    const local = window.localStorage
    return {
      get: async (key) => local.getItem(key),
      set: async (key, text) => local.setItem(key, text),
      async remove(keys) {
        for (const key of keys) local.removeItem(key)
      },
      keys: async () => Object.keys(local),
    }
  } catch {
    return memory
  }
}

export const plainStore: typeof Declared.plainStore = {
  get: (key) => store().get(key),
  set: (key, text) => store().set(key, text),
  remove: (keys) => store().remove(keys),
  keys: () => store().keys(),
}

export const secretStore: typeof Declared.secretStore = { ...plainStore }

export const lastWords: typeof Declared.lastWords = {
  write() {},
  read: async () => null,
  forget() {},
}

/** The service worker counts in the same table. */
const counts = browserTable<number>('counts')

export const badge: typeof Declared.badge = {
  get: async () => (await counts.get('unread')) ?? null,
  async set(count) {
    await counts.set('unread', count)
    navigator.setAppBadge?.(count).catch(ignore)
  },
}
