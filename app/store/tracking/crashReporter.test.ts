import { expect, test, vi } from 'vitest'
import { configureDevice } from '../../../device/core/settings'
import { loggedLines } from '../../../device/reports/log'
import { installTestDevice } from '../../../device/testing'
import { crashReporter } from './crashReporter'

async function reportOf(value: unknown, extra?: Record<string, unknown>) {
  installTestDevice()
  const call = vi.fn(async () => ({}))
  configureDevice({ call })
  await crashReporter.install()
  crashReporter.setExtraContext({ user_id: 'ada' })
  crashReporter.captureExceptionWithLineTag(value, 'Page#onPress error', extra)
  await expect.poll(() => call.mock.calls).not.toEqual([])
  return { sent: JSON.stringify(call.mock.calls), logged: loggedLines().join('\n') }
}

const circular: Record<string, unknown> = { access_token: 's3cret' }
circular.self = circular

test.each([
  ['a failed request', { status: 401, request: { accessToken: 's3cret' } }],
  ['an error that quotes an address', new Error('GET /api/x?access_token=s3cret failed')],
  ['a login by phone', { username: '447700900123' }],
  ['JSON text', '{"access_token":"s3cret"}'],
  ['a structure that refers to itself', circular],
  ['a value without a text form', Object.create(null)],
  ['nothing', null],
])('%s is logged and reported with its tag and context, and without secrets', async (_case, value) => {
  const { sent, logged } = await reportOf(value, { headers: { Authorization: 'Bearer s3cret' } })
  for (const expected of ['Page#onPress error', 'app_version', 'user_id']) expect(sent).toContain(expected)
  expect(logged).toContain('Page#onPress error')
  expect(sent + logged).not.toMatch(/s3cret|447700900123/)
})
