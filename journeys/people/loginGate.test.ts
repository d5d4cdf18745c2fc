import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { codeSentTo, emailPerson, ownNumber } from '../../testing/accounts'
import { records } from '../../testing/backstage'
import { outboxOf } from '../../testing/people'
import { button, heading, openPhone, passSplash, pressBack, tab } from '../phone/phone'
import { confirmAlert, field, logInByEmail, logInByPhone, openLoginDialog } from './signInSteps'

/**
 * Replaces parts of a server function's real reply by those of `change`, to get replies that this back end never gives.
 */
const alterReply = (page: Page, name: string, change: () => object | Promise<object>) =>
  page.route('**/api/fn', async (route) => {
    if (route.request().postDataJSON().name !== `tolvane:${name}`) return route.fallback()
    const { result } = await (await route.fetch()).json()
    await route.fulfill({ json: { result: { ...result, ...(await change()) } } })
  })

test('where a like needs an account, it goes on after the login', async () => {
  const robin = await emailPerson()
  const page = await openPhone()
  await alterReply(page, 'isVersionSupport_v2', () => ({ is_anonymous_user_chat_supported: false }))
  await page.reload()
  await passSplash(page)

  await page.getByTestId('product-cell').getByRole('checkbox').first().tap()
  await logInByEmail(page, robin.email)
  await page.getByRole('checkbox', { checked: true }).waitFor()
  await expect.poll(() => records.get('tolvane_user', robin.id)).toMatchObject({ product_like_count: 1 })
})

test('selling waits for a verified address, and the mail can be sent again', async () => {
  const { id, email } = await emailPerson()
  await records.update({ recordType: 'priv_user', _id: id }, { should_blocked_for_not_email_verified: true })
  const page = await openPhone()
  await tab(page, 'List').tap()
  await logInByEmail(page, email)

  await button(page, 'Resend').tap()
  await page.getByRole('status').getByText('Verification email sent').waitFor()
  expect(await outboxOf(email)).toHaveLength(2)
  expect(await heading(page, 'Camera').count()).toBe(0)
})

test('a suspended account is turned away by e-mail and by phone, and its tap is dropped', async () => {
  const [{ id, email }, number] = [await emailPerson(), ownNumber()]
  await records.update({ recordType: 'priv_user', _id: id }, { active_state: 'suspended', username: number })
  await records.update({ recordType: 'tolvane_user', _id: id }, { disabled: true })
  const page = await openPhone()
  await tab(page, 'List').tap()
  await logInByEmail(page, email)
  await confirmAlert(page, 'your account is disabled')

  await openLoginDialog(page)
  await button(page, 'Continue with Mobile').tap()
  await field(page, 'Mobile Number').fill(number.slice(2))
  await button(page, 'Continue').tap()
  await confirmAlert(page, 'Account suspended')
  await page.getByRole('tab', { name: 'Discover', selected: true }).waitFor()
})

test('a login can be tried again after a strange reply, takes one code at a time, and may await a link', async () => {
  const number = ownNumber()
  const page = await openPhone()
  const messages = ['later', 'OK']
  await alterReply(page, 'signup_v3', () => ({ message: messages.shift() }))
  let logins = 0
  await alterReply(page, 'login_v2', async () => {
    if (++logins === 1) for (const key of ['Backspace', '7']) await page.keyboard.press(key)
    return { reactivate_confirmation_sent: true, reactivate_confirmation_sending_channel: 'sms' }
  })

  await openLoginDialog(page)
  await button(page, 'Continue with Mobile').tap()
  await field(page, 'Mobile Number').fill(number.slice(2))
  await button(page, 'Continue').tap()
  await button(page, 'Continue').tap()
  await field(page, 'Verification code').waitFor()
  await field(page, 'Verification code').fill(await codeSentTo(number))
  await confirmAlert(page, 'We have sent you a SMS to reactivate it')
  await openLoginDialog(page)
  expect(logins).toBe(1)
})

test('in the second case of the sign-up a newcomer may turn to an account they have, and come back', async () => {
  const page = await openPhone()
  await page.evaluate(() => localStorage.setItem('tolvane:abTestSignupStep', 'b'))
  await page.reload()
  await passSplash(page)
  await openLoginDialog(page)
  await logInByPhone(page, ownNumber())

  await button(page, 'I have an account already').tap()
  await field(page, 'Mobile Number').tap()
  await pressBack(page)
  await field(page, 'My Name').waitFor()
  expect(await button(page, /^(Close|I have an account already)$/).count()).toBe(0)
})

test('the small print of the login dialog leads to the legal pages', async () => {
  const page = await openPhone({ os: 'ios' })
  await openLoginDialog(page)
  await page.getByRole('link', { name: 'Privacy Policy' }).tap()
  await page.frameLocator('iframe').getByRole('heading', { name: 'Privacy policy' }).waitFor()
})
