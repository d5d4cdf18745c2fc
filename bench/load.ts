// Busy people who browse, search, chat and save all at once, on one and on four processes of one PostgreSQL server:
// `npx tsx scripts/withPostgres.ts npm run bench -- load`. Without a server, on the embedded database and one process.
import { execFile, fork } from 'node:child_process'
import { once } from 'node:events'
import { cpus } from 'node:os'
import { promisify } from 'node:util'
import { runCommand } from '../backend/command'
import type { Context } from '../backend/context'
import { sql } from '../backend/database/sql'
import { createPerson } from '../backend/people/people'
import { openSession } from '../backend/people/sessions'
import { DEFAULT_HOME_PLACE as CENTRE, readSettings, type Settings } from '../backend/settings'
import { STATUS_ACTIVE } from '../contract/listings/listingRecords'
import { sameIds, typeless } from '../contract/values'
import { writingAbout } from '../testing/chats'
import { backendProcesses } from '../testing/ownBackend/backendProcess'
import { ownStorage } from '../testing/ownBackend/ownStorage'
import { Person } from '../testing/people'
import { FLOODS, silentServer } from './load/floods'
import { ARRIVAL_MS, KINDS, type Played, type play as playTogether, type Visitor } from './load/visits'
import { fillChats, fillCity } from './measuring/city'
import { median } from './measuring/median'

const PEOPLE = 64
const LISTINGS = 10_000
const CHATS_OF_LISTING = 2
const PROCESSES = 4
const CROWDS = 4
/**
 * Four processes must serve at least this many times the calls of one. What limits them are the cores, which they share
 * with the people who ask: on two of eight (`taskset -c 0,1`) one process serves as many calls as four do there, and a
 * third of what four serve on all.
 */
const EXPECTED_GAIN = 2
const SECONDS = 20
/** How many times the median the slowest 1 % may take, for each kind of call. */
const ALLOWED_SPREAD = 5
/** How many times longer feeds may take than on a calm server, and everything during a stranger's flood. */
const ALLOWED_DELAY = 3
/** How many people are measured during a stranger's flood, and for how long. */
const OTHERS = 8
const SECONDS_OF_FLOOD = 8

/** The seller of each listing and somebody who is about to write to them. */
async function findVisitors(context: Context) {
  const listings = await context.records.find(
    'product',
    sql`product_status = ${STATUS_ACTIVE} and not disabled
      and owner in (select _id from priv_user where active_state = 'active')`,
    { limit: PEOPLE / 2 },
  )
  const visitors: Visitor[] = []
  for (const listing of listings) {
    const { priv_user } = await createPerson(context, { anonymous: false })
    const chat = { listing, buyerId: priv_user._id }
    for (const id of [priv_user._id, typeless(listing.owner.id)])
      visitors.push({
        chat,
        listings: listings.filter(({ owner }) => !sameIds(owner.id, id)),
        login: await openSession(context, id),
        network: `198.51.100.${visitors.length}`,
      })
  }
  return visitors
}

/** Measures how busy the processors are, also with whatever else runs on this machine. */
function watchProcessors() {
  const spent = () => {
    const times = cpus().map((cpu) => cpu.times)
    const idle = times.reduce((sum, time) => sum + time.idle, 0)
    return { idle, all: times.flatMap((time) => Object.values(time)).reduce((sum, time) => sum + time, 0) }
  }
  const before = spent()
  return () => {
    const now = spent()
    const busy = 100 * (1 - (now.idle - before.idle) / (now.all - before.all))
    return `processors ${busy.toFixed(0)} % busy${busy > 95 ? ', so this machine is the limit' : ''}`
  }
}

/** Lets the visitors call from several processes: one alone could not ask as fast as four processes answer. */
async function play(...[visitors, ...circumstances]: Parameters<typeof playTogether>) {
  const howBusy = watchProcessors()
  const parts = await Promise.all(
    Array.from({ length: CROWDS }, async (_, number) => {
      const own = visitors.filter((_, index) => index % CROWDS === number)
      const crowd = fork('bench/load/crowd.ts', { execArgv: ['--import', 'tsx'], serialization: 'advanced' })
      crowd.send([own, ...circumstances])
      const [played]: [Played] = await Promise.race([
        once(crowd, 'message') as Promise<[Played]>,
        once(crowd, 'exit').then(() => Promise.reject(new Error('A crowd has ended too soon'))),
      ])
      return played
    }),
  )
  const [feed = [], look = [], write = [], picture = []] = KINDS.map((kind) =>
    parts.flatMap(({ times }) => times[kind]),
  )
  return {
    times: { feed, look, write, picture },
    failures: parts.flatMap(({ failures }) => failures),
    machine: howBusy(),
  }
}

/** How many transactions have been undone, counted by the database for all processes together. */
const countUndone = (settings: Settings) =>
  runCommand(settings, async ({ database }) => {
    const [row] = await database.query<{ count: number }>(
      sql`select xact_rollback as count from pg_stat_database where datname = current_database()`,
    )
    return row?.count ?? 0
  })

type Watched = Awaited<ReturnType<typeof play>>

const callsOf = ({ times }: Played) => KINDS.flatMap((kind) => times[kind]).length / SECONDS

