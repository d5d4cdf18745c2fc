import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer, type IncomingMessage, request } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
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
