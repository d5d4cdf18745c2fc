import type { MaybeId } from '../../../contract/values'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import { type LocalRow, toStoreRow } from '../../data/cache/LocalStoreBridge'
import { keptTexts } from '../../store/storage/keptTexts'
import { STORAGE_KEPT_LISTINGS } from '../../store/storage/storageKeys'
import { list, storedValue } from '../../store/storage/storedValue'

/** A listing that somebody was writing. The sell form declares what else it holds, in `sell/item/keptListing.ts`. */
export interface KeptListing {
  ownerId: string
}

/** New listings, copies and edits, the latest first. */
export const keptListings = storedValue(STORAGE_KEPT_LISTINGS, list<KeptListing>())

export interface Unfinished {
  writerId: string
  texts: Record<string, string>
  messages: LocalRow[]
  listings: KeptListing[]
}

const UNSENT = { recordType: 'message', filter: ['==', 'hasError', true], limit: Infinity } as const

/** Whether the sell form will open with a new listing that was begun before. */
export const isNewListingWaiting = async (writerId: MaybeId) =>
  (await keptListings.get()).some(({ ownerId, item }) => ownerId === writerId && !item.editingProductTypeId)

/**
 * What people were writing when the back end ended their sessions. It waits for them on the device, out of sight of
 * whoever comes next.
 */
export const unfinished = storedValue('unfinished', list<Unfinished>())

/** All that is to outlast the end of a session: what its person was writing, and what waits for others already. */
export async function findUnfinished(writerId: string): Promise<Unfinished[]> {
  const texts = await keptTexts.all()
  const messages = (await LocalDatabase.loadRecords(UNSENT).catch(() => [])).map(toStoreRow)
  const listings = await keptListings.get()
  const isAny = [texts, messages, listings].some((written) => Object.keys(written).length > 0)
  return [...(await unfinished.get()), ...(isAny ? [{ writerId, texts, messages, listings }] : [])]
}

/** Puts back what was waiting for somebody who has logged in. */
export async function returnUnfinished(personId: string): Promise<void> {
  const found = (await unfinished.get()).filter(({ writerId }) => writerId === personId)
  await unfinished.update((all) => all.filter(({ writerId }) => writerId !== personId))
  for (const { texts, messages, listings } of found)
    await Promise.allSettled([
      ...Object.entries(texts).map((written) => keptTexts.keep(...written)),
      LocalDatabase.saveRecords(messages),
      keptListings.update((begun) => [...begun, ...listings]),
    ])
}
