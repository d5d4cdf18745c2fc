import { expect, test } from 'vitest'
import { geoPoint } from '../../contract/values'
import { codeSentTo, ownAddress, ownNumber, standInReturn } from '../../testing/accounts'
import { records } from '../../testing/backstage'
import { ownPlace } from '../../testing/people'
import { openAndroid } from './androidPhone'

test('a newcomer signs up, photographs something and sells it', async () => {
  const number = ownNumber()
  const phone = await openAndroid({ permissions: {}, position: geoPoint(await ownPlace()) })
  await phone.press('Allow')
  await phone.press('List')
  await phone.press('Continue with Mobile')
  await phone.fill('Mobile Number', number.replace(/^44/, '0'))
  await phone.press('Continue')
  await phone.see('Verification code')
  await phone.fill('Verification code', await codeSentTo(number))
  await phone.fill('My Name', 'Pat Phone')
  await phone.press('Add your profile photo')
  await phone.press('Take a photo')
  await phone.press('Next')
  await phone.see('Change your profile photo')
  await phone.press('Continue')

  // The press of "List", which led to the sign-up, goes on by itself.
  await phone.press('Take a photo')
  await phone.press('Next')
  const name = `Photographed lamp ${number}`
  await phone.fill('Name of item', name)
  await phone.fill(/^Price/, '12')
  await phone.press('Bicycles')
  await phone.native.scrollDown(400)
  await phone.press('Done')
  await phone.see('Now share to help sell')
  expect(await records.find('product', { name })).toMatchObject([{ price: 12 }])
})

test('who signs up with Google comes back from the browser to a shop of their own', async () => {
  const phone = await openAndroid()
  await phone.press('My Shop')
  await phone.press('Continue with Google')
  const page = await phone.until(() => phone.native.outside.page, 'the browser')
  phone.native.openLink(await standInReturn(page, { name: 'Gail Google', email: ownAddress() }))
  await phone.see('Edit My Shop')
  await phone.see('Gail G.')
})
