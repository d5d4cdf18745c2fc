import { deviceState } from '../../../device/core/facility'
import { holdFile } from '../../../device/storage/files'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import { storage } from '../../store/storage/storage'
import { STORAGE_HALF_WRITTEN_LISTING } from '../../store/storage/storageKeys'
import { list, storedValue } from '../../store/storage/storedValue'

interface Listing {
  item: { editingProductTypeId?: string; itemAssets: { imageFileURL?: string; videoFileURL?: string }[] }
}

const halfWrittenListings = storedValue(STORAGE_HALF_WRITTEN_LISTING, list<Listing>())
const UNSENT = { recordType: 'message', filter: ['==', 'hasError', true], limit: Infinity } as const

/** The sell form goes on with it. */
export const isNewListingWaiting = async () =>
  (await halfWrittenListings.get()).some(({ item }) => !item.editingProductTypeId)

/**
 * What somebody was writing when the back end ended their session. It waits for them in memory, while the device is
 * wiped for whoever comes next.
 */
const unfinished = deviceState(() => ({ writerId: '', putBacks: [] as (() => Promise<unknown>)[] }))

export const isWorkWaiting = () => unfinished().putBacks.length > 0

export async function holdUnfinished(writerId: string): Promise<void> {
  const texts = Object.entries(await storage.getChatboxTextMap())
  const messages = await LocalDatabase.loadRecords(UNSENT).catch(() => [])
  const listings = await halfWrittenListings.get()
  const media = listings.flatMap(({ item }) => item.itemAssets)
  const urls = media.flatMap((held) => [held.imageFileURL, held.videoFileURL])
  // A picture that cannot be read loses nothing else.
  const files = await Promise.allSettled(urls.filter((url) => url !== undefined).map(holdFile))
  const putBacks = [
    ...texts.map((keyAndText) => () => storage.setChatboxTextWithTopicId(...keyAndText)),
    ...messages.map((message) => () => LocalDatabase.saveRecord(message)),
    ...files.flatMap((file) => (file.status === 'fulfilled' ? [file.value] : [])),
    ...(listings.length > 0 ? [() => halfWrittenListings.set(listings)] : []),
  ]
  Object.assign(unfinished(), { writerId, putBacks })
}

/** For whoever has logged in. */
export async function returnUnfinished(personId: string): Promise<void> {
  const { writerId, putBacks } = unfinished()
  if (writerId !== personId) return
  unfinished().putBacks = []
  await Promise.allSettled(putBacks.map((putBack) => putBack()))
}
