import { createPrivateKey } from 'node:crypto'
import { resolve } from 'node:path'
import { isSupportedCountry } from 'libphonenumber-js/min'
import proxyAddress from 'proxy-addr'
import { z } from 'zod'
import type { SocialProvider } from '../contract/people/account'
import type { LatLng } from '../contract/values'
import { type FirebaseSettings, readServiceAccount } from './firebase/serviceAccount'
import { latLngText } from './functions/checks'
import type { PayPalSettings } from './payPal/restApi'
import type { AppleSettings, FacebookSettings, GoogleSettings } from './signIn/providers'

export interface Settings {
  /** 0 takes any free port. */
  port: number
  /** The network interface to listen on; all of them when absent, both loopback addresses for "localhost". */
  host?: string
  /** A PostgreSQL server; without one the embedded database in the data folder serves. */
  databaseUrl?: string
  /** Holds the embedded database and the uploaded files. Processes that share a database share it too. */
  dataFolder: string
  /** The root address under which people reach the server; `http://localhost:<port>/` when absent. */
  publicUrl?: string
  /** The built web app, served beside the API. */
  webAppFolder?: string
  /** Mails, SMS and pushes go to `/outbox`, and stand-ins take the place of outside providers. */
  development: boolean
  /** Addresses or ranges of the proxies whose `X-Forwarded-For` tells who calls; also "loopback". */
  trustedProxies?: string[]
  /** Demanded of every API request when set. */
  apiKey?: string
  /** Outside development, mails and SMS are posted to these addresses as JSON. */
  mailWebhookUrl?: string
  smsWebhookUrl?: string
  /** The most SMS that leave within a day. */
  smsPerDay?: number
  /** The countries to which SMS go, as "GB"; every country when absent. */
  smsCountries?: string[]
  /** Nobody with an unverified e-mail address may sell or close a deal. */
  demandVerifiedEmail?: boolean
  /** The providers with which people can sign in. In development a stand-in plays those that are absent. */
  google?: GoogleSettings
  apple?: AppleSettings
  facebook?: FacebookSettings
  /** With it PayPal itself takes the payments; without it there is the stand-in, in development only. */
  payPal?: PayPalSettings
  /** Where the web app is served, if not by this server: only there does a sign-in hand over its answer. */
  appOrigins?: string[]
  /** The Android app that links may open: its package, and the SHA-256 fingerprints of the keys that sign it. */
  androidPackage?: string
  androidFingerprints?: string[]
  /** The outside addresses that the web app is built with, which its page may therefore load from. */
  appAddresses?: string[]
  /** The address of the map's tiles, and whom to credit. Without them maps show plain ground. */
  mapTiles?: { url: string; credit: string }
  /** The Web Push key pair; made at the first start when absent. */
  pushPublicKey?: string
  pushPrivateKey?: string
  /** Reaches a phone whose app has been stopped. */
  firebase?: FirebaseSettings
  /** Where the example data lies, and where people are taken to be until their device says otherwise. */
  homePlace: LatLng
  /** A file in the .mmdb form that tells where network addresses are. Without it everybody is at the home place. */
  networkDatabase?: string
  /** A database without listings gets example people and listings. On in development unless switched off. */
  exampleData?: boolean
  /** The example listings move to a tester who has none nearby. Only in development. */
  examplesTravel?: boolean
  /**
   * The password of the example people, the outbox and the stand-ins. Development makes one at the first start when it
   * is absent.
   */
  examplePassword?: string
  /** A geocoder that speaks the Nominatim protocol; without one the bundled gazetteer answers. */
  geocoderUrl?: string
  /** Shortens the days that deals and reminders wait, so that their timers can be tried out. */
  waitingDaySeconds?: number
}

export const afterWaitingDays = ({ waitingDaySeconds = 86_400 }: Settings, days: number, from = new Date()) =>
  new Date(from.getTime() + days * waitingDaySeconds * 1000)

export const DEFAULT_HOME_PLACE = { lat: 51.520261, lng: -0.02934 }

const text = z.string().optional()
// A text that is no address at all is spared the further checks.
const webAddress = z.url({ protocol: /^https?$/, abort: true }).optional()
const listOf = (item: z.ZodType<string, string>) =>
  z
    .string()
    .transform((list) => list.split(',').map((part) => part.trim()))
    .pipe(z.tuple([item], item))
    .optional()

function isPrivateKey(pem: string) {
  try {
    return !!createPrivateKey(pem)
  } catch {
    return false
  }
}

/** Its line breaks may be written as \\n, since not every place for settings can hold them. */
const privateKey = z
  .string()
  .transform((text) => text.replaceAll('\\n', '\n'))
  .refine(isPrivateKey, 'must be a private key as PEM text')

const isRoot = (address = 'https://example.com') => new URL(address).href === new URL('/', address).href

function isProxy(address: string) {
  try {
    return !!proxyAddress.compile([address])
  } catch {
    return false
  }
}

const isTileAddress = (address = '{z}{x}{y}') => ['{z}', '{x}', '{y}'].every((part) => address.includes(part))

