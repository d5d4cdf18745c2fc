// @vitest-environment jsdom
import 'fake-indexeddb/auto'
import { expect, onTestFinished, test, vi } from 'vitest'
import { overlay, pressButton } from '../overlays/overlayState'
import { PermissionModule } from '../phone/permissions'
import { SessionStore } from '../storage/session'
import { type DeviceScript, installTestDevice } from '../testing'
import { type Contact, ContactModule } from './contacts'

vi.mock('../storage/system/chooseFiles', () => ({
  chooseFiles: async () => [{ text: async () => 'BEGIN:VCARD\nFN:Zoë\nTEL:112\nEND:VCARD' }],
}))

const getAll = (country: string | null = null) =>
  new Promise<{ contacts: Contact[]; error: unknown }>((resolve) =>
    ContactModule.getAll(country, (contacts, error) => resolve({ contacts, error })),
  )

const names = async () => (await getAll()).contacts.map(({ displayName }) => displayName)

const onPhone = (contacts: DeviceScript['contacts']) =>
  onTestFinished(installTestDevice({ contacts }).restore)

test.each([
  ['07400 123456', 'gb', '+447400123456', true],
  ['07700 900001', 'GB', '+447700900001', true],
  ['(020) 7946-0018', 'GB', '+442079460018', false],
  ['0049 1512 3456789', 'GB', '+4915123456789', true],
  ['(202) 555-0143', 'US', '+12025550143', true],
  ['+44 7400 123456', null, '+447400123456', true],
  ['07400 123456', null, undefined, false],
  ['07400 123456', 'ZZ', undefined, false],
  ['112', 'GB', undefined, false],
  ['ask Ada', 'GB', undefined, false],
])('the number "%s" in %s is %s, mobile: %s', async (number, country, e164, is_mobile) => {
  onPhone([{ phoneNumbers: [{ number, type: 'home' }] }])
  expect((await getAll(country)).contacts[0]?.phoneNumbers).toEqual([
    { number, type: 'home', e164, is_mobile },
  ])
})

test('contacts come in the order of the alphabet', async () => {
  onPhone(['Zoë', 'émile', 'Ada'].map((displayName) => ({ displayName })))
  expect(await names()).toEqual(['Ada', 'émile', 'Zoë'])
})

test('an address book that cannot be read answers with its error', async () => {
  const error = new Error('No permission')
  onPhone(error)
  expect(await getAll()).toEqual({ contacts: [], error })
})

test('in a browser the choice is the permission, can be added to, and ends with the session', async () => {
  const [ada, tom] = ['Ada', 'Tom'].map((name) => ({ name: [name], tel: ['07400 123456'] }))
  navigator.contacts = { select: vi.fn().mockResolvedValueOnce([ada]).mockResolvedValueOnce([tom, ada]) }
  const state = async () => (await PermissionModule.checkIsContactPermissionGranted()).contact
  async function answering<Result>(request: Promise<Result>, text: string) {
    const sheet = await vi.waitUntil(() => overlay().shown.dialogs[0])
    for (const button of sheet.buttons) if (button.text === text) pressButton(sheet, button)
    return request
  }
  const ask = async (text: string) =>
    (await answering(PermissionModule.requestContactPermission(), text)).contact

  expect([await ask('verb.cancel'), await state()]).toEqual(['PERMISSION_DENIED', 'PERMISSION_NOT_KNOW'])
  expect([await ask('device.contacts.pick'), await state()]).toEqual([
    'PERMISSION_GRANTED',
    'PERMISSION_GRANTED',
  ])
  await answering(ContactModule.importContacts(), 'device.contacts.pick')
  await answering(ContactModule.importContacts(), 'device.contacts.import')
  expect(await names()).toEqual(['Ada', 'Tom', 'Zoë'])

  await SessionStore.clear()
  expect([await names(), await state()]).toEqual([[], 'PERMISSION_NOT_KNOW'])
})
