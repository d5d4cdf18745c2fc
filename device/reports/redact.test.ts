import { expect, test } from 'vitest'
import { configureDevice } from '../core/settings'
import { installTestDevice } from '../testing'
import { crashClient } from './crash'
import { redact } from './redact'

test.each<[string, unknown]>([
  ['nested member', { auth: [{ access_token: 'SECRET' }] }],
  ['password', { old_password: 'SECRET' }],
  ['header', { 'X-Api-Key': 'SECRET', Authorization: 'SECRET' }],
  ['phone number', { phone_number: 'SECRET' }],
  ['SMS code', { code: '447700900123' }],
  ['query', 'https://maps.test/staticmap?zoom=14&key=SECRET'],
  ['fragment', 'https://tolvane.test/#shareId=group/1&token=SECRET'],
  ['JSON text', JSON.stringify({ idToken: 'a"SECRET' })],
  ['JSON text in JSON text', JSON.stringify({ reprJson: JSON.stringify({ idToken: 'SECRET' }) })],
  ['error', new Error('Bearer SECRET was refused for +447700900123')],
])('blanks a secret: %s', (_name, value) => {
  const written = JSON.stringify(redact(value))
  expect(written).toContain('[redacted]')
  expect(written).not.toMatch(/SECRET|447700900123/)
})

test('keeps what is no secret', () => {
  const harmless = {
    code: 30001,
    countryCode: '44',
    mfKey: 'verb.ok',
    url: 'https://a.test/?zoom=14',
    token: null,
  }
  expect(redact(harmless)).toEqual(harmless)
})

test('crash reports go out redacted, once configured, and survive a value that refers to itself', () => {
  installTestDevice()
  const sent: unknown[] = []
  configureDevice({
    call: async (path, options) => sent.push([path, JSON.parse(JSON.stringify(options?.body))]),
  })
  const circle: Record<string, unknown> = { password: 'SECRET' }
  circle.self = circle

  crashClient.captureMessage('too early')
  crashClient.configure('')
  crashClient.setContext({ user_id: 'ann' })
  crashClient.captureException('tag', { extra: { circle } })
  configureDevice({ disableCrashReports: true })
  crashClient.captureMessage('switched off')

  const extra = { user_id: 'ann', circle: { password: '[redacted]' } }
  expect(sent).toEqual([['crash', expect.objectContaining({ extra })]])
})
