import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { Agent, type IncomingMessage, request } from 'node:http'
import { setTimeout as sleep } from 'node:timers/promises'
import sharp from 'sharp'
import type { FeedOrder } from '../../contract/listings/feeds'
import type { LoginReply } from '../../contract/people/account'
import { toWire } from '../../contract/wire/wire'
import { inboxOf, writingAbout } from '../../testing/chats'
import { Person } from '../../testing/people'
import { homeRequest } from '../feed'
import { searchRequest } from '../search'

/** How long the calls are not measured, while people come one by one to a server that has just started. */
export const ARRIVAL_MS = 3000

const anyOf = <Item>(items: readonly Item[]) => items[Math.floor(Math.random() * items.length)] as Item

type Listing = Parameters<typeof writingAbout>[0]

const agent = new Agent({ keepAlive: true })

/** Receives replies without reading them: that would cost this machine as much as serving them. */
class Caller extends Person {
  override async post<Result>(path: string, body: unknown, callId?: string): Promise<Result> {
    if (body instanceof FormData) return super.post(path, body, callId)
    const headers = {
      Authorization: `Bearer ${this.token}`,
      'Accept-Encoding': 'gzip',
      'X-Call-Id': callId ?? randomUUID(),
      'X-Forwarded-For': this.network,
    }
    const asking = request(`${this.origin}/api/${path}`, { method: 'POST', agent, headers })
    asking.end(JSON.stringify(toWire(body)))
    const [reply] = (await once(asking, 'response')) as [IncomingMessage]
    await once(reply.resume(), 'end')
    if (reply.statusCode !== 200) throw new Error(`${path} was answered with ${reply.statusCode}`)
    return {} as Result
  }
}

/** Somebody with a chat about one of the listings, and with others to look at. */
export interface Visitor {
  login: LoginReply
  network: string
  chat: { listing: Listing; buyerId: string }
  listings: readonly Listing[]
}

/** `caller` tells as whom to call: each call may reach any process. */
type Act = (visitor: Visitor & { caller(): Person }) => Promise<unknown>

const feed =
  (order: FeedOrder): Act =>
  ({ caller }) =>
    caller().call('tolvane:queryProductsNearby', homeRequest(order))
const openListing: Act = ({ caller, listings }) => caller().query('product', { _id: anyOf(listings)._id })
const write =
  (words: string): Act =>
  ({ caller, chat }) =>
    writingAbout(chat.listing, chat.buyerId)(caller(), words)

/** What a visitor does, for each kind of call. What is named more often is done more often. */
const ACTS: Record<'feed' | 'look' | 'write' | 'picture', Act[]> = {
  feed: [feed('recently-added'), feed('nearest')],
  look: [
    openListing,
    openListing,
    ({ caller }) =>
      caller().call('tolvane:searchProducts', searchRequest(anyOf(['bike', 'green sofa', 'lamp']))),
    ({ caller }) => inboxOf(caller()),
  ],
  write: [
    write('Is it still there?'),
    write('I can come on Friday.'),
    ({ caller, listings }) => caller().call('tolvane:likeProduct', anyOf(listings)._id),
  ],
  picture: [
    async ({ caller }) => {
      const { origin, name } = { ...caller(), ...(await caller().upload(smallPicture)) }
      await (await fetch(`${origin}/cs420/s300x300/files/${name}`)).arrayBuffer()
    },
  ],
}
const smallPicture = await sharp({ create: { width: 900, height: 1200, channels: 3, background: 'red' } })
  .jpeg()
  .toBuffer()

type Kind = keyof typeof ACTS
export const KINDS = Object.keys(ACTS) as Kind[]

export interface Played {
  times: Record<Kind, number[]>
  failures: string[]
}

/** Lets each visitor do one thing after the other without a pause, for this long. */
export async function play(
  visitors: readonly Visitor[],
  origins: readonly string[],
  seconds: number,
  kinds = KINDS,
): Promise<Played> {
  const acts = kinds.flatMap((kind) => ACTS[kind].map((act) => ({ kind, act })))
  const times: Played['times'] = { feed: [], look: [], write: [], picture: [] }
  const failures: string[] = []
  const opening = performance.now() + ARRIVAL_MS
  const end = opening + seconds * 1000
  const stay = async (visitor: Visitor) => {
    const people = origins.map((origin) => new Caller(visitor.login, origin, visitor.network))
    const visit = { ...visitor, caller: () => anyOf(people) }
    await sleep(Math.random() * ARRIVAL_MS)
    while (performance.now() < end) {
      const { kind, act } = anyOf(acts)
      const start = performance.now()
      await act(visit).catch((error) => failures.push(String(error)))
      if (start > opening) times[kind].push(performance.now() - start)
    }
  }
  await Promise.all(visitors.map(stay))
  return { times, failures }
}
