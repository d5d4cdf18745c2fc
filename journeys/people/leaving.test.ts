import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { DEFAULT_PROFILE_PICTURE } from '../../backend/assets/defaultPictures'
import { emailPerson, linkSentTo, ownAddress, ownNumber, PASSWORD } from '../../testing/accounts'
import { records } from '../../testing/backstage'
import { openMarket } from '../../testing/market'
import { registeredPerson } from '../../testing/people'
import { button, heading, openPhone, seeDialog, tab } from '../phone/phone'
import {
  confirmAlert,
  field,
  logInByEmail,
  logInByPhone,
  openLoginDialog,
  openSettings,
  signInAtProvider,
  submitEmailLogin,
} from './signInSteps'

const LOGIN_REFUSED = 'Please check your email and password'

const myShop = (page: Page) => heading(page, 'Robin T.')
const listing = (page: Page, name: string) => button(page, new RegExp(`^${name},`))

async function phoneOf({ email }: { email: string }, options?: Parameters<typeof openPhone>[0]) {
  const page = await openPhone(options)
  await openLoginDialog(page)
  await logInByEmail(page, email)
  await myShop(page).waitFor()
  return page
}

async function confirmLogout(page: Page) {
  await button(page, 'Logout').tap()
  await button(page, /😪 Logout/i).tap()
}

/** A logout ends on the feed, where my shop is behind the login again. */
async function expectLoggedOut(page: Page) {
  await page.getByRole('tab', { name: 'Discover', selected: true }).waitFor()
  await openLoginDialog(page)
}

test('somebody changes their password, logs out and comes back with the new one', async () => {
  const robin = await emailPerson()
  const page = await phoneOf(robin, { os: 'ios' })
  await openSettings(page, 'ios', 'Account Settings', 'Change Password')

  await field(page, 'Current Password').fill('a wrong guess')
  await field(page, 'New Password').fill('battery staple')
  await field(page, 'Confirm new Password').fill('battery staple')
  await button(page, 'Done').tap()
  await confirmAlert(page, 'The current password is not correct')
  await field(page, 'Current Password').fill(PASSWORD)
  await field(page, 'Confirm new Password').press('Enter')
  await confirmAlert(page, 'Your password has been changed successfully')

  await confirmLogout(page)
  await expectLoggedOut(page)
  await logInByEmail(page, robin.email, PASSWORD)
  await confirmAlert(page, LOGIN_REFUSED)
  await submitEmailLogin(page, robin.email, 'battery staple')
  await myShop(page).waitFor()
})

test('a deactivation logs out every phone and hides the shop until the person returns', async () => {
  const [robin, market] = await Promise.all([emailPerson(), openMarket()])
  await market.post('Rocking horse', { by: robin })
  const shop = `/shop-${robin.id}`
  await records.insert('web_root_name', {
    assign_name: shop.slice(1),
    entity_id: robin.id,
    entity_type: 'tolvane_user',
  })
  const [page, otherPhone] = await Promise.all([phoneOf(robin), phoneOf(robin, { os: 'ios' })])

  await openSettings(page, 'android', 'Account Settings', 'Deactivate Account', 'Deactivate account')
  await confirmAlert(otherPhone, 'Deactivated')
  await expectLoggedOut(otherPhone)
  await expectLoggedOut(page)
  expect(await market.read('tolvane:queryProductsNearby')).toEqual([])
  const visitor = await openPhone({ path: shop })
  await confirmAlert(visitor, 'Robin T. is no longer on Tolvane.')
  await tab(visitor, 'Discover').waitFor()

  await logInByEmail(page, robin.email)
  await listing(page, 'Rocking horse').waitFor()
  await visitor.goto(shop)
  await listing(visitor, 'Rocking horse').waitFor()
})

test('an account is closed for good by the link in the mail', async () => {
  const robin = await emailPerson()
  const page = await phoneOf(robin)
  await openSettings(page, 'android', 'Account Settings', 'Close Account')
  await (await seeDialog(page)).getByText(robin.email).waitFor()
  await button(page, 'Leave forever').tap()
  await heading(page, 'Check your inbox').waitFor()

  const mail = await page.context().newPage()
  await mail.goto(await linkSentTo(robin.email))
  await button(mail, 'Close my account').tap()
  await heading(mail, 'Your account is closed').waitFor()
  await mail.close()

  await confirmAlert(page, 'Deactivated')
  await expectLoggedOut(page)
  await logInByEmail(page, robin.email)
  await confirmAlert(page, LOGIN_REFUSED)
})

