import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import sharp from 'sharp'
import { type Person, stranger } from '../../testing/people'
import { homeRequest } from '../feed'

export const NETWORK = '203.0.113.66'

/** As large as the back end accepts pictures, but only a few kilobytes to send. */
const blankPicture = await sharp({ create: { width: 4000, height: 4000, channels: 3, background: 'white' } })
  .withExif({ IFD0: { Artist: 'Robin' } })
  .jpeg()
  .toBuffer()

interface Flood {
  atOnce: number
  ask(visitor: Person): Promise<unknown>
}

/** What one stranger can ask for, who need not wait for an answer to ask for more. */
export const FLOODS: Record<string, Flood> = {
  'sign-ups': {
    atOnce: 200,
    ask: ({ origin }) =>
      stranger(origin, NETWORK).call('tolvane:signup_with_email', {
        email: `${randomUUID()}@example.org`,
        full_name: 'Robin Tester',
        password: 'long enough',
      }),
  },
  feeds: {
    atOnce: 170,
    ask: (visitor) => visitor.call('tolvane:queryProductsNearby', homeRequest('recently-added')),
  },
  'large pictures': {
    atOnce: 42,
    async ask(visitor) {
      const { name } = await visitor.upload(blankPicture)
      return get(visitor.origin, `cs420/s300x300/files/${name}`)
    },
  },
  'maps of a silent tile server': {
    atOnce: 42,
    ask: ({ origin }) => get(origin, `maps/api/staticmap?center=${anyPoint()}&size=640x640`),
  },
  'places of a silent geocoder': {
    atOnce: 170,
    ask: ({ origin }) => get(origin, `api/geo/places?query=high street ${randomUUID()}`),
  },
}

const anyPoint = () => `${(Math.random() * 80).toFixed(2)},${(Math.random() * 170).toFixed(2)}`

async function get(origin: string, path: string) {
  const response = await fetch(`${origin}/${path}`, { headers: { 'X-Forwarded-For': NETWORK } })
  await response.arrayBuffer()
  if (!response.ok) throw new Error(`It answered ${response.status}`)
}

/** A server that takes every connection and never says a word. */
export async function silentServer() {
  const server = createServer(() => {})
  await once(server.listen(0, '127.0.0.1').unref(), 'listening')
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}
