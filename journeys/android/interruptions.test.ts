import { expect, test } from 'vitest'
import { geoPoint } from '../../contract/values'
import { emailPerson, logInByEmail, PASSWORD } from '../../testing/accounts'
import { records, runSql } from '../../testing/backstage'
import { begunChat, writingAbout } from '../../testing/chats'
import { dealAt, linkPayPal, SHIPPING_FORM, submitPage, TestDeal } from '../../testing/deals'
import { openMarket } from '../../testing/market'
import { anonymousPerson, ownPlace, registeredPerson } from '../../testing/people'
import { offerInPerson, openAndroid, takesNotifications } from './androidPhone'

test('a notification that outlasts the app starts it again in its chat', async () => {
  const { seller, buyer, write } = await begunChat()
  const phone = await openAndroid({ as: seller })
  await takesNotifications(seller)
  phone.native.putAway()
  await write(buyer, 'Is it still there?')
  const tapped = await phone.until(() => phone.native.outside.notifications[0], 'a notification')

  phone.stop()
  const restarted = await openAndroid({ ...phone.setup, tapped })
  await restarted.see('Type a message')
  await restarted.see('Is it still there?')
})

test('a half-written listing outlasts the app until it is posted or given up', async () => {
  const seller = await registeredPerson()
  const phone = await openAndroid({ as: seller, position: geoPoint(await ownPlace()) })
  const isKept = () =>
    [...phone.setup.stored].some(([key, value]) => key.includes('half_written') && value !== '[]')
  await phone.press('List')
  await phone.press('Take a photo')
  await phone.press('Next')
  await phone.fill('Name of item', 'Lamp of a long call')
  phone.native.putAway()
  await phone.until(isKept, 'the listing to be kept')

  phone.stop()
  const restarted = await openAndroid(phone.setup)
  await restarted.see('Picture 1')
  await restarted.fill(/^Price/, '12')
  await restarted.press('Bicycles')
  await restarted.native.scrollDown(400)
  await restarted.press('Done')
  await restarted.see('Now share to help sell')
  expect(await records.find('product', { owner: seller.reference })).toMatchObject([
    { name: 'Lamp of a long call', price: 12 },
  ])

  restarted.stop()
  const later = await openAndroid(phone.setup)
  await later.press('List')
  await later.press('Take a photo')
  await later.press('Next')
  later.native.putAway()
  await later.until(isKept, 'the next listing to be kept')
  later.native.takeOut()
  await later.press('Close')
  await later.press('Confirm')
  await later.see('Discover')
  await later.until(() => !isKept(), 'the phone to forget it')
})

test('an edit that is not saved yet outlasts the app', async () => {
  const { seller, post } = await openMarket()
  const { id: productTypedId } = await post('Lamp of a long call')
  const phone = await openAndroid({ as: seller })
  await phone.see('Recently Added')
  phone.openRoute('EditProductPage', { productTypedId })
  await phone.fill('Name of item', 'Lamp of a short call')
  phone.native.putAway()
  await phone.until(
    () => [...phone.setup.stored.keys()].some((key) => key.includes('half_written')),
    'the edit to be kept',
  )

  phone.stop()
  const restarted = await openAndroid(phone.setup)
  await restarted.see('Lamp of a short call')
})

test('a photo that is chosen after the app has ended behind the picker begins the listing all the same', async () => {
  const phone = await openAndroid({ as: await registeredPerson() })
  await phone.press('List')
  await phone.press('Choose from your photos')
  await phone.until(
    () => [...phone.setup.stored.keys()].some((key) => key.includes('half_written')),
    'the form to be kept',
  )

  phone.stop()
  const restarted = await openAndroid({ ...phone.setup, hasPickedLate: true })
  await restarted.see('Picture 1')
  await restarted.press('Close')
  await restarted.press('Confirm')
  await restarted.see('Discover')
})

test('a payment that is finished after the app has ended behind it is made by one press when the app is back', async () => {
  const deal = await dealAt('toBePaid')
  const phone = await openAndroid({ as: deal.buyer })
  await phone.press('Chats')
  await phone.press('Garden bench')
  await phone.press('Checkout')
  const page = await phone.until(() => phone.native.outside.page, "PayPal's page")

  phone.stop()
  await submitPage(page, SHIPPING_FORM)
  const restarted = await openAndroid(phone.setup)
  await restarted.press('Checkout')
  await restarted.see('Tap here after successful exchange')
})

