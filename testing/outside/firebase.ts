import { generateKeyPairSync, randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { writeFile } from 'node:fs/promises'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { json, text } from 'node:stream/consumers'
import { jwtVerify } from 'jose'
import { readSettings } from '../../backend/settings'

interface SentMessage {
  token: string
  notification: { body: string }
  data: Record<string, string>
  android: { priority: string; notification: { tag: string } }
}

/** How the service turns a message down. */
export interface Refusal {
  status: number
  errorCode?: string
}

const PROJECT = 'tolvane-test'
const ACCOUNT = 'push@tolvane-test.example'

/** Plays the two addresses of Firebase that a push needs: one gives access tokens, the other takes messages. */
export async function openFirebase(folder: string) {
  const delivered: SentMessage[] = []
  /** For each phone, how its next messages are turned down. */
  const refusals = new Map<string, Refusal[]>()
  const accessTokens = new Set<string>()
  const { publicKey, privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 })

  async function giveToken(request: IncomingMessage) {
    const form = new URLSearchParams(await text(request))
    const { payload, protectedHeader } = await jwtVerify(form.get('assertion') ?? '', publicKey, {
      issuer: ACCOUNT,
      audience: `${url}/token`,
      algorithms: ['RS256'],
      maxTokenAge: '1 hour',
      requiredClaims: ['exp'],
    })
    const isRight =
      form.get('grant_type') === 'urn:ietf:params:oauth:grant-type:jwt-bearer' &&
      payload.scope === 'https://www.googleapis.com/auth/firebase.messaging' &&
      protectedHeader.kid === 'key-1'
    if (!isRight) return { status: 400, answer: { error: 'invalid_grant' } }
    const token = randomUUID()
    accessTokens.add(token)
    return { status: 200, answer: { access_token: token, expires_in: 3599, token_type: 'Bearer' } }
  }

  async function takeMessage(request: IncomingMessage) {
    const { message } = (await json(request)) as { message: SentMessage }
    const refuse = ({ status, errorCode }: Refusal) => ({
      status,
      answer: { error: { code: status, details: errorCode ? [{ errorCode }] : undefined } },
    })
    if (!accessTokens.has(request.headers.authorization?.replace('Bearer ', '') ?? ''))
      return refuse({ status: 401 })
    if (Object.values(message.data).some((value) => typeof value !== 'string'))
      return refuse({ status: 400, errorCode: 'INVALID_ARGUMENT' })
    const refusal = refusals.get(message.token)?.shift()
    if (refusal) return refuse(refusal)
    delivered.push(message)
    return { status: 200, answer: { name: `projects/${PROJECT}/messages/${delivered.length}` } }
  }

  const roads: Record<string, typeof takeMessage | typeof giveToken> = {
    'POST /token': giveToken,
    [`POST /v1/projects/${PROJECT}/messages:send`]: takeMessage,
  }
  const server = createServer((request, response) => {
    const road = roads[`${request.method} ${request.url}`]
    Promise.resolve(road?.(request) ?? { status: 404, answer: {} }).then(
      ({ status, answer }) =>
        response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(answer)),
      () => response.writeHead(400).end('{}'),
    )
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  const file = join(folder, 'service-account.json')
  const account = {
    project_id: PROJECT,
    client_email: ACCOUNT,
    private_key_id: 'key-1',
    private_key: privateKey.export({ type: 'pkcs8', format: 'pem' }),
    token_uri: `${url}/token`,
  }
  await writeFile(file, JSON.stringify(account))
  const { firebase } = readSettings({ FIREBASE_SERVICE_ACCOUNT: file })
  return {
    settings: firebase && { ...firebase, apiUrl: url },
    delivered,
    refusals,
    /** Refuses every access token given so far, as when a key is withdrawn. */
    forgetTokens: () => accessTokens.clear(),
    tokensGiven: () => accessTokens.size,
    close: () => server.close(),
  }
}
