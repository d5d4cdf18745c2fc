import type { plainStore } from './storage'

export function memoryStore(): typeof plainStore {
  const texts = new Map<string, string>()
  return {
    get: async (key) => texts.get(key) ?? null,
    set: async (key, text) => void texts.set(key, text),
    async remove(keys) {
      for (const key of keys) texts.delete(key)
    },
    keys: async () => [...texts.keys()],
  }
}
