import { expect, test } from 'vitest'
import { geoPoint } from '../../contract/values'
import { emailPerson, PASSWORD } from '../../testing/accounts'
import { records } from '../../testing/backstage'
import { ownPlace } from '../../testing/people'
import { openAndroid } from './androidPhone'

test('a session that ends wipes the phone, but not the listing that its owner was writing', async () => {
  const writer = await emailPerson()
  const phone = await openAndroid({
    as: writer,
    permissions: { location: 'granted', notifications: 'granted', camera: 'granted' },
    position: geoPoint(await ownPlace()),
  })
  await phone.press('List')
  await phone.press('Take a photo')
  await phone.press('Next')
  await phone.fill('Name of item', 'Grandfather clock')
  await phone.fill(/^Price/, '45')
  await phone.press('Bicycles')
  await phone.native.scrollDown(400)
  await writer.logOut()
  // The phone learns by itself that its session has ended, and says so in an alert.
  await phone.press('OK')
  await phone.press('Continue with Email')
  await phone.press('Log In')
  await phone.fill('What’s your email?', writer.email)
  await phone.fill('What’s your password?', PASSWORD)
  // The tab above the form is called "Log In" too, so this takes the last one.
  await phone.native.findReachable('Log In').at(-1)?.press()
  await phone.see('Sell Item')
  await phone.native.scrollDown(400)
  await phone.press('Done')
  await phone.see('Now share to help sell')
  expect(await records.find('product', { owner: writer.reference })).toMatchObject([{ price: 45 }])
})
