import {
  authorizationCodeGrant,
  buildAuthorizationUrl,
  calculatePKCECodeChallenge,
  ResponseBodyError,
  randomNonce,
  randomPKCECodeVerifier,
  randomState,
} from 'openid-client'
import { z } from 'zod'
import { SOCIAL_PROVIDERS, type SocialProvider } from '../../contract/people/account'
import { isFirstIn } from '../api/allowances'
import type { RunningSettings, Services } from '../context'
import { type Reply, redirect } from '../http/reply'
import type { Request, Route } from '../http/router'
import { logFailure } from '../log'
import { backToAppPage, wayBack } from '../pages/backToApp'
import { emblem } from '../pages/emblems'
import { html } from '../pages/html'
import { page } from '../pages/page'
import { keptSecret, seal, unseal } from '../secrets'
import { answerAddress } from './answer'
import { PROVIDER_NAMES, PROVIDERS } from './providers'

const VISIT_MINUTES = 20

/** What the browser keeps of a visit, in a sealed cookie, until the person comes back. */
const visitShape = z.object({
  /** The app's own, which it gets back unchanged. */
  appState: z.string(),
  state: z.string(),
  nonce: z.string(),
  verifier: z.string(),
  endsAt: z.number(),
})

type Visit = z.infer<typeof visitShape>

const returnAddress = (provider: SocialProvider, { publicUrl }: RunningSettings) =>
  new URL(`signin/${provider}/return`, publicUrl)

const sealingKey = ({ database }: Services) => keptSecret(database, 'sign-in visits')

async function cookieFor(provider: SocialProvider, visit: Visit, services: Services) {
  const { pathname, protocol } = returnAddress(provider, services.settings)
  const { postsAnswer } = PROVIDERS[provider]
  return [
    `signin=${seal(JSON.stringify(visit), await sealingKey(services))}`,
    `Path=${pathname}`,
    `Max-Age=${VISIT_MINUTES * 60}`,
    'HttpOnly',
    // A form that another site posts brings only cookies with `SameSite=None`, and those must be secure.
    `SameSite=${postsAnswer ? 'None' : 'Lax'}`,
    ...(postsAnswer || protocol === 'https:' ? ['Secure'] : []),
  ].join('; ')
}

/** The visit to which `state` belongs, if this browser began it and has not come back yet. */
async function endVisit(state: string | undefined, { headers }: Request, services: Services) {
  const [, sealed = ''] = /(?:^|; )signin=([^;]+)/.exec(headers.cookie ?? '') ?? []
  const key = await sealingKey(services)
  let visit: Visit
  try {
    visit = visitShape.parse(JSON.parse(unseal(sealed, key)))
  } catch {
    return undefined
  }
  if (visit.state !== state || visit.endsAt < Date.now()) return undefined
  const isFirstReturn = await isFirstIn(services.database, `signin ${state}`, `${VISIT_MINUTES} minutes`)
  return isFirstReturn ? visit : undefined
}

const notSignedIn = (sentence: string, appState = ''): Reply =>
  page(
    'Not signed in',
    html`<p>${sentence}</p>${wayBack('Back to Tolvane', answerAddress(appState))}`,
    200,
    emblem('door'),
  )

function failed(provider: SocialProvider, error: unknown, appState: string) {
  const name = PROVIDER_NAMES[provider]
  // The provider's code says what is wrong: "invalid_client", for one, means a wrong secret.
  const code = error instanceof ResponseBodyError ? ` (${error.error})` : ''
  logFailure(`Signing in with ${name}${code}`, error)
  return notSignedIn(`${name} is not available. Please try again, or choose another way.`, appState)
}

async function begin(provider: SocialProvider, { url }: Request, services: Services) {
  const { connection, scope, isOpenId, postsAnswer } = PROVIDERS[provider]
  const connect = connection(services.settings)
  if (!connect) return undefined
  const visit: Visit = {
    appState: url.searchParams.get('state') ?? '',
    state: randomState(),
    nonce: randomNonce(),
    verifier: randomPKCECodeVerifier(),
    endsAt: Date.now() + VISIT_MINUTES * 60_000,
  }
  try {
    const address = buildAuthorizationUrl(await connect(), {
      redirect_uri: returnAddress(provider, services.settings).href,
      scope,
      state: visit.state,
      ...(postsAnswer && { response_mode: 'form_post' }),
      // Google would take whoever was signed in last, also for the next person on a shared device.
      ...(provider === 'google' && { prompt: 'select_account' }),
      ...(isOpenId && {
        nonce: visit.nonce,
        code_challenge: await calculatePKCECodeChallenge(visit.verifier),
        code_challenge_method: 'S256',
      }),
    })
    const reply = redirect(address.href)
    reply.headers['Set-Cookie'] = await cookieFor(provider, visit, services)
    return reply
  } catch (error) {
    return failed(provider, error, visit.appState)
  }
}

const fields = z.record(z.string(), z.string())

/** What providers call it when somebody changes their mind. */
const CANCELS = ['access_denied', 'user_cancelled_authorize']

async function comeBack(provider: SocialProvider, request: Request, services: Services) {
  const { settings } = services
  const { connection, isOpenId, postsAnswer, signedIn } = PROVIDERS[provider]
  const connect = connection(settings)
  if (!connect) return undefined
  const answer = fields.parse(
    postsAnswer ? await request.form() : Object.fromEntries(request.url.searchParams),
  )
  const visit = await endVisit(answer.state, request, services)
  if (!visit) return notSignedIn('This sign-in has ended. Please start again in the app.')
  const { appState, state, nonce, verifier } = visit
  if (CANCELS.includes(answer.error ?? ''))
    return backToAppPage(settings, 'Not signed in', answerAddress(appState), 'door')
  try {
    const address = returnAddress(provider, settings)
    address.search = String(new URLSearchParams(answer))
    const client = await connect()
    const tokens = await authorizationCodeGrant(client, address, {
      expectedState: state,
      ...(isOpenId && { expectedNonce: nonce, pkceCodeVerifier: verifier, idTokenExpected: true }),
    })
    const person = await signedIn(tokens, answer, client)
    return backToAppPage(settings, 'Signed in', answerAddress(appState, person))
  } catch (error) {
    return failed(provider, error, appState)
  }
}

/** The way to the providers that the settings name, and back. */
export const signInRoutes = SOCIAL_PROVIDERS.flatMap((provider): Route[] => [
  {
    method: 'GET',
    path: `/signin/${provider}`,
    handle: (request, services) => begin(provider, request, services),
  },
  {
    method: PROVIDERS[provider].postsAnswer ? 'POST' : 'GET',
    path: `/signin/${provider}/return`,
    handle: (request, services) => comeBack(provider, request, services),
  },
])
