import type { Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { WEB_FOLDER } from '../../scripts/expo'
import { ownAddress, ownNumber, PASSWORD } from '../../testing/accounts'
import { openWebhook } from '../../testing/outside/webhook'
import { startTestBackend } from '../../testing/ownBackend/testBackend'
import { chatsTab, inboxRow } from '../deals/chatSteps'
import { dealBar, pressInBar, pressInSheet, rateHappy, sees } from '../deals/dealSteps'
import { postListing } from '../listings/sellSteps'
import { button, heading, openPhone, pullToRefresh, seeDialog, tab } from '../phone/phone'
import {
  createProfile,
  field,
  openLoginDialog,
  openSettings,
  pickProfilePhoto,
  requestCode,
} from './signInSteps'

const waysIn = async (page: Page) =>
  (await seeDialog(page)).getByRole('button', { name: /^Continue with/ }).allInnerTexts()

// No provider is set up here, and nothing may look as if one were missing.
test('on a public server two newcomers close a cash deal without meeting a dead end', async () => {
  const webhook = await openWebhook()
  onTestFinished(() => void webhook.close())
  const backend = await startTestBackend({
    development: false,
    webAppFolder: WEB_FOLDER,
    mailWebhookUrl: webhook.url,
    smsWebhookUrl: webhook.url,
  })
  onTestFinished(backend.stop)
  const { origin } = new URL(backend.url)
  const [sam, bea] = await Promise.all([openPhone({ origin }), openPhone({ origin })])

  await Promise.all([openLoginDialog(sam), openLoginDialog(bea)])
  expect(await waysIn(sam)).toEqual(['Continue with Mobile', 'Continue with Email'])
  const number = ownNumber()
  await requestCode(sam, number)
  const code = () => webhook.delivered.find(({ to }) => to === `+${number}`)?.text.match(/^\d{4}/)?.[0]
  await expect.poll(code).toBeDefined()
  await field(sam, 'Verification code').fill(code() ?? '')
  await field(sam, 'My Name').waitFor()
  expect(await sam.getByText(/Facebook/).count()).toBe(0)
  await createProfile(sam, 'Sam Seller')
  await heading(sam, 'Sam S.').waitFor()
  await openSettings(sam, 'android')
  await button(sam, 'Data Usage').waitFor()
  expect(await sam.getByText(/PayPal/).allInnerTexts()).toEqual([])
  for (const name of ['Open menu', 'Discover']) await button(sam, name).tap()

  await button(bea, 'Continue with Email').tap()
  await field(bea, 'What’s your name?').fill('Bea Buyer')
  await field(bea, 'What’s your email?').fill(ownAddress())
  await field(bea, 'Create a password').fill(PASSWORD)
  await pickProfilePhoto(bea)
  await button(bea, 'Continue').tap()
  await heading(bea, 'Bea B.').waitFor()

  await postListing(sam, 'Brass lamp', '40')
  await tab(bea, 'Discover').tap()
  await pullToRefresh(bea)
  await button(bea, /^Brass lamp,/).tap()
  await button(bea, /offer another price$/).tap()
  await field(bea, 'Your offer').fill('35')
  await pressInSheet(bea, 'Offer')

  await chatsTab(sam).tap()
  await inboxRow(sam, 'Bea B.').waitFor()
  expect(await sam.getByText(/PayPal/).allInnerTexts()).toEqual([])
  await inboxRow(sam, 'Bea B.').tap()
  await sees(sam, /35/)
  expect(await dealBar(sam).getByRole('button').allInnerTexts()).toEqual(['Reject', 'Accept'])
  await pressInBar(sam, 'Accept')
  await pressInBar(bea, 'Tap here after successful exchange')
  await pressInBar(sam, 'Confirm exchange')
  await Promise.all([rateHappy(sam), rateHappy(bea)])
  for (const page of [sam, bea]) expect(await page.getByText(/PayPal/).allInnerTexts()).toEqual([])
})
