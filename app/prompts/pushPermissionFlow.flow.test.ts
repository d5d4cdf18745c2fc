import { afterEach, expect, test, vi } from 'vitest'
import { PermissionModule, type PermissionState } from '../../device/phone/permissions'
import { type DeviceScript, installTestDevice, type TestDevice } from '../../device/testing'
import { startAppWithSession } from '../../testing/app/appSession'
import { runSql } from '../../testing/backstage'
import { registeredPerson } from '../../testing/people'
import { createAppStore } from '../shell/createAppStore'
import { storage } from '../store/storage/storage'
import { executePushNotificationPermissionFlow, type PushPermissionOptions } from './pushPermissionFlow'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

function iPhone(script?: DeviceScript) {
  vi.useFakeTimers()
  return { device: installTestDevice({ os: 'ios', ...script }), store: createAppStore() }
}

/** Runs the flow and presses `button` if the app asks. `outcomes` goes on collecting. */
async function run(device: TestDevice, options: PushPermissionOptions, button = "Don't Allow") {
  const outcomes: boolean[] = []
  void executePushNotificationPermissionFlow({
    ...options,
    onFlowEnded: ({ granted }) => outcomes.push(granted),
  })
  await vi.advanceTimersByTimeAsync(1)
  const asked = device.dialogs().length > 0
  if (asked) device.press(button)
  await vi.advanceTimersByTimeAsync(1)
  return { asked, outcomes }
}

const state = (pushNotification: PermissionState) => ({ permissions: { pushNotification } })

test.each<[DeviceScript, button: string | undefined, granted: boolean]>([
  [{ os: 'android' }, undefined, true],
  [state('PERMISSION_GRANTED'), undefined, true],
  [state('PERMISSION_DENIED'), undefined, false],
  [state('PERMISSION_NEVER_ASK_AGAIN'), 'Go to Settings', false],
  [state('PERMISSION_NEVER_ASK_AGAIN'), "Don't Allow", false],
  [{}, "Don't Allow", false],
  [{}, 'Allow', true],
  [{ prompts: { pushNotification: 'PERMISSION_NEVER_ASK_AGAIN' } }, 'Allow', false],
])('with %j and the answer %s the flow ends once, granted: %s', async (script, button, granted) => {
  const { device } = iPhone(script)
  const openSettings = vi.spyOn(PermissionModule, 'goToApplicationSettings')
  const renewToken = vi.spyOn(PermissionModule, 'refreshPushNotificationToken')
  const result = await run(device, { onceKey: 'splash-screen' }, button)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(result).toEqual({ asked: button !== undefined, outcomes: [granted] })
  expect(openSettings).toHaveBeenCalledTimes(button === 'Go to Settings' ? 1 : 0)
  expect(renewToken).toHaveBeenCalledTimes(button === 'Allow' && granted ? 1 : 0)
})

test('a silent system ends the flow after ten seconds, and its late answer is still kept', async () => {
  const { device, store } = iPhone()
  vi.spyOn(PermissionModule, 'requestPushNotificationPermission').mockImplementation(
    () => new Promise((resolve) => setTimeout(resolve, 15_000, { pushNotification: 'PERMISSION_GRANTED' })),
  )
  const { outcomes } = await run(device, {}, 'Allow')
  await vi.advanceTimersByTimeAsync(9_900)
  expect(outcomes).toEqual([])
  await vi.advanceTimersByTimeAsync(6_000)
  expect([outcomes, store.getState().permission.pushNotification]).toEqual([[false], 'PERMISSION_GRANTED'])
})

test('a failing storage ends the flow too', async () => {
  const { device } = iPhone()
  vi.spyOn(storage, 'getPushNotificationPermissionAskedForToday').mockRejectedValue(new Error('full'))
  expect((await run(device, {})).outcomes).toEqual([false])
})

const CALLS: Record<string, PushPermissionOptions> = {
  d: {},
  m: { mustShowOnce: true },
  o: { onceKey: 'one' },
  t: { onceKey: 'two' },
  p: { periodicKey: 'page' },
}

// A letter is a call of the table above, a space is a night, and a capital is a call that asks.
test.each(['Dd D', 'MMDM', 'OoTD o', 'P p p p P', 'Pppppd', 'Dp p p p P'])(
  'who asks when: %s',
  async (story) => {
    const { device } = iPhone()
    let happened = ''
    for (const letter of story.toLowerCase()) {
      const options = CALLS[letter]
      if (!options) vi.setSystemTime(Date.now() + 25 * 3_600_000)
      happened += options && (await run(device, options)).asked ? letter.toUpperCase() : letter
    }
    expect(happened).toBe(story)
  },
)

test('the back end counts the refusal of a signed-in person', async () => {
  const person = await registeredPerson()
  const { device } = await startAppWithSession({ as: person, os: 'ios' })
  void executePushNotificationPermissionFlow()
  await expect.poll(device.dialogs).toHaveLength(1)
  device.press("Don't Allow")
  await expect
    .poll(() => runSql`select rejected_push_count from person where id = ${person.id}`)
    .toEqual([{ rejected_push_count: 1 }])
})
