import { once } from 'node:events'
import { createServer, type ServerResponse } from 'node:http'
import { type AddressInfo, createServer as createHolder } from 'node:net'
import { networkInterfaces } from 'node:os'
import { expect, onTestFinished, test, vi } from 'vitest'
import { listen } from './listen'

test('a connection ends with the answer that was under way when the server stopped', {
  timeout: 30_000,
}, async () => {
  // Requests that are under way get a moment to finish. Here it never ends.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const answer = vi.fn((_, response: ServerResponse) => response)
  const { port, close } = await listen(createServer(answer), { port: 0, host: '127.0.0.1' })
  const reply = fetch(`http://127.0.0.1:${port}/`)
  await expect.poll(() => answer.mock.results).toHaveLength(1)

  const closed = close()
  answer.mock.results[0]?.value.end('all')
  expect(await (await reply).text()).toBe('all')
  await closed
})

const loopbacks = Object.values(networkInterfaces()).flatMap((addresses = []) =>
  addresses.flatMap(({ internal, address }) => (internal ? address : [])),
)

test.each(loopbacks)('a port that somebody else has at %s is told with its setting', async (address) => {
  const holder = createHolder().listen(0, address)
  await once(holder, 'listening')
  const { port } = holder.address() as AddressInfo
  await expect(listen(createServer(), { port, host: 'localhost' })).rejects.toThrow(/PORT.*EADDRINUSE/)
  holder.close()
})
