import { pointFrom } from '../backend/places/geometry'
import { categoryId } from '../backend/seed/basics'
import type { CategoryKey } from '../contract/listings/categories'
import type { FeedFunctionName, FeedReply, FeedRequest, PageInfo } from '../contract/listings/feeds'
import { NEW_LISTING, type Product } from '../contract/listings/listingRecords'
import type { RecordFields, RecordOf } from '../contract/records'
import { geoPoint, type LatLng, reference } from '../contract/values'
import { records } from './backstage'
import { ownPlace, type Person, registeredPerson } from './people'

export const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000)

export const referenceTo = (listing: { _id: string }) => reference('product', listing._id)

export type Offer = Partial<Product> & { by?: Person; metres?: number; createdAt?: Date; kind?: CategoryKey }

/** A place of its own with a seller and a reader, for tests of what is for sale. */
export async function openMarket(place?: LatLng) {
  const [centre, seller, reader] = await Promise.all([
    place ?? ownPlace(),
    registeredPerson(),
    registeredPerson(),
  ])
  const opened = minutesAgo(60).getTime()
  let posted = 0

  /** Posts a listing. Each is dated earlier than the one before, so "newest first" is the order of posting. */
  function post(name: string, offer: Offer = {}): Promise<RecordOf<'product'>> {
    const {
      by = seller,
      metres = 100,
      createdAt = new Date(opened - posted++),
      kind = 'toys',
      ...fields
    } = offer
    const point = geoPoint(pointFrom(centre, metres, 0))
    const listing: Product = {
      ...NEW_LISTING,
      name,
      description: '',
      price: 10,
      currency: 'GBP',
      category: reference('category', categoryId(kind)),
      owner: by.reference,
      geo: point,
      display_geo: point,
      ...fields,
    }
    return records.insert('product', listing, { ownerId: by.id, createdAt })
  }

  const page = (name: FeedFunctionName, request: Partial<FeedRequest> = {}, as = reader) =>
    as.call(name, {
      geo_location: centre,
      geo_radius_type: 'far',
      custom_radius: 10_000,
      limit: 48,
      include_sold: true,
      ...request,
    })

  /** The names of a whole feed, read in small pages. */
  const read = async (name: FeedFunctionName, request: Partial<FeedRequest> = {}, as = reader) =>
    namesIn(
      await pagesOf((page_info) =>
        page(name, { limit: 2, section: page_info ? 0 : 1, page_info, ...request }, as),
      ),
    )

  return { centre, seller, reader, post, page, read }
}

export type Market = Awaited<ReturnType<typeof openMarket>>

export async function pagesOf(ask: (before?: PageInfo) => Promise<FeedReply>): Promise<FeedReply[]> {
  let page = await ask()
  const pages = [page]
  while (page.page_info.has_next_page) {
    page = await ask(page.page_info)
    pages.push(page)
  }
  return pages
}

export const namesIn = (pages: FeedReply[]) => pages.flatMap((page) => page.records.map(({ name }) => name))

/** A chat with one message, reduced to what the feeds read of it. */
export async function chatAbout(listing: RecordOf<'product'>, buyerId: string, createdAt = minutesAgo(1)) {
  const sender = reference('tolvane_user', buyerId)
  const parties = { product: referenceTo(listing), product_owner: listing.owner, product_buyer: sender }
  const topic = await records.insert('topic', parties as RecordFields['topic'])
  const message = { topic: reference('topic', topic._id), sender, type: 'text', content: 'Hello' }
  await records.insert('message', message as RecordFields['message'], { createdAt })
}
