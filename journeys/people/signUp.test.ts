import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { codeSentTo, emailPerson, linkSentTo, ownAddress, ownNumber, PASSWORD } from '../../testing/accounts'
import { outboxOf, stranger } from '../../testing/people'
import { button, heading, openPhone, passSplash, pressBack, tab } from '../phone/phone'
import {
  confirmAlert,
  createProfile,
  enterCode,
  field,
  identifyAt,
  logInByEmail,
  logInByPhone,
  openLoginDialog,
  pickProfilePhoto,
  providerWindow,
  requestCode,
  signInAtProvider,
  submitEmailLogin,
} from './signInSteps'

/** A newcomer who has tapped "My Shop", and has been asked to log in first. */
async function openAtLoginDialog(os?: 'ios') {
  const page = await openPhone({ os })
  await openLoginDialog(page)
  return page
}

/** The tap on "My Shop", which led to the sign-up, has gone on by itself. */
const myShopOpens = (page: Page) => page.getByRole('tab', { name: 'My Shop', selected: true }).waitFor()

const toast = (page: Page, text: string) => page.getByRole('status').getByText(text).waitFor()

/** Records the app's requests from now on. Returns a function that tells how many of them mention a name. */
function watchCalls(page: Page) {
  const bodies: string[] = []
  page.on('request', (request) => bodies.push(request.url() + (request.postData() ?? '')))
  return (name: string) => bodies.filter((body) => body.includes(name)).length
}

async function reload(page: Page) {
  await page.reload()
  await passSplash(page)
}

async function profileOf(number: string) {
  const client = stranger()
  await client.call('tolvane:signup_v3', { username: number, countryCode: '44', platform: 'android' })
  const password = await codeSentTo(number)
  return (await client.call('tolvane:login_v2', { username: number, country_code: '44', password }))
    .tolvane_user
}

test('a newcomer signs up by phone, and comes back on another one', async () => {
  const number = ownNumber()
  const page = await openAtLoginDialog()
  await requestCode(page, number)

  const code = await codeSentTo(number)
  await field(page, 'Verification code').fill(code === '0000' ? '1111' : '0000')
  await confirmAlert(page, 'Please verify your verification code')
  // The field is empty and has the focus again.
  await page.keyboard.type(code)

  await field(page, 'My Name').fill('ada lovelace')
  await page.keyboard.press('Enter')
  await toast(page, 'Please add a profile photo')
  await pressBack(page)
  await pickProfilePhoto(page)
  await button(page, 'Continue').tap()
  await myShopOpens(page)
  expect(await profileOf(number)).toMatchObject({
    display_full_name: 'Ada L.',
    profilePic: { name: expect.stringContaining('profilePic.jpg') },
  })

  const otherPhone = await openAtLoginDialog('ios')
  await logInByPhone(otherPhone, number)
  await myShopOpens(otherPhone)
})

test('a sign-up by phone resumes at the step where the app was closed', async () => {
  const number = `49${ownNumber().slice(2)}`
  const page = await openAtLoginDialog()
  await button(page, 'Continue with Mobile').tap()
  await button(page, 'Country code +44').tap()
  await page.getByRole('searchbox').fill('germ')
  await button(page, /Germany/).tap()
  await field(page, 'Mobile Number').fill(number.slice(2))
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await heading(page, 'Mobile Verification').waitFor()
  expect(await outboxOf(number)).toHaveLength(1)

  await reload(page)
  await button(page, 'Resend Verification Code').tap()
  await confirmAlert(page, 'A new verification code')
  await enterCode(page, number)
  await field(page, 'My Name').waitFor()

  await reload(page)
  await createProfile(page, 'Ada Lovelace')
  await tab(page, 'Discover').waitFor()

  await reload(page)
  await tab(page, 'My Shop').tap()
  await myShopOpens(page)
})

test('a newcomer signs up by e-mail, and is told what is wrong on the way', async () => {
  const [taken, email] = [(await emailPerson()).email, ownAddress()]
  const page = await openAtLoginDialog()
  await button(page, 'Continue with Email').tap()
  await button(page, 'Continue').tap()
  await toast(page, 'Email is not valid')

  await field(page, 'What’s your name?').tap()
  for (const text of ['ada lovelace', taken, PASSWORD]) {
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
  }
  await toast(page, 'Please add a profile photo')
  await pickProfilePhoto(page)
  await button(page, 'Continue').tap()
  await confirmAlert(page, 'already registered')

  const callsOf = watchCalls(page)
  await field(page, 'What’s your email?').fill(email)
  await field(page, 'Create a password').press('Enter')
  await page.keyboard.press('Enter')
  await myShopOpens(page)
  expect(callsOf('signup_with_email')).toBe(1)
})

