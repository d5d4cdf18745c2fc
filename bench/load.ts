// Busy people who browse, search, chat and save all at once, on two processes and one PostgreSQL server:
// `npx tsx scripts/withPostgres.ts npm run bench -- load`. Without a server, on the embedded database and one process.
import { runCommand } from '../backend/command'
import type { Context } from '../backend/context'
import { sql } from '../backend/database/sql'
import { createPerson } from '../backend/people/people'
import { openSession } from '../backend/people/sessions'
import { DEFAULT_HOME_PLACE as CENTRE, readSettings, type Settings } from '../backend/settings'
import { STATUS_ACTIVE } from '../contract/listings/listingRecords'
import { sameIds, typeless } from '../contract/values'
import { backendProcesses } from '../testing/backendProcess'
import { inboxOf, writingAbout } from '../testing/chats'
import { fillCity } from '../testing/city'
import { median } from '../testing/median'
import { ownStorage } from '../testing/ownStorage'
import { Person } from '../testing/people'
import { homeRequest } from './feed'
import { searchRequest } from './search'

const PEOPLE = 64
const LISTINGS = 10_000
const SECONDS = 20
const ALLOWED_RATIO = 5

const anyOf = <Item>(items: readonly Item[]) => items[Math.floor(Math.random() * items.length)] as Item

type Listing = Parameters<typeof writingAbout>[0]

/** Somebody with a chat about one of the listings, and with others to look at. */
interface Visitor {
  /** As whom to call: each call may reach any process. */
  caller(): Person
  chat: { listing: Listing; buyerId: string }
  listings: readonly Listing[]
}

/** The oftener an act is named, the oftener it is done. */
const ACTS: ((visitor: Visitor) => Promise<unknown>)[] = [
  ({ caller }) => caller().call('tolvane:queryProductsNearby', homeRequest('recently-added')),
  ({ caller }) => caller().call('tolvane:queryProductsNearby', homeRequest('nearest')),
  ({ caller }) =>
    caller().call('tolvane:searchProducts', searchRequest(anyOf(['bike', 'green sofa', 'lamp']))),
  ({ caller, listings }) => caller().query('product', { _id: anyOf(listings)._id }),
  ({ caller, listings }) => caller().query('product', { _id: anyOf(listings)._id }),
  ({ caller }) => inboxOf(caller()),
  ({ caller, chat }) => writingAbout(chat.listing, chat.buyerId)(caller(), 'Is it still there?'),
  ({ caller, chat }) => writingAbout(chat.listing, chat.buyerId)(caller(), 'I can come on Friday.'),
  ({ caller, listings }) => caller().call('tolvane:likeProduct', anyOf(listings)._id),
]

/** The seller of each listing and somebody who is about to write to them. */
async function findVisitors(context: Context) {
  const listings = await context.records.find(
    'product',
    sql`product_status = ${STATUS_ACTIVE} and not disabled
      and owner in (select _id from priv_user where active_state = 'active')`,
    { limit: PEOPLE / 2 },
  )
  const visitors = []
  for (const listing of listings) {
    const { priv_user } = await createPerson(context, { anonymous: false })
    const chat = { listing, buyerId: priv_user._id }
    for (const id of [priv_user._id, typeless(listing.owner.id)])
      visitors.push({
        chat,
        listings: listings.filter(({ owner }) => !sameIds(owner.id, id)),
        login: await openSession(context, id),
      })
  }
  return visitors
}

async function play(visitors: Visitor[]) {
  const times: number[] = []
  const failures: string[] = []
  const end = performance.now() + SECONDS * 1000
  const stay = async (visitor: Visitor) => {
    while (performance.now() < end) {
      const start = performance.now()
      await anyOf(ACTS)(visitor).catch((error) => failures.push(String(error)))
      times.push(performance.now() - start)
    }
  }
  await Promise.all(visitors.map(stay))
  return { times: times.sort((one, other) => one - other), failures }
}

/** Of the whole database, so that it counts for all processes. */
const countUndone = (settings: Settings) =>
  runCommand(settings, async ({ database }) => {
    const [row] = await database.query<{ count: number }>(
      sql`select xact_rollback as count from pg_stat_database where datname = current_database()`,
    )
    return row?.count ?? 0
  })

function report({ times, failures }: Awaited<ReturnType<typeof play>>): boolean {
  const slowest = times[Math.floor(times.length * 0.99)] ?? Number.NaN
  const ratio = slowest / median(times)
  console.log(`  ${(times.length / SECONDS).toFixed(0)} calls a second, median ${median(times).toFixed(0)} ms
  the slowest 1 %: from ${slowest.toFixed(0)} ms, ${ratio.toFixed(1)} times the median of ${ALLOWED_RATIO}
  failures: ${failures.length} ${[...new Set(failures)].join(', ')}`)
  return ratio < ALLOWED_RATIO && failures.length === 0
}

export async function measure(): Promise<boolean> {
  const storage = await ownStorage()
  const { environment, start, killAll } = backendProcesses({
    ...storage.variables,
    PORT: '0',
    LISTEN_HOST: 'localhost',
    DEVELOPMENT: '0',
  })
  const hasServer = !!storage.settings.databaseUrl
  const settings = readSettings(environment)
  try {
    const found = await runCommand(settings, async (services) => {
      await fillCity(services, CENTRE, LISTINGS)
      return services.transaction(findVisitors)
    })
    const processes = await Promise.all(hasServer ? [start(), start()] : [start()])
    const visitors = found.map(({ login, ...rest }): Visitor => {
      const people = processes.map(({ origin }) => new Person(login, origin))
      return { ...rest, caller: () => anyOf(people) }
    })
    // The first word of a chat is the buyer's.
    for (const { caller, chat } of visitors.filter((_, index) => index % 2 === 0))
      await writingAbout(chat.listing, chat.buyerId)(caller(), 'Hello')

    console.log(`  ${PEOPLE} people for ${SECONDS} s, ${LISTINGS} listings; processes: ${processes.length}`)
    const undoneBefore = hasServer ? await countUndone(settings) : undefined
    const holds = report(await play(visitors))
    if (undoneBefore !== undefined) {
      const undone = (await countUndone(settings)) - undoneBefore
      console.log(`  transactions undone by conflicts, or begun again to write: ${undone}`)
    }
    return holds
  } finally {
    await killAll()
    await storage.remove()
  }
}
