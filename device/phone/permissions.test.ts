import { afterEach, expect, test, vi } from 'vitest'
import { installTestDevice } from '../testing'
import { PermissionModule } from './permissions'
import { consent } from './system/consent'

afterEach(() => vi.restoreAllMocks())

test('prompts never overlap, and what has been answered meanwhile is not asked again', async () => {
  installTestDevice()
  const steps: string[] = []
  const { ask } = consent
  vi.spyOn(consent, 'ask').mockImplementation(async (kind) => {
    steps.push(`ask ${kind}`)
    await new Promise((resolve) => setTimeout(resolve, 5))
    steps.push(`answer ${kind}`)
    return ask(kind)
  })
  await Promise.all([
    PermissionModule.requestLocationPermission(),
    PermissionModule.requestCameraPermission(),
    PermissionModule.requestLocationPermission(),
  ])
  expect(steps).toEqual(['ask location', 'answer location', 'ask camera', 'answer camera'])
})

test.each([
  ['PERMISSION_GRANTED', 'PERMISSION_GRANTED'],
  ['PERMISSION_NEVER_ASK_AGAIN', 'PERMISSION_NEVER_ASK_AGAIN'],
  ['PERMISSION_NOT_KNOW', 'PERMISSION_DENIED'],
] as const)(
  'from %s, with a system that fails to ask, a late listener hears %s once',
  async (location, expected) => {
    installTestDevice({ permissions: { location } })
    vi.spyOn(consent, 'ask').mockRejectedValue(new Error('no prompt'))
    const heard = vi.fn()
    expect(await PermissionModule.requestLocationPermission()).toEqual({ location: expected })
    PermissionModule.addListener(PermissionModule.EVENT_LOCATION_PERMISSION_CHANGE, heard)
    await expect.poll(() => heard.mock.calls).toEqual([[{ location: expected }]])
  },
)