test.each(['Facebook', 'Google'])(
  'a newcomer signs up with %s, after closing its window once',
  async (name) => {
    const opener = `Continue with ${name}`
    const page = await openAtLoginDialog()
    expect(await button(page, 'Continue with Apple').count()).toBe(0)
    await (await providerWindow(page, opener)).close()

    await openLoginDialog(page)
    await signInAtProvider(page, opener, { name: 'Ada Lovelace', email: ownAddress() })
    await myShopOpens(page)

    // Name and picture have come along: the next start does not ask for them.
    await reload(page)
    await tab(page, 'My Shop').tap()
    await myShopOpens(page)
  },
)

test.each([
  ['its own', 'localhost'],
  ['another', '127.0.0.1'],
])('a sign-in on %s origin outlives pages that cut the tie to the app', async (_, hostname) => {
  const page = await openAtLoginDialog()
  await page.context().route('**/signin/google?*', async (route) => {
    const address = new URL(route.request().url())
    if (address.hostname !== hostname) {
      address.hostname = hostname
      return route.fulfill({ status: 302, headers: { Location: address.href } })
    }
    const response = await route.fetch()
    const headers = { ...response.headers(), 'Cross-Origin-Opener-Policy': 'same-origin' }
    await route.fulfill({ response, headers })
  })
  await page.clock.install()
  // An automated browser takes every window for the one in front.
  await page.evaluate(() => {
    document.hasFocus = () => false
  })
  const provider = await providerWindow(page, 'Continue with Google')
  await heading(provider, 'Sign in with Google').waitFor()
  await page.clock.runFor(60_000)
  await identifyAt(provider, { name: 'Ada Lovelace', email: ownAddress() })
  await myShopOpens(page)
})

test('on an iPhone a newcomer signs up with Apple, and takes a photo from Facebook', async () => {
  const page = await openAtLoginDialog('ios')
  await signInAtProvider(page, 'Continue with Apple', { name: 'Ada Lovelace', email: ownAddress() })
  expect(await field(page, 'My Name').inputValue()).toBe('Ada Lovelace')

  await signInAtProvider(page, 'Import info from Facebook', { name: 'Ada King', email: ownAddress() })
  await button(page, 'Change your profile photo').waitFor()
  expect(await field(page, 'My Name').inputValue()).toBe('Ada King')
  await button(page, 'Continue').tap()
  await myShopOpens(page)
})

test('a forgotten password is replaced through the mailed link', async () => {
  const { email } = await emailPerson()
  const page = await openAtLoginDialog()
  await logInByEmail(page, email, 'a bad guess')
  await confirmAlert(page, 'Please check your email and password')

  await button(page, 'Forgot password').tap()
  await field(page, 'Email Address').fill(ownAddress())
  await button(page, 'Next').tap()
  await confirmAlert(page, "doesn't have an associated user account")
  await field(page, 'Email Address').fill(email)
  await page.keyboard.press('Enter')
  await heading(page, 'E-MAIL SENT').waitFor()
  await button(page, 'OK').tap()

  const mail = await page.context().newPage()
  await mail.goto(await linkSentTo(email))
  await mail.getByLabel('New password').fill('a better secret')
  // A second press while the answer is on its way must send nothing: it would find the link used up.
  const secondPressSends = await mail.locator('form').evaluate((form: HTMLFormElement) => {
    form.requestSubmit()
    return form.dispatchEvent(new SubmitEvent('submit', { bubbles: true, cancelable: true }))
  })
  expect(secondPressSends).toBe(false)
  await heading(mail, 'Password saved').waitFor()
  await mail.close()

  await button(page, 'Back').tap()
  await submitEmailLogin(page, email, 'a better secret')
  await myShopOpens(page)
})

test('a skipped login drops its tap, and a later tap opens its page once the login has closed', async () => {
  const { email } = await emailPerson()
  const page = await openAtLoginDialog()
  await button(page, 'Continue with Mobile').tap()
  await button(page, 'Skip for now').tap()

  await tab(page, 'List').tap()
  await logInByEmail(page, email)
  await button(page, 'Choose photos').waitFor()
  const tabsBelow = await page.getByRole('tab', { selected: true, includeHidden: true }).allTextContents()
  expect(tabsBelow).toContain('Discover')
  expect(tabsBelow).not.toContain('My Shop')
})