const environment = z.object({
  PORT: z.coerce.number().int().min(0).max(65535).default(8080),
  LISTEN_HOST: text,
  DATABASE_URL: text,
  DATA_FOLDER: z.string().default('.data'),
  PUBLIC_URL: webAddress.refine(isRoot, 'must be the address of a whole site, without a path'),
  WEB_APP_FOLDER: text,
  DEVELOPMENT: z.stringbool().optional(),
  TRYING_OUT: z.stringbool().default(false),
  TRUSTED_PROXIES: listOf(
    z.string().refine(isProxy, 'must be addresses, ranges such as 10.0.0.0/8, or "loopback"'),
  ),
  API_KEY: text,
  MAIL_WEBHOOK_URL: webAddress,
  SMS_WEBHOOK_URL: webAddress,
  SMS_PER_DAY: z.coerce.number().int().min(1).optional(),
  SMS_COUNTRIES: listOf(z.string().refine(isSupportedCountry, 'must be countries, as GB,IE')),
  DEMAND_VERIFIED_EMAIL: z.stringbool().default(false),
  GOOGLE_CLIENT_IDS: listOf(z.string().min(1)),
  GOOGLE_CLIENT_SECRET: text,
  GOOGLE_ISSUER_URL: webAddress.default('https://accounts.google.com'),
  GOOGLE_KEYS_URL: webAddress,
  APPLE_CLIENT_IDS: listOf(z.string().min(1)),
  APPLE_TEAM_ID: text,
  APPLE_KEY_ID: text,
  APPLE_PRIVATE_KEY: privateKey.optional(),
  APPLE_ISSUER_URL: webAddress.default('https://appleid.apple.com'),
  APPLE_KEYS_URL: webAddress,
  FACEBOOK_APP_ID: text,
  FACEBOOK_APP_SECRET: text,
  FACEBOOK_LOGIN_URL: webAddress.default('https://www.facebook.com/v21.0/dialog/oauth'),
  FACEBOOK_GRAPH_URL: webAddress.default('https://graph.facebook.com/v21.0'),
  FACEBOOK_TOKEN_CHECK_URL: webAddress,
  PAYPAL_CLIENT_ID: text,
  PAYPAL_CLIENT_SECRET: text,
  PAYPAL_PARTNER_ID: text,
  PAYPAL_ATTRIBUTION_ID: text,
  PAYPAL_API_URL: webAddress.default('https://api-m.paypal.com'),
  APP_ORIGINS: listOf(webAddress.unwrap()),
  EXPO_PUBLIC_BUNDLE_ID: z.string().default('com.tolvane.app'),
  ANDROID_FINGERPRINTS: listOf(z.string().regex(/^([\dA-F]{2}:){31}[\dA-F]{2}$/)),
  PUSH_PUBLIC_KEY: z.string().length(87).optional(),
  PUSH_PRIVATE_KEY: z.string().length(43).optional(),
  MAP_TILE_URL: webAddress.refine(isTileAddress, 'must hold {z}, {x} and {y}'),
  MAP_ATTRIBUTION: text,
  GEOIP_DATABASE: text,
  FIREBASE_SERVICE_ACCOUNT: text,
  HOME_PLACE: latLngText.default(DEFAULT_HOME_PLACE),
  EXAMPLE_DATA: z.stringbool().optional(),
  EXAMPLE_PASSWORD: text,
  GEOCODER_URL: webAddress,
  WAITING_DAY_SECONDS: z.coerce.number().positive().optional(),
})

type Given = z.infer<typeof environment>

const PUBLIC_TILES = {
  url: 'https://tile.openstreetmap.org/{z}/{x}/{y}.png',
  credit: '© OpenStreetMap contributors',
}

/** Settings that are of use only together, or nothing when none of them is set. */
function allOrNone<Name extends keyof Given>(given: Given, names: readonly Name[]) {
  const missing = names.filter((name) => !given[name])
  if (missing.length === names.length) return undefined
  if (missing.length > 0) {
    const present = names.filter((name) => given[name])
    throw new Error(`The settings are not complete: ${present.join(', ')} needs ${missing.join(', ')} too.`)
  }
  return given as { [Key in Name]: NonNullable<Given[Key]> }
}

function mapTilesOf(given: Given) {
  const own = allOrNone(given, ['MAP_TILE_URL', 'MAP_ATTRIBUTION'])
  return own && { url: own.MAP_TILE_URL, credit: own.MAP_ATTRIBUTION }
}

