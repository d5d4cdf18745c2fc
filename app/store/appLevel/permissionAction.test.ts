import { expect, test } from 'vitest'
import { type DeviceScript, installTestDevice } from '../../../device/testing'
import { createAppStore } from '../../shell/createAppStore'
import { permissionAction } from './permissionAction'

test('checks and requests are mirrored in the store', async () => {
  installTestDevice({
    permissions: { location: 'PERMISSION_GRANTED' },
    prompts: { microphone: 'PERMISSION_DENIED' },
  })
  const store = createAppStore()
  await store.dispatch(permissionAction.checkAllPermissions())
  await store.dispatch(permissionAction.requestMicrophonePermission())
  expect(store.getState().permission).toMatchObject({
    location: 'PERMISSION_GRANTED',
    camera: 'PERMISSION_NOT_KNOW',
    pushNotification: 'PERMISSION_GRANTED',
    microphone: 'PERMISSION_DENIED',
  })
})

test.each<[DeviceScript, contact: string, offered: string[]]>([
  [{}, 'PERMISSION_GRANTED', []],
  [
    { permissions: { contact: 'PERMISSION_NEVER_ASK_AGAIN' } },
    'PERMISSION_NEVER_ASK_AGAIN',
    ['Cancel', 'Go to Settings'],
  ],
])('with %j, agreeing to share contacts gives %s and then offers %j', async (script, contact, offered) => {
  const device = installTestDevice(script)
  const store = createAppStore()
  store.dispatch(permissionAction.requestContactPermission({ mfKeyContent: 'permission_rationale_contacts' }))
  device.press('Allow')
  await expect.poll(() => store.getState().permission.contact).toBe(contact)
  expect(device.dialogs().flatMap(({ buttons }) => buttons.map(({ text }) => text))).toEqual(offered)
})