test('an account that no link can reach is closed at once', async () => {
  const page = await openPhone()
  await openLoginDialog(page)
  const name = `Robin T${ownNumber()}`
  await signInAtProvider(page, 'Continue with Google', { name, email: '' })
  await myShop(page).waitFor()
  const [account] = await records.find('priv_user', { fullName: name })

  await openSettings(page, 'android', 'Account Settings', 'Close Account', 'Leave forever')
  await expectLoggedOut(page)
  expect(await records.get('priv_user', account?._id ?? '')).toMatchObject({ active_state: 'closed' })
})

test('a seller with a number only is offered the closing by SMS, and leaves an address instead', async () => {
  const [number, email] = [ownNumber(), ownAddress()]
  const seller = await registeredPerson({ account: { username: number }, profile: { selling_count: 1 } })
  await (await openMarket()).post('Skipping rope', { by: seller })
  const page = await openPhone()
  await openLoginDialog(page)
  await logInByPhone(page, number)
  await page.getByRole('tab', { name: 'My Shop', selected: true }).waitFor()

  await openSettings(page, 'android', 'Account Settings', 'Close Account', 'Leave forever')
  await heading(page, 'Check your SMS').waitFor()
  expect(await linkSentTo(number)).toContain('/close-account/')
  for (const name of ['OK', 'Back']) await button(page, name).tap()

  await confirmLogout(page)
  await field(page, 'Please enter your email').fill(email)
  await button(page, 'Submit').tap()
  await expectLoggedOut(page)
  expect(await records.get('priv_user', seller.id)).toMatchObject({ email, active_state: 'active' })
})

test('a seller without an e-mail address takes the listings down on the way out', async () => {
  const [number, market] = [ownNumber(), await openMarket()]
  const seller = await registeredPerson({ account: { username: number }, profile: { selling_count: 1 } })
  await market.post('Pogo stick', { by: seller })
  await market.post('Drum')
  const page = await openPhone()
  await openLoginDialog(page)
  await logInByPhone(page, number)
  await listing(page, 'Pogo stick').waitFor()

  await openSettings(page, 'android')
  await confirmLogout(page)
  await field(page, 'Please enter your email').fill('no address')
  await button(page, 'Submit').tap()
  await confirmAlert(page, 'Invalid email')
  await field(page, 'Please enter your email').clear()
  await button(page, 'Unlist my products and logout').tap()

  await expectLoggedOut(page)
  expect(await market.read('tolvane:queryProductsNearby')).toEqual(['Drum'])
  expect(await records.require('tolvane_user', seller.id)).toMatchObject({ selling_count: 0 })
})

test('a shop is blocked from its page, and unblocked from the list of the blocked', async () => {
  const robin = await emailPerson()
  // Without a picture, the second start would ask for one before it follows the link.
  await records.update({ recordType: 'tolvane_user', _id: robin.id }, { profilePic: DEFAULT_PROFILE_PICTURE })
  const page = await openPhone({ path: '/rosies-rail' })
  const listings = page.getByTestId('product-cell').filter({ visible: true })
  await listings.first().waitFor()
  const name =
    (await listings.first().getByRole('button').first().getAttribute('aria-label'))?.split(',')[0] ?? ''

  await button(page, 'More').tap()
  await page.getByRole('menuitem', { name: 'Block this user' }).tap()
  await logInByEmail(page, robin.email)
  await button(page, /^Confirm$/i).tap()
  await confirmAlert(page, 'User successfully blocked')
  await page.getByText(/^You have blocked Rosie/).waitFor()
  expect(await listing(page, name).count()).toBe(0)

  await button(page, 'Back').tap()
  await openSettings(page, 'android', 'Blocked')
  await button(page, /^Rosie/).tap()
  await button(page, /^Confirm$/i).tap()
  await confirmAlert(page, 'User successfully unblocked')
  await page.getByText('Any users you block will be listed here').waitFor()

  await page.goto('/rosies-rail')
  await listing(page, name).waitFor()
})
