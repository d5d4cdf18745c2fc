import { deviceState, facility } from '../core/facility'
import { RealmEngine, type WipeMark } from './realmEngine'
import type { Row, Selection } from './realmRows'
import { rowSystem } from './system/rows'
import { plainStore } from './system/storage'

/** Outside of the key-value store's own keys, which a logout clears. */
const WIPE_KEY = 'tolvane.wipeRecords'

const wipeMark: WipeMark = {
  read: async () => (await plainStore.get(WIPE_KEY)) !== null,
  write: (isSet) => (isSet ? plainStore.set(WIPE_KEY, 'true') : plainStore.remove([WIPE_KEY])),
}

const engine = deviceState(() => new RealmEngine(rowSystem.createStorage(), wipeMark))

/** The record store. Calls take effect in the order in which they are made. */
export const RealmModule = facility('RealmModule', {
  open: () => engine().open(),
  continueInMemory: () => engine().continueInMemory(),
  load: (recordType: string, ...selection: Selection) => engine().load(recordType, ...selection),
  save: (rows: readonly Row[]) => engine().save(rows),
  delete: (recordType: string, id: string | number) => engine().delete(recordType, id),
  deleteWithFilter: (recordType: string, ...selection: Selection) =>
    engine().deleteWithFilter(recordType, ...selection),
  deleteAllObjects: () => engine().deleteAllObjects(),
})

/** Deletes the whole store; the next call opens a fresh one. */
export const deleteDefaultRealm = () => engine().destroy()
