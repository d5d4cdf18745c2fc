// A page of search results out of 100,000 listings, against the bare query for the same words; and posting a
// listing into a town with 10,000 alerts, against one with none.
// On a PostgreSQL server: `npx tsx scripts/withPostgres.ts npm run bench -- search`.
import sharp from 'sharp'
import type { Context } from '../backend/context'
import { sql } from '../backend/database/sql'
import { diceFor } from '../backend/dice'
import { keywordsOf } from '../backend/listings/keywords'
import { createPerson } from '../backend/people/people'
import { pointFrom } from '../backend/places/geometry'
import { categoryId } from '../backend/seed/basics'
import { exampleListings } from '../backend/seed/exampleListings'
import { DEFAULT_HOME_PLACE as CENTRE } from '../backend/settings'
import type { Backend } from '../backend/startBackend'
import type { FeedReply, SearchRequest } from '../contract/listings/feeds'
import { geoPoint, type LatLng, reference } from '../contract/values'
import { alertInput } from '../testing/alerts'
import { startTestBackend } from '../testing/ownBackend/testBackend'
import { Client } from '../testing/people'
import { fillCity } from './measuring/city'
import { median } from './measuring/median'
import { ROUNDS, routeCaller, row, timesOf } from './measuring/times'

const LISTINGS = 100_000
const PAGE_SIZE = 48
const ALLOWED_PAGE_RATIO = 3
/** What is searched for: a common word, two words, a mere beginning, and a word in no listing. */
const SEARCHES = ['bike', 'green sofa', 'ca', 'zeppelin']

const ALERTS = 10_000
const HOLDERS = 2000
const ALLOWED_POST_RATIO = 2
const TOWN_WITHOUT_ALERTS = pointFrom(CENTRE, 400_000, 340)

const dice = diceFor('alerts')

const bareQuery = (words: string) => sql`
  select * from product
  where listing_words(fields) @@ asked_words(${words})
  order by _created_at desc limit 48`

export const searchRequest = (words: string, before?: FeedReply): SearchRequest => ({
  geo_location: CENTRE,
  geo_radius_type: 'far',
  country_code: 'GB',
  section: before ? 0 : 1,
  limit: PAGE_SIZE,
  sort_order: ['recently-added'],
  page_info: before?.page_info ?? { has_next_page: true, cursor: null },
  productlist_view_product_ids: [],
  keywords: [words],
  category_ids: [],
  optional_category_ids: [],
  excluded_product_ids: [],
  start_price: null,
  end_price: null,
})

async function measureSearch(backend: Backend, token: string, words: string): Promise<boolean> {
  const { database } = backend.services
  const search = routeCaller(backend, token, 'tolvane:searchProducts')
  const found: FeedReply = JSON.parse(await search(searchRequest(words))).result
  if (found.records.length !== (await database.query(bareQuery(words))).length)
    throw new Error(`The page and the bare query for "${words}" differ in length`)
  const times = await timesOf([
    () => database.query(bareQuery(words)),
    () => search(searchRequest(words)),
    () => search(searchRequest(words, found)),
  ])
  const [bare = 0, ...pages] = times.map(median)
  const ratio = Math.max(...pages) / bare
  const verdict = found.records.length === 0 ? 'none' : ratio < ALLOWED_PAGE_RATIO ? 'met' : 'missed'
  console.log(row(words, [`${found.records.length}`, bare, ...pages, ratio, verdict]))
  return verdict !== 'missed'
}

/** Adds alerts, each for a word from the name of an example listing; a third have a top price, half a radius. */
async function insertAlerts(context: Context) {
  const holders: string[] = []
  while (holders.length < HOLDERS)
    holders.push((await createPerson(context, { anonymous: false })).priv_user._id)
  const words = exampleListings.flatMap(({ name }) => keywordsOf({ name, description: '' }))
  const alerts = Array.from({ length: ALERTS }, (_, index) => {
    const place = pointFrom(CENTRE, dice.between(0, 15_000), dice.between(0, 360))
    const radius = dice.chance(0.5) ? dice.between(1000, 20_000) : null
    return {
      ...alertInput(place, {
        search_keyword: words[dice.whole(0, words.length - 1)],
        custom_radius: radius,
        ...(dice.chance(1 / 3) && { max_price: dice.whole(5, 200) }),
      }),
      owner: reference('tolvane_user', holders[index % HOLDERS] ?? ''),
      geo_location: geoPoint(place),
      geo_distance: radius ?? 100_000,
    }
  })
  await context.records.insertMany(
    'search_alert',
    alerts.map((fields) => ({ fields })),
  )
}

