import { generateKeyPairSync } from 'node:crypto'
import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { temporaryFolder } from '../testing/ownBackend/testBackend'
import { offeredSignIns } from './providers'
import { readSettings } from './settings'

const google = { GOOGLE_CLIENT_IDS: 'web, android', GOOGLE_CLIENT_SECRET: 'secret' }
const { privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
const apple = {
  APPLE_CLIENT_IDS: 'web',
  APPLE_TEAM_ID: 'team',
  APPLE_KEY_ID: 'key',
  // The key's text on one line.
  APPLE_PRIVATE_KEY: String(privateKey.export({ type: 'pkcs8', format: 'pem' })).replaceAll('\n', '\\n'),
}

test.each([
  [[], {}],
  [['google', 'apple'], { ...google, ...apple }],
  [['facebook'], { FACEBOOK_APP_ID: '1', FACEBOOK_APP_SECRET: 'secret' }],
  [['facebook', 'google', 'apple'], { DEVELOPMENT: '1', ...google }],
])('the settings offer signing in with %j (%#)', (offered, variables) => {
  expect(offeredSignIns(readSettings(variables)).sort()).toEqual(offered.sort())
})

test.each([
  [{ GOOGLE_CLIENT_IDS: 'web' }, 'GOOGLE_CLIENT_IDS needs GOOGLE_CLIENT_SECRET too'],
  [{ ...apple, APPLE_TEAM_ID: '' }, 'needs APPLE_TEAM_ID too'],
  [{ FACEBOOK_APP_SECRET: 'secret' }, 'FACEBOOK_APP_SECRET needs FACEBOOK_APP_ID too'],
  [{ PAYPAL_CLIENT_ID: 'id', PAYPAL_CLIENT_SECRET: 'secret' }, 'needs PAYPAL_PARTNER_ID too'],
  [{ MAP_TILE_URL: 'https://tiles.example/{z}/{x}/{y}.png' }, 'MAP_TILE_URL needs MAP_ATTRIBUTION too'],
  [{ MAP_TILE_URL: 'https://tiles.example/', MAP_ATTRIBUTION: 'Us' }, 'must hold {z}'],
  [{ ...apple, APPLE_PRIVATE_KEY: 'a secret' }, 'must be a private key'],
  [{ PUSH_PUBLIC_KEY: 'k'.repeat(87) }, 'PUSH_PUBLIC_KEY needs PUSH_PRIVATE_KEY too'],
  [{ PUSH_PUBLIC_KEY: 'k'.repeat(43), PUSH_PRIVATE_KEY: 'k'.repeat(87) }, 'exactly 87 characters'],
  [{ PUBLIC_URL: 'https://example.com/market' }, 'without a path'],
  [{ PUBLIC_URL: 'example.com' }, 'PUBLIC_URL'],
  [{ TRUSTED_PROXIES: 'loopback, localhost' }, 'TRUSTED_PROXIES'],
  [{ SMS_COUNTRIES: 'GB, England' }, 'must be countries'],
])('settings that cannot serve end the start (%#)', (variables, sentence) => {
  expect(() => readSettings(variables)).toThrow(sentence)
})

test.each([
  [undefined, 'cannot be read'],
  [
    '"private_key": "secret"',
    'has no valid project_id, client_email, private_key_id, private_key, token_uri',
  ],
  [
    JSON.stringify({ project_id: 'one', client_email: 'push@example.org', private_key: 'secret' }),
    'has no valid private_key_id, private_key, token_uri',
  ],
])(
  'a service account that cannot serve ends the start without telling its key (%#)',
  async (content, sentence) => {
    const folder = await temporaryFolder()
    onTestFinished(() => rm(folder, { recursive: true }))
    const file = join(folder, 'account.json')
    if (content) await writeFile(file, content)
    expect(() => readSettings({ FIREBASE_SERVICE_ACCOUNT: file })).toThrow(
      `The file ${file}, which FIREBASE_SERVICE_ACCOUNT names, ${sentence}.`,
    )
  },
)
