import { generateKeyPairSync, randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { exportJWK, generateKeyPair, jwtVerify } from 'jose'
import Provider, { interactionPolicy } from 'oidc-provider'
import type { Settings } from '../../backend/settings'

const PHOTO = 'https://photos.example/ada.jpg'

/** A certified OpenID server in the place of Google and Apple, and Facebook's addresses played by hand. */
export async function openSignInProviders() {
  /** Who signs in next, and what goes wrong then. */
  const next = { email: 'ada@example.com', cancels: false, isDown: false }

  const server = createServer((request, response) => {
    answer(request, response).catch(() => response.destroy())
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const issuerUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  const signing = await generateKeyPair('RS256', { extractable: true })
  const appleKey = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const secret = randomUUID()

  const prompts = interactionPolicy.base()
  prompts.add(new interactionPolicy.Prompt({ name: 'select_account', requestable: true }))
  const openId = new Provider(issuerUrl, {
    clients: ['google', 'apple'].map((client_id) => ({
      client_id,
      client_secret: secret,
      // A native client may be sent back to any port.
      application_type: 'native',
      redirect_uris: [`http://localhost/signin/${client_id}/return`],
      token_endpoint_auth_method: 'client_secret_post',
    })),
    ttl: {
      AccessToken: 600,
      AuthorizationCode: 600,
      Grant: 600,
      IdToken: 600,
      Interaction: 600,
      Session: 600,
    },
    cookies: { keys: [randomUUID()] },
    jwks: { keys: [{ ...(await exportJWK(signing.privateKey)), alg: 'RS256', kid: 'one' }] },
    scopes: ['openid', 'email', 'profile', 'name'],
    claims: { openid: ['sub'], email: ['email', 'email_verified'], profile: ['name', 'picture'] },
    conformIdTokenClaims: false,
    features: { devInteractions: { enabled: false } },
    interactions: { policy: prompts, url: (_, { uid }) => `/interaction/${uid}` },
    findAccount: (_, email) => ({
      accountId: email,
      claims: () => ({ sub: email, email, email_verified: true, name: 'Ada Lovelace', picture: PHOTO }),
    }),
    async loadExistingGrant({ oidc }) {
      const grant = new openId.Grant({ clientId: oidc.client?.clientId, accountId: oidc.session?.accountId })
      grant.addOIDCScope('openid email profile name')
      await grant.save()
      return grant
    },
  })
  const { prototype } = openId.Client as unknown as {
    prototype: { clientId: string; compareClientSecret(given: string): unknown }
  }
  prototype.compareClientSecret = async function (given) {
    if (this.clientId === 'google') return given === secret
    const { payload, protectedHeader } = await jwtVerify(given, appleKey.publicKey, {
      issuer: 'OURTEAM',
      subject: 'apple',
      audience: issuerUrl,
      algorithms: ['ES256'],
      maxTokenAge: '180 days',
    })
    return protectedHeader.kid === 'OURKEY' && !!payload.exp
  }
  const openIdAnswer = openId.callback()

  async function facebook(
    request: IncomingMessage,
    response: ServerResponse,
    { pathname, searchParams }: URL,
  ) {
    const reply = (value: object) =>
      response.setHeader('Content-Type', 'application/json').end(JSON.stringify(value))
    if (pathname === '/facebook/dialog') {
      const back = new URL(searchParams.get('redirect_uri') ?? '')
      back.search = String(
        new URLSearchParams({
          state: searchParams.get('state') ?? '',
          ...(next.cancels ? { error: 'access_denied', error_reason: 'user_denied' } : { code: next.email }),
        }),
      )
      return response.writeHead(302, { Location: `${back}#_=_` }).end()
    }
    if (pathname === '/facebook/oauth/access_token') {
      const form = new URLSearchParams(await text(request))
      if (form.get('client_id') !== '4711' || form.get('client_secret') !== 'our-secret')
        return response.writeHead(400).end('{}')
      return reply({
        access_token: `token of ${form.get('code')}`,
        token_type: 'bearer',
        expires_in: 5_183_944,
      })
    }
    if (pathname === '/facebook/debug_token')
      return reply({ data: { is_valid: true, app_id: '4711', user_id: searchParams.get('input_token') } })
    const email = /^Bearer token of (.*)/.exec(request.headers.authorization ?? '')?.[1]
    return reply({ name: 'Ada Lovelace', email, picture: { data: { url: PHOTO } } })
  }

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const url = new URL(request.url ?? '', issuerUrl)
    if (next.isDown && request.method === 'POST') return response.writeHead(503).end()
    if (url.pathname.startsWith('/facebook/')) return facebook(request, response, url)
    if (!url.pathname.startsWith('/interaction/')) return openIdAnswer(request, response)
    const result = next.cancels
      ? { error: 'access_denied' }
      : { login: { accountId: next.email }, consent: {}, select_account: {} }
    return openId.interactionFinished(request, response, result)
  }

  const settings: Partial<Settings> = {
    google: { clientIds: ['google'], clientSecret: secret, issuerUrl },
    apple: {
      clientIds: ['apple'],
      teamId: 'OURTEAM',
      keyId: 'OURKEY',
      privateKey: String(appleKey.privateKey.export({ type: 'pkcs8', format: 'pem' })),
      issuerUrl,
    },
    facebook: {
      appId: '4711',
      appSecret: 'our-secret',
      loginUrl: `${issuerUrl}/facebook/dialog`,
      graphUrl: `${issuerUrl}/facebook`,
    },
  }
  return { next, settings, close: () => server.close() }
}
