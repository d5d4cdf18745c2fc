import type { RecordOf } from '../../../contract/records'
import { fromWire, toWire } from '../../../contract/wire/wire'
import { STORAGE_PRIV_USER_KEY } from './storageKeys'
import { storedValue } from './storedValue'

type PrivUserRecord = RecordOf<'priv_user'>

const stored = storedValue<PrivUserRecord | null, PrivUserRecord>(STORAGE_PRIV_USER_KEY, {
  decode: (text) => (text ? (fromWire(JSON.parse(text)) as PrivUserRecord) : null),
  encode: (record) => JSON.stringify(toWire(record)),
})

/** The last private record received, so that a start has my settings before the back end answers. */
export const PrivUserRecordStore = { persistToStorage: stored.set, getFromStorage: stored.get }
