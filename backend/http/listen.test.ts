import { createServer, type ServerResponse } from 'node:http'
import { expect, onTestFinished, test, vi } from 'vitest'
import { listen } from './listen'

test('a connection ends with the answer that was under way when the server stopped', {
  timeout: 30_000,
}, async () => {
  // The moment of grace never ends.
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
