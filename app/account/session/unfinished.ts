import type { MaybeId } from '../../../contract/values'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import { type LocalRow, toStoreRow } from '../../data/cache/LocalStoreBridge'
import { storage } from '../../store/storage/storage'
import { STORAGE_HALF_WRITTEN_LISTING } from '../../store/storage/storageKeys'
import { list, storedValue } from '../../store/storage/storedValue'

export interface Unfinished {
  writerId: string
  texts: Record<string, string>
  messages: LocalRow[]
  listings: { ownerId: string; item: { editingProductTypeId?: string } }[]
}

const halfWrittenListings = storedValue(STORAGE_HALF_WRITTEN_LISTING, list<Unfinished['listings'][0]>())
const UNSENT = { recordType: 'message', filter: ['==', 'hasError', true], limit: Infinity } as const

/** The sell form goes on with it. */
export const isNewListingWaiting = async (writerId: MaybeId) =>
  (await halfWrittenListings.get()).some(
    ({ ownerId, item }) => ownerId === writerId && !item.editingProductTypeId,
  )

/**
 * What people were writing when the back end ended their sessions. It waits for them on the device, out of sight of
 * whoever comes next.
 */
export const unfinished = storedValue('unfinished', list<Unfinished>())

/** With what waits for others. */
export async function findUnfinished(writerId: string): Promise<Unfinished[]> {
  const texts = await storage.getChatboxTextMap()
  const messages = (await LocalDatabase.loadRecords(UNSENT).catch(() => [])).map(toStoreRow)
  const listings = await halfWrittenListings.get()
  const isAny = [texts, messages, listings].some((written) => Object.keys(written).length > 0)
  return [...(await unfinished.get()), ...(isAny ? [{ writerId, texts, messages, listings }] : [])]
}

/** For whoever has logged in. */
export async function returnUnfinished(personId: string): Promise<void> {
  const found = (await unfinished.get()).filter(({ writerId }) => writerId === personId)
  await unfinished.update((all) => all.filter(({ writerId }) => writerId !== personId))
  for (const { texts, messages, listings } of found)
    await Promise.allSettled([
      ...Object.entries(texts).map((written) => storage.setChatboxTextWithTopicId(...written)),
      LocalDatabase.saveRecords(messages),
      halfWrittenListings.update((begun) => [...begun, ...listings]),
    ])
}
