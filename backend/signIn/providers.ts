import { createPrivateKey } from 'node:crypto'
import { SignJWT } from 'jose'
import {
  allowInsecureRequests,
  Configuration,
  type CustomFetch,
  customFetch,
  discovery,
  fetchProtectedResource,
  type ServerMetadata,
  type TokenEndpointResponse,
  type TokenEndpointResponseHelpers,
} from 'openid-client'
import { z } from 'zod'
import type { SocialProvider } from '../../contract/people/account'
import type { Settings } from '../settings'
import type { SignedIn } from './answer'

export interface OpenIdSettings {
  /** The ids under which the app is registered. The first is the one that sends people there. */
  clientIds: [string, ...string[]]
  issuerUrl: string
  /** The address of the issuer's keys, where that is not the one that the issuer names. */
  keysUrl?: string
}

export interface GoogleSettings extends OpenIdSettings {
  clientSecret: string
}

export interface AppleSettings extends OpenIdSettings {
  teamId: string
  keyId: string
  /** PEM text. */
  privateKey: string
}

export interface FacebookSettings {
  appId: string
  appSecret: string
  loginUrl: string
  graphUrl: string
  /** The address that checks tokens, where that is not the graph's own. */
  tokenCheckUrl?: string
}

export const PROVIDER_NAMES: Record<SocialProvider, string> = {
  facebook: 'Facebook',
  google: 'Google',
  apple: 'Apple',
}

export const PROVIDER_TIMEOUT_MS = 10_000

/** All requests made with one of these share the time that a provider has. */
function impatientFetch(): CustomFetch {
  const signal = AbortSignal.timeout(PROVIDER_TIMEOUT_MS)
  return (address, options) => fetch(address, { ...options, signal } as RequestInit)
}

/** Only an address in the settings can be without encryption: that of a test or a sandbox. */
const isPlain = (address: string) => address.startsWith('http:')

/** What providers publish about themselves, by address. It stays the same for years. */
const published = new Map<string, Promise<ServerMetadata>>()

export function publishedBy(issuerUrl: string, ask = impatientFetch()): Promise<ServerMetadata> {
  const known = published.get(issuerUrl)
  if (known) return known
  const options = { [customFetch]: ask, execute: isPlain(issuerUrl) ? [allowInsecureRequests] : [] }
  const asked = discovery(new URL(issuerUrl), 'anybody', undefined, undefined, options).then((answer) =>
    answer.serverMetadata(),
  )
  published.set(issuerUrl, asked)
  asked.catch(() => published.delete(issuerUrl))
  return asked
}

function clientAt(server: ServerMetadata, id: string, secret: string, ask: CustomFetch) {
  const client = new Configuration(server, id, secret)
  client[customFetch] = ask
  if (isPlain(server.token_endpoint ?? '')) allowInsecureRequests(client)
  return client
}

async function openIdClient({ issuerUrl, clientIds: [id] }: OpenIdSettings, secret: string) {
  const ask = impatientFetch()
  return clientAt(await publishedBy(issuerUrl, ask), id, secret, ask)
}

function facebookClient({ appId, appSecret, loginUrl, graphUrl }: FacebookSettings) {
  const server = {
    issuer: 'https://www.facebook.com',
    authorization_endpoint: loginUrl,
    token_endpoint: `${graphUrl}/oauth/access_token`,
    userinfo_endpoint: `${graphUrl}/me?fields=name,email,picture.type(large)`,
  }
  return clientAt(server, appId, appSecret, impatientFetch())
}

const appleSecret = ({ teamId, keyId, privateKey, issuerUrl, clientIds: [id] }: AppleSettings) =>
  new SignJWT()
    .setProtectedHeader({ alg: 'ES256', kid: keyId })
    .setIssuer(teamId)
    .setSubject(id)
    .setAudience(issuerUrl)
    .setIssuedAt()
    .setExpirationTime('5 minutes')
    .sign(createPrivateKey(privateKey))

interface Provider {
  /** Nothing when the settings lack the provider. A client serves one half of a visit: the way there or back. */
  connection(settings: Settings): (() => Promise<Configuration>) | undefined
  scope: string
  /** Whether a visit has a nonce, a code challenge and an id token; else it is plain OAuth. */
  isOpenId: boolean
  /** The answer comes as a form that another site posts, not in an address. */
  postsAnswer?: true
  /** `form` is what the person brought back. */
  signedIn(
    tokens: TokenEndpointResponse & TokenEndpointResponseHelpers,
    form: Record<string, string>,
    client: Configuration,
  ): SignedIn | Promise<SignedIn>
}

const idClaims = z.object({
  sub: z.string(),
  name: z.string().optional(),
  email: z.string().optional(),
  picture: z.string().optional(),
})

const appleUser = z.object({
  name: z.object({ firstName: z.string(), lastName: z.string() }).partial().optional(),
})

const facebookProfile = z.object({
  name: z.string().optional(),
  email: z.string().optional(),
  picture: z.object({ data: z.object({ url: z.string() }) }).optional(),
})

export const PROVIDERS: Record<SocialProvider, Provider> = {
  google: {
    connection: ({ google }) => google && (() => openIdClient(google, google.clientSecret)),
    scope: 'openid email profile',
    isOpenId: true,
    signedIn(tokens) {
      const { name, email, picture } = idClaims.parse(tokens.claims())
      return { token: tokens.id_token ?? '', name, email, photo: picture }
    },
  },

  apple: {
    connection: ({ apple }) => apple && (async () => openIdClient(apple, await appleSecret(apple))),
    scope: 'openid email name',
    isOpenId: true,
    postsAnswer: true,
    signedIn(tokens, { user = '{}' }) {
      const { sub, email } = idClaims.parse(tokens.claims())
      // Apple tells the name once, at the first visit.
      const { firstName = '', lastName = '' } = appleUser.parse(JSON.parse(user)).name ?? {}
      return { token: tokens.id_token ?? '', name: `${firstName} ${lastName}`.trim(), email, user: sub }
    },
  },

  facebook: {
    connection: ({ facebook }) => facebook && (async () => facebookClient(facebook)),
    scope: 'public_profile,email',
    isOpenId: false,
    async signedIn({ access_token }, _, client) {
      const address = new URL(client.serverMetadata().userinfo_endpoint ?? '')
      const response = await fetchProtectedResource(client, access_token, address, 'GET')
      const { name, email, picture } = facebookProfile.parse(await response.json())
      return { token: access_token, name, email, photo: picture?.data.url }
    },
  },
}
