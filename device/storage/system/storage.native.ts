import AsyncStorage from '@react-native-async-storage/async-storage'
import { File, Paths } from 'expo-file-system'
import { setBadgeCountAsync } from 'expo-notifications'
import * as SecureStore from 'expo-secure-store'
import { ignore } from '../../core/settling'
import type * as Declared from './storage'

const UNREAD_KEY = 'tolvane.unread'

export const plainStore: typeof Declared.plainStore = {
  get: (key) => AsyncStorage.getItem(key),
  set: (key, text) => AsyncStorage.setItem(key, text),
  remove: async (keys) => (keys.length > 0 ? AsyncStorage.multiRemove(keys) : undefined),
  keys: () => AsyncStorage.getAllKeys(),
}

export const secretStore: typeof Declared.secretStore = {
  get: (key) => SecureStore.getItemAsync(key),
  set: (key, text) => SecureStore.setItemAsync(key, text),
  async remove(keys) {
    await Promise.all(keys.map((key) => SecureStore.deleteItemAsync(key)))
  },
}

const lastWordsFile = () => new File(Paths.document, 'last-words.json')

export const lastWords: typeof Declared.lastWords = {
  write: (text) => lastWordsFile().write(text),
  read: async () => (lastWordsFile().exists ? lastWordsFile().text() : null),
  forget: () => lastWordsFile().delete(),
}

export const badge: typeof Declared.badge = {
  async get() {
    const text = await plainStore.get(UNREAD_KEY)
    return text === null ? null : Number(text)
  },
  async set(count) {
    await plainStore.set(UNREAD_KEY, String(count))
    await setBadgeCountAsync(count).catch(ignore)
  },
}