function report(played: Watched, calmFeed: number): boolean {
  const { times, failures, machine } = played
  console.log(`  ${callsOf(played).toFixed(0)} calls a second; ${machine}
  failures: ${failures.length} ${[...new Set(failures)].join(', ')}`)
  const spreads = KINDS.map((kind) => {
    const sorted = times[kind].toSorted((one, other) => one - other)
    const slowest = sorted[Math.floor(sorted.length * 0.99)] ?? Number.NaN
    const ratio = slowest / median(sorted)
    console.log(
      `  ${kind}: median ${median(sorted).toFixed(0)} ms, the slowest 1 % from ${slowest.toFixed(0)} ms, ${ratio.toFixed(1)} times that of ${ALLOWED_SPREAD}`,
    )
    return ratio
  })
  const delay = median(times.feed) / calmFeed
  console.log(
    `  a feed takes ${delay.toFixed(1)} times the ${calmFeed.toFixed(0)} ms of a calm server, of ${ALLOWED_DELAY}`,
  )
  return Math.max(...spreads) < ALLOWED_SPREAD && delay < ALLOWED_DELAY && failures.length === 0
}

/** Whether a stranger who asks for a lot at once holds up only himself. */
async function withstands(visitors: Visitor[], origins: string[]): Promise<boolean> {
  const others = visitors.slice(0, OTHERS)
  const usual = await play(others, origins, SECONDS_OF_FLOOD)
  console.log(`  ${OTHERS} people alone: ${usual.machine}`)
  let holds = true
  for (const name of Object.keys(FLOODS)) {
    const seconds = SECONDS_OF_FLOOD + ARRIVAL_MS / 1000
    const stranger = promisify(execFile)(process.execPath, [
      ...['--import', 'tsx', 'bench/load/stranger.ts', name, String(seconds), ...origins],
    ])
    const { times, failures, machine } = await play(others, origins, SECONDS_OF_FLOOD)
    const { stdout } = await stranger
    const delays = KINDS.map((kind) => median(times[kind]) / median(usual.times[kind]))
    const row = KINDS.map((kind, index) => `${kind} ${delays[index]?.toFixed(1)}`).join(', ')
    console.log(`  ${stdout.trim()}: ${row} times the usual of ${ALLOWED_DELAY}; ${machine}`)
    for (const failure of new Set(failures)) console.log(`    ${failure}`)
    holds &&= Math.max(...delays) < ALLOWED_DELAY && failures.length === 0
  }
  return holds
}

export async function measure(): Promise<boolean> {
  const [storage, silence] = await Promise.all([ownStorage(), silentServer()])
  const { environment, start, killAll } = backendProcesses({
    ...storage.variables,
    PORT: '0',
    LISTEN_HOST: 'localhost',
    DEVELOPMENT: '0',
    TRUSTED_PROXIES: 'loopback',
    MAP_TILE_URL: `${silence}/{z}/{x}/{y}`,
    MAP_ATTRIBUTION: 'Nobody',
    GEOCODER_URL: silence,
  })
  const hasServer = !!storage.settings.databaseUrl
  const settings = readSettings(environment)
  try {
    const visitors = await runCommand(settings, async (services) => {
      await fillCity(services, CENTRE, LISTINGS)
      // The rows of near-empty tables lie on a few pages, where people who have nothing to do with each other conflict.
      await fillChats(services, CHATS_OF_LISTING)
      return services.transaction(findVisitors)
    })
    const processes = await Promise.all(Array.from({ length: hasServer ? PROCESSES : 1 }, start))
    const origins = processes.map(({ origin }) => origin)
    // The first word of a chat is the buyer's.
    for (const { login, chat, network } of visitors.filter((_, index) => index % 2 === 0))
      await writingAbout(chat.listing, chat.buyerId)(new Person(login, origins[0], network), 'Hello')

    // A process that has just started is slow: all are to have served before.
    await play(visitors, origins, SECONDS / 2)
    const alone = await play(visitors.slice(0, 1), origins, SECONDS / 5, ['feed'])
    const playOn = async (count: number) => {
      console.log(`  ${PEOPLE} people for ${SECONDS} s, ${LISTINGS} listings; processes: ${count}`)
      const undoneBefore = hasServer ? await countUndone(settings) : 0
      const played = await play(visitors, origins.slice(0, count), SECONDS)
      const holds = report(played, median(alone.times.feed))
      if (hasServer) {
        const undone = (await countUndone(settings)) - undoneBefore
        console.log(`  transactions undone by conflicts, or begun again to write: ${undone}`)
      }
      return { holds, calls: callsOf(played), hasFailed: played.failures.length > 0 }
    }
    const one = await playOn(1)
    let holds = one.holds
    if (hasServer) {
      const all = await playOn(PROCESSES)
      const gain = all.calls / one.calls
      console.log(
        `  ${PROCESSES} processes serve ${gain.toFixed(1)} times the calls of one, of ${EXPECTED_GAIN}`,
      )
      // The spread of all processes does not count: most people wait less then, so the slowest stand out more.
      holds &&= !all.hasFailed && gain >= EXPECTED_GAIN
    }
    return (await withstands(visitors, origins)) && holds
  } finally {
    await killAll()
    await storage.remove()
  }
}