async function measurePosting(backend: Backend, token: string): Promise<boolean> {
  const { services } = backend
  const create = { width: 8, height: 6, channels: 3, background: 'teal' } as const
  const seller = new Client(token, new URL(backend.url).origin)
  const photo = await seller.upload(await sharp({ create }).jpeg().toBuffer())
  const call = routeCaller(backend, token, 'tolvane:sellitem_post_item')

  /** Makes a function that posts the example listings one by one, always in the same order. */
  function poster({ lat, lng }: LatLng, afterwards?: () => Promise<unknown>) {
    let posted = 0
    return async () => {
      const {
        name = '',
        description = '',
        price = 0,
      } = exampleListings[posted++ % exampleListings.length] ?? {}
      await call({
        version: '2',
        item_name: name,
        item_description: description,
        item_currency_code: 'GBP',
        item_price: price,
        item_category_id: categoryId('everything-else'),
        inventory_state: 'disabled',
        item_assets: [
          { image_width: 8, image_height: 6, image_asset_name: photo.name, video_asset_name: null },
        ],
        item_geo_lat: lat,
        item_geo_lng: lng,
        item_address: 'In town',
      })
      await afterwards?.()
    }
  }

  await services.transaction(insertAlerts)
  await services.database.query(sql`vacuum analyze`)
  const { backgroundDone } = services
  const tasks = [undefined, backgroundDone].flatMap((afterwards) =>
    [TOWN_WITHOUT_ALERTS, CENTRE].map((town) => poster(town, afterwards)),
  )
  const [none = 0, many = 0, noneTold = 0, manyTold = 0] = (await timesOf(tasks, backgroundDone)).map(median)
  const [told] = await services.database.query<{ each: number }>(
    sql`select count(*)::float8 / count(distinct fields->'product') as each from chat_feed where fields ? 'search_alert'`,
  )
  const holds = many / none < ALLOWED_POST_RATIO
  console.log(`
  posting: the seller's call; told: until every inbox row and push is written as well, which nobody waits for
  ${ALERTS} alerts in town, of which a listing matches those of ${told?.each.toFixed(0)} people on average
  aim: posting below ${ALLOWED_POST_RATIO} times as long as in a town with none`)
  console.log(row('', ['none', `${ALERTS}`, 'ratio', 'aim']))
  console.log(row('posting', [none, many, many / none, holds ? 'met' : 'missed']))
  console.log(row('told', [noneTold, manyTold, manyTold / noneTold]))
  return holds
}

export async function measure(): Promise<boolean> {
  const backend = await startTestBackend({ development: false })
  try {
    const token = await fillCity(backend.services, CENTRE, LISTINGS)
    const database = backend.services.settings.databaseUrl ? 'a PostgreSQL server' : 'the embedded database'
    console.log(`  ${LISTINGS} listings on ${database}; medians of ${ROUNDS} interleaved runs, in ms
  bare: whole rows of the newest 48 that have the words, by the text index
  page: the app's call, from the bytes of the request to the JSON text of the answer
  aim: the slower page below ${ALLOWED_PAGE_RATIO} times bare; words that find nothing give no page, and show what
    any call costs`)
    console.log(row('words', ['listings', 'bare', 'page 1', 'page 2', 'max/bare', 'aim']))
    const results: boolean[] = []
    for (const words of SEARCHES) results.push(await measureSearch(backend, token, words))
    results.push(await measurePosting(backend, token))
    return results.every(Boolean)
  } finally {
    await backend.stop()
  }
}
