import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer, IncomingMessage, request, type ServerResponse } from 'node:http'
import { type AddressInfo, Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { readBody, readUpload } from './bodies'

test('a body whose sender has gone before it is read is not waited for', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'tolvane-'))
  const server = createServer().listen(0, '127.0.0.1')
  onTestFinished(async () => {
    server.close()
    await rm(folder, { recursive: true })
  })
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  const headers = { 'Content-Type': 'multipart/form-data; boundary=x' }
  const sending = request({ port, host: '127.0.0.1', method: 'POST', headers }).on('error', () => {})
  sending.write('--x')
  const [incoming] = (await once(server, 'request')) as [IncomingMessage]
  sending.destroy()
  await expect.poll(() => incoming.destroyed).toBe(true)
  for (const reading of [readBody(incoming, 1000), readUpload(incoming, 1000, join(folder, 'file'))])
    await expect(reading).rejects.toThrow('broke off')
})

test('a body that trickles in is not waited for longer than a minute', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const incoming = new IncomingMessage(new Socket())
  const reading = readBody(incoming, 1000)
  const outcome = expect(reading).rejects.toThrow('broke off')
  for (let second = 0; second <= 60; second++) {
    incoming.push('a')
    await vi.advanceTimersByTimeAsync(1000)
  }
  await outcome
  expect(incoming.socket.destroyed).toBe(true)
})

const FULL_DISK = '/dev/full'

test.runIf(existsSync(FULL_DISK))('an upload that meets a full disk fails for that reason', async () => {
  const server = createServer().listen(0, '127.0.0.1')
  onTestFinished(() => void server.close())
  await once(server, 'listening')
  const form = new FormData()
  form.set('file', new Blob([Buffer.alloc(100_000)]), 'a.jpg')
  const { port } = server.address() as AddressInfo
  const sending = fetch(`http://127.0.0.1:${port}`, { method: 'POST', body: form })
  const [incoming, response] = (await once(server, 'request')) as [IncomingMessage, ServerResponse]
  await expect(readUpload(incoming, 1_000_000, FULL_DISK)).rejects.toThrow('ENOSPC')
  response.end()
  await sending
})
