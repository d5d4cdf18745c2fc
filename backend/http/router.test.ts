import { createServer } from 'node:http'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Services } from '../context'
import { readSettings } from '../settings'
import { createRouter } from './router'

test.each([
  ['text/html,*/*', 'Something went wrong'],
  ['*/*', '{"error":{"code":10000,"message":""}}'],
])('whoever accepts %s is told of a failure by %s', async (accept, words) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const handle = () => Promise.reject(new Error('The disk is full'))
  const router = createRouter([{ method: 'GET', path: '/page', handle }], {
    settings: { ...readSettings({}), publicUrl: 'http://localhost/' },
  } as Services)
  const server = createServer(router).listen(0)
  onTestFinished(() => void server.close())
  const { port } = server.address() as { port: number }
  expect(await (await fetch(`http://localhost:${port}/page`, { headers: { accept } })).text()).toContain(
    words,
  )
})
