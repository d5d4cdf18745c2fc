import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'

export interface Letter {
  to: string
  subject?: string
  text: string
}

/** Takes the mails and SMS of a back end outside development. */
export async function openWebhook() {
  const delivered: Letter[] = []
  /** Receivers whose next message is turned down. */
  const failOnce = new Set<string>()
  const server = createServer(async (request, response) => {
    const letter = (await json(request)) as Letter
    if (failOnce.delete(letter.to)) response.writeHead(503)
    else delivered.push(letter)
    response.end()
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
  return { url, delivered, failOnce, close: () => server.close() }
}