test('a buyer whose payment of an offer was not finished is told that nothing was sent', async () => {
  const { seller, buyer } = await begunChat()
  await linkPayPal(seller)
  const phone = await openAndroid({ as: buyer })
  await phone.press('Chats')
  await phone.press(/Hello$/)
  await offerInPerson(phone, 'PayPal')
  await phone.until(() => phone.native.outside.page, "PayPal's page")

  phone.stop()
  const restarted = await openAndroid(phone.setup)
  await restarted.press('Yes')
  await restarted.until(
    () => restarted.native.outside.alert?.message?.startsWith('Your offer was not sent'),
    'an alert',
  )
})

/** Links an account on PayPal's page, which then leads back into the app. */
async function linkAt(page: string) {
  const { leadsTo } = await submitPage(page, { email: 'payee@example.com' })
  return `tolvane:/${leadsTo}`
}

test('a seller who links an account after the app has ended behind it presses once more', async () => {
  const deal = await dealAt('offered')
  const phone = await openAndroid({ as: deal.seller })
  await phone.press('Chats')
  await phone.press(/offered/)
  await phone.press('Request via PayPal')
  const page = await phone.until(() => phone.native.outside.page, "PayPal's page")

  phone.stop()
  const restarted = await openAndroid({ ...phone.setup, launchUrl: await linkAt(page) })
  await restarted.press('Request via PayPal')
  await restarted.see(/^You've pre-approved/)
})

test('an account that is linked after the app has ended behind it needs no second visit', async () => {
  const seller = await registeredPerson()
  const phone = await openAndroid({ as: seller })
  await phone.see('Recently Added')
  phone.openRoute('PaypalSettingsPage', {})
  await phone.press('Connect to PayPal')
  const page = await phone.until(() => phone.native.outside.page, "PayPal's page")

  phone.stop()
  const restarted = await openAndroid({ ...phone.setup, launchUrl: await linkAt(page) })
  await restarted.see('Recently Added')
  restarted.openRoute('PaypalSettingsPage', {})
  await restarted.see('payee@example.com')
})

test('a camera that was refused for good is found again in the settings', async () => {
  const phone = await openAndroid({
    as: await registeredPerson(),
    permissions: { location: 'granted', notifications: 'granted', camera: 'refused' },
  })
  await phone.press('List')
  await phone.press('Tap to enable your camera')
  await phone.press('Go to Settings')
  phone.setup.permissions.camera = 'granted'
  phone.native.takeOut()
  await phone.press('Take a photo')
  await phone.see('Next')
})

test('an error that ends the app is reported at the next start', async () => {
  const person = await registeredPerson()
  const phone = await openAndroid({ as: person })
  await phone.see('Recently Added')
  phone.openRoute('ImageGalleryPage', { pictures: null })
  const hasEnded = () => phone.complaints.some((complaint) => complaint.startsWith('crash: TypeError'))
  await phone.until(hasEnded, 'the end of the app')
  phone.complaints.splice(0)

  const reports = () => runSql<{ content: unknown }>`
    select content from report where person_id = ${person.id} and kind = 'crash'`
  expect(await reports()).toEqual([])
  await openAndroid(phone.setup)
  await expect.poll(reports).toMatchObject([{ content: { exception: { values: [{ type: 'TypeError' }] } } }])
})

test('an open chat that a login elsewhere has joined while the phone slept goes on', async () => {
  const account = await emailPerson()
  const { seller, listing } = await begunChat({ buyer: account })
  const phone = await openAndroid({ as: account })
  await phone.press('Chats')
  await phone.press(/Hello$/)
  await phone.see('Type a message')
  phone.native.setOnline(false)

  const visitor = await anonymousPerson()
  await writingAbout(listing, visitor.id)(visitor, 'It is me, on my laptop')
  await writingAbout(listing, visitor.id)(seller, 'Come at five')
  await new TestDeal(listing, seller, visitor).byBuyer('buyerProposeOffer_v2', { price: 30 })
  await logInByEmail(account.email, PASSWORD, visitor)
  phone.native.setOnline(true)
  await phone.see('Come at five')
})