function signInSettings(given: Given): Pick<Settings, SocialProvider> {
  const google = allOrNone(given, ['GOOGLE_CLIENT_IDS', 'GOOGLE_CLIENT_SECRET'])
  const apple = allOrNone(given, ['APPLE_CLIENT_IDS', 'APPLE_TEAM_ID', 'APPLE_KEY_ID', 'APPLE_PRIVATE_KEY'])
  const facebook = allOrNone(given, ['FACEBOOK_APP_ID', 'FACEBOOK_APP_SECRET'])
  return {
    google: google && {
      clientIds: google.GOOGLE_CLIENT_IDS,
      clientSecret: google.GOOGLE_CLIENT_SECRET,
      issuerUrl: given.GOOGLE_ISSUER_URL,
      keysUrl: given.GOOGLE_KEYS_URL,
    },
    apple: apple && {
      clientIds: apple.APPLE_CLIENT_IDS,
      teamId: apple.APPLE_TEAM_ID,
      keyId: apple.APPLE_KEY_ID,
      privateKey: apple.APPLE_PRIVATE_KEY,
      issuerUrl: given.APPLE_ISSUER_URL,
      keysUrl: given.APPLE_KEYS_URL,
    },
    facebook: facebook && {
      appId: facebook.FACEBOOK_APP_ID,
      appSecret: facebook.FACEBOOK_APP_SECRET,
      loginUrl: given.FACEBOOK_LOGIN_URL,
      graphUrl: given.FACEBOOK_GRAPH_URL,
      tokenCheckUrl: given.FACEBOOK_TOKEN_CHECK_URL,
    },
  }
}

function payPalSettings(given: Given): PayPalSettings | undefined {
  const own = allOrNone(given, ['PAYPAL_CLIENT_ID', 'PAYPAL_CLIENT_SECRET', 'PAYPAL_PARTNER_ID'])
  return (
    own && {
      clientId: own.PAYPAL_CLIENT_ID,
      clientSecret: own.PAYPAL_CLIENT_SECRET,
      partnerId: own.PAYPAL_PARTNER_ID,
      attributionId: given.PAYPAL_ATTRIBUTION_ID,
      apiUrl: given.PAYPAL_API_URL,
    }
  )
}

export const isLoopbackHost = (host = '') => /^(localhost|127\.0\.0\.1|\[::1\]|::1)(:\d+)?$/.test(host)

/** Whether other machines are meant to reach the server. */
export const isPublic = ({ publicUrl, host }: Pick<Settings, 'publicUrl' | 'host'>) =>
  (!!publicUrl && !isLoopbackHost(new URL(publicUrl).host)) || (!!host && !isLoopbackHost(host))

/**
 * An empty variable counts as an absent one. `TRYING_OUT`, which the npm commands set, means development unless
 * the server is public: then only `DEVELOPMENT` itself switches it on.
 */
export function readSettings(variables: Record<string, string | undefined> = process.env): Settings {
  const parsed = environment.safeParse(
    Object.fromEntries(Object.entries(variables).filter(([, value]) => value)),
  )
  if (!parsed.success) throw new Error(`The settings are not valid:\n${z.prettifyError(parsed.error)}`)
  const given = parsed.data
  allOrNone(given, ['PUSH_PUBLIC_KEY', 'PUSH_PRIVATE_KEY'])
  const isPrivate = !isPublic({ publicUrl: given.PUBLIC_URL, host: given.LISTEN_HOST })
  const development = given.DEVELOPMENT ?? (given.TRYING_OUT && isPrivate)
  return {
    port: given.PORT,
    host: given.LISTEN_HOST ?? (development && isPrivate ? 'localhost' : undefined),
    databaseUrl: given.DATABASE_URL,
    dataFolder: resolve(given.DATA_FOLDER),
    publicUrl: given.PUBLIC_URL,
    webAppFolder: given.WEB_APP_FOLDER,
    development,
    trustedProxies: given.TRUSTED_PROXIES,
    apiKey: given.API_KEY,
    mailWebhookUrl: given.MAIL_WEBHOOK_URL,
    smsWebhookUrl: given.SMS_WEBHOOK_URL,
    smsPerDay: given.SMS_PER_DAY,
    smsCountries: given.SMS_COUNTRIES,
    demandVerifiedEmail: given.DEMAND_VERIFIED_EMAIL,
    ...signInSettings(given),
    payPal: payPalSettings(given),
    // A few developers are within what these tiles are for; a public service is not.
    mapTiles: mapTilesOf(given) ?? (development ? PUBLIC_TILES : undefined),
    appOrigins: given.APP_ORIGINS,
    appAddresses: Object.entries(variables).flatMap(([name, value]) =>
      name.startsWith('EXPO_PUBLIC_') && /^https?:/.test(value ?? '') ? (value ?? []) : [],
    ),
    androidPackage: given.EXPO_PUBLIC_BUNDLE_ID,
    androidFingerprints: given.ANDROID_FINGERPRINTS,
    pushPublicKey: given.PUSH_PUBLIC_KEY,
    pushPrivateKey: given.PUSH_PRIVATE_KEY,
    networkDatabase: given.GEOIP_DATABASE,
    firebase: given.FIREBASE_SERVICE_ACCOUNT ? readServiceAccount(given.FIREBASE_SERVICE_ACCOUNT) : undefined,
    homePlace: given.HOME_PLACE,
    exampleData: given.EXAMPLE_DATA ?? development,
    examplesTravel: development && given.EXAMPLE_DATA !== false,
    examplePassword: given.EXAMPLE_PASSWORD,
    geocoderUrl: given.GEOCODER_URL,
    waitingDaySeconds: given.WAITING_DAY_SECONDS,
  }
}
