import { randomUUID } from 'node:crypto'
import { apiRoutes } from '../../backend/api/apiRoutes'
import type { Request } from '../../backend/http/router'
import type { Backend } from '../../backend/startBackend'
import type { ArgumentsOf, FunctionName } from '../../contract/functions'

const WARM_UP_ROUNDS = 20
export const ROUNDS = 100

export const bodyOf = (name: FunctionName, ...args: unknown[]) => JSON.stringify({ name, args })
export const headersOf = (token: string) => ({ authorization: `Bearer ${token}`, 'x-call-id': randomUUID() })

/**
 * Calls a server function inside this process, from the bytes of the request to the text of the answer: session,
 * checks, queries, includes and presentation, but no network.
 */
export function routeCaller<Name extends FunctionName>(
  { url, services }: Backend,
  token: string,
  name: Name,
) {
  const route = apiRoutes.find(({ path }) => path === '/api/fn')
  return async (...args: ArgumentsOf<Name>): Promise<string> => {
    const request: Request = {
      url: new URL('api/fn', url),
      params: {},
      headers: headersOf(token),
      network: '',
      upload: async () => ({}),
      body: async () => Buffer.from(bodyOf(name, ...args)),
      form: async () => ({}),
    }
    const reply = await route?.handle(request, services)
    if (reply?.status !== 200) throw new Error(`${name} answered ${reply?.body}`)
    return String(reply.body)
  }
}

/**
 * Times the tasks in turns and in changing order, so that a busy machine slows all alike. `settle` follows each,
 * untimed.
 */
export async function timesOf(tasks: (() => Promise<unknown>)[], settle?: () => Promise<unknown>) {
  const timed = tasks.map((task) => ({ task, times: [] as number[] }))
  for (let round = -WARM_UP_ROUNDS; round < ROUNDS; round++) {
    const lots = timed.map((entry) => ({ ...entry, lot: Math.random() }))
    for (const { task, times } of lots.sort((a, b) => a.lot - b.lot)) {
      const start = performance.now()
      await task()
      if (round >= 0) times.push(performance.now() - start)
      await settle?.()
    }
  }
  return timed.map(({ times }) => times)
}

export const row = (head: string, cells: (number | string)[]) =>
  `  ${head.padEnd(15)}${cells.map((cell) => (typeof cell === 'number' ? cell.toFixed(2) : cell).padStart(10)).join('')}`
