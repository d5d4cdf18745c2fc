// The home feed of a city with 100,000 listings, against the bare query for the nearest 48.
// On a PostgreSQL server: `npx tsx scripts/withPostgres.ts npm run bench -- feed`.
import { sql } from '../backend/database/sql'
import { DEFAULT_HOME_PLACE as CENTRE } from '../backend/settings'
import type { Backend } from '../backend/startBackend'
import type { FeedOrder, FeedReply, FeedRequest } from '../contract/listings/feeds'
import { startTestBackend } from '../testing/ownBackend/testBackend'
import { fillCity } from './measuring/city'
import { median } from './measuring/median'
import { bodyOf, headersOf, ROUNDS, routeCaller, row, timesOf } from './measuring/times'

const LISTINGS = 100_000
const PAGE_SIZE = 48
const ALLOWED_RATIO = 3
/** The first is the one that the home feed opens with. */
const ORDERS: FeedOrder[] = ['recently-added', 'nearest', 'lowest-price', 'highest-price']

const bareQuery = sql`
  select * from product
  order by globe_point(display_geo_lat, display_geo_lng) <-> globe_point(${CENTRE.lat}, ${CENTRE.lng})
  limit 48`.prepared()

export const homeRequest = (order: FeedOrder, before?: FeedReply): FeedRequest => ({
  geo_location: CENTRE,
  section: before ? 0 : 1,
  limit: PAGE_SIZE,
  sort_order: [order, ...ORDERS.filter((other) => other !== order)],
  include_sold: true,
  page_info: before?.page_info ?? { has_next_page: true, cursor: null },
  number_of_columns: 2,
  geo_radius_type: 'far',
  enable_glance_view_contribution: true,
  productlist_view_product_ids: before?.records.map(({ _id }) => _id) ?? [],
  is_refresh: !before,
  should_use_global_feed: false,
  country_code: 'GB',
  category_keys: [],
})

type Caller = (page: FeedRequest) => Promise<string>

const NAME = 'tolvane:queryProductsNearby'

/** Calls the back end over the network: with a socket, compression and this process as the client. */
const httpCaller =
  ({ url }: Backend, token: string): Caller =>
  async (page) =>
    (
      await fetch(`${url}api/fn`, { method: 'POST', headers: headersOf(token), body: bodyOf(NAME, page) })
    ).text()

/** The requests for the first fifty pages, found by reading them. */
async function readPages(call: Caller, order: FeedOrder) {
  const requests: FeedRequest[] = []
  const seen = new Set<string>()
  for (let reply: FeedReply | undefined; requests.length < 50; ) {
    const page = homeRequest(order, reply)
    requests.push(page)
    reply = JSON.parse(await call(page)).result
    for (const { _id } of reply?.records ?? []) seen.add(_id)
  }
  if (seen.size !== 50 * PAGE_SIZE) throw new Error(`Fifty pages held ${seen.size} different listings`)
  return requests
}

/**
 * Compares the times of two tasks round by round. With a chance of 95 % the true median ratio lies between the two
 * numbers returned.
 */
function ratioBetween(times: number[], others: number[]) {
  const ratios = times.map((time, round) => time / (others[round] ?? 0)).sort((a, b) => a - b)
  const rank = Math.floor(ratios.length / 2 - Math.sqrt(ratios.length))
  return [ratios[rank - 1] ?? Infinity, ratios.at(-rank) ?? Infinity] as const
}

async function measureOrder(backend: Backend, token: string, order: FeedOrder): Promise<boolean> {
  const [call, overHttp] = [routeCaller(backend, token, NAME), httpCaller(backend, token)]
  const pages = (await readPages(call, order)).filter((_, index) => [1, 2, 50].includes(index + 1))
  await backend.services.backgroundDone()
  const [bare = [], http = [], first = [], second = [], fiftieth = []] = await timesOf([
    () => backend.services.database.query(bareQuery),
    () => overHttp(homeRequest(order)),
    ...pages.map((page) => () => call(page)),
  ])
  const ratio = Math.max(...[first, second, fiftieth].map(median)) / median(bare)
  const [least, most] = ratioBetween(fiftieth, second)
  const holds = ratio < ALLOWED_RATIO && least <= 1
  const medians = [bare, first, second, fiftieth, http].map(median)
  console.log(
    row(order, [...medians, ratio, `${least.toFixed(2)}-${most.toFixed(2)}`, holds ? 'met' : 'missed']),
  )
  return holds
}

export async function measure(): Promise<boolean> {
  const backend = await startTestBackend({ development: false })
  try {
    const token = await fillCity(backend.services, CENTRE, LISTINGS)
    const database = backend.services.settings.databaseUrl ? 'a PostgreSQL server' : 'the embedded database'
    console.log(`  ${LISTINGS} listings on ${database}; medians of ${ROUNDS} interleaved runs, in ms
  bare: whole rows of the nearest 48, by the index, prepared
  page: the app's call, from the bytes of the request to the JSON text of the answer; the glances that it
    reports are written later, in batches, and are not in the median; sellers and categories are
    in the process's memory by then, as on a server in use, and the listings never are
  http: page 1 with socket, gzip and the client's own work, for comparison
  50/2: compared round by round, as the interval of 95 % confidence; a feed's boosts are used up by page 9
  aim: the slowest page below ${ALLOWED_RATIO} times bare, and 50/2 not wholly above 1`)
    console.log(row('order', ['bare', 'page 1', 'page 2', 'page 50', 'http', 'max/bare', '50/2', 'aim']))
    const results: boolean[] = []
    for (const order of ORDERS) results.push(await measureOrder(backend, token, order))
    return results.every(Boolean)
  } finally {
    await backend.stop()
  }
}
