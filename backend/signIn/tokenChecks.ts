import { createRemoteJWKSet, errors, type JWTPayload, type JWTVerifyGetKey, jwtVerify } from 'jose'
import { z } from 'zod'
import type { SocialProvider } from '../../contract/people/account'
import { BadAnswer } from '../log'
import { tellThePerson, wrongCredentials } from '../refusals'
import type { Settings } from '../settings'
import { type OpenIdSettings, PROVIDER_NAMES, PROVIDER_TIMEOUT_MS, publishedBy } from './providers'

/** Whom a provider vouches for. */
export interface ProviderIdentity {
  /** The provider's own id of the person, which outlives a change of address. */
  subject: string
  /** Only an address that the provider calls verified. */
  verifiedEmail?: string
}

const refusedToken = () => wrongCredentials('token not accepted')

const notSetUp = (provider: SocialProvider) =>
  tellThePerson(`This server is not set up for signing in with ${PROVIDER_NAMES[provider]}.`)

/** Any other failure lies with the provider's key server, and must not look like the person's. */
const FAULTS_OF_A_TOKEN = [
  errors.JWSInvalid,
  errors.JWTInvalid,
  errors.JWTExpired,
  errors.JWTClaimValidationFailed,
  errors.JWSSignatureVerificationFailed,
  errors.JWKSNoMatchingKey,
  errors.JWKSMultipleMatchingKeys,
  errors.JOSEAlgNotAllowed,
  errors.JOSENotSupported,
]

const identityClaims = z.object({
  sub: z.string().min(1),
  email: z.string().optional(),
  // Apple sends a text.
  email_verified: z.union([z.boolean(), z.stringbool()]).optional(),
})

/** The identity in a signed token, once its check has passed. */
export async function identityOf(check: Promise<{ payload: JWTPayload }>): Promise<ProviderIdentity> {
  const { payload } = await check.catch((error) => {
    throw FAULTS_OF_A_TOKEN.some((fault) => error instanceof fault) ? refusedToken() : error
  })
  const { data } = identityClaims.safeParse(payload)
  if (!data) throw refusedToken()
  return { subject: data.sub, verifiedEmail: data.email_verified ? data.email : undefined }
}

/** The sets of keys, by address. A set keeps its keys for a while and asks again when a token names a new one. */
const keySets = new Map<string, JWTVerifyGetKey>()

async function checkByPublishedKeys(
  token: string,
  { issuerUrl, keysUrl, clientIds }: OpenIdSettings,
  issuers = [issuerUrl],
) {
  const address = keysUrl ?? (await publishedBy(issuerUrl)).jwks_uri ?? ''
  const keys =
    keySets.get(address) ?? createRemoteJWKSet(new URL(address), { timeoutDuration: PROVIDER_TIMEOUT_MS })
  keySets.set(address, keys)
  return identityOf(
    jwtVerify(token, keys, {
      issuer: issuers,
      audience: clientIds,
      algorithms: ['RS256'],
      requiredClaims: ['exp'],
    }),
  )
}

const facebookVerdict = z.object({
  data: z.object({ is_valid: z.literal(true), app_id: z.string(), user_id: z.string() }),
})

const CHECKS: Record<SocialProvider, (settings: Settings, token: string) => Promise<ProviderIdentity>> = {
  async google({ google }, token) {
    if (!google) throw notSetUp('google')
    // Google's own id tokens name the issuer in either form.
    return checkByPublishedKeys(token, google, [google.issuerUrl, new URL(google.issuerUrl).host])
  },

  async apple({ apple }, token) {
    if (!apple) throw notSetUp('apple')
    return checkByPublishedKeys(token, apple)
  },

  // Facebook never says whether an address is verified, so its logins join no account by e-mail.
  async facebook({ facebook }, token) {
    if (!facebook) throw notSetUp('facebook')
    const { appId, appSecret, graphUrl, tokenCheckUrl = `${graphUrl}/debug_token` } = facebook
    const address = new URL(tokenCheckUrl)
    address.searchParams.set('input_token', token)
    const response = await fetch(address, {
      headers: { Authorization: `Bearer ${appId}|${appSecret}` },
      signal: AbortSignal.timeout(PROVIDER_TIMEOUT_MS),
    })
    if (response.status >= 500) throw new BadAnswer("Facebook's token check", response.status)
    const verdict = facebookVerdict.safeParse(await response.json()).data?.data
    // A token that the person gave to another app is valid too.
    if (verdict?.app_id !== appId) throw refusedToken()
    return { subject: verdict.user_id }
  },
}

/** Refuses a token that the provider did not make for this app. Goes over the network. */
export const askProvider = (settings: Settings, provider: SocialProvider, token: string) =>
  CHECKS[provider](settings, token)
