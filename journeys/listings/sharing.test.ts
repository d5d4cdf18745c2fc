import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { emailPerson } from '../../testing/accounts'
import { openMarket } from '../../testing/market'
import { backendOrigin } from '../../testing/people'
import { logInByEmail } from '../people/signInSteps'
import { button, heading, openPhone } from '../phone/phone'

async function copyLink(page: Page): Promise<string> {
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await button(page, 'Copy link to clipboard').tap()
  await page.getByText(/copied/i).waitFor()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  return page.evaluate(() => navigator.clipboard.readText())
}

test('a seller copies the link of their shop, and a stranger who opens it sees what they sell', async () => {
  const [person, market] = await Promise.all([emailPerson(), openMarket()])
  await market.post('Walnut rocking horse', { by: person })

  const seller = await openPhone({ path: '/?v_ms_action=profile_share' })
  await logInByEmail(seller, person.email)
  await heading(seller, /^Share your shop/).waitFor()
  const link = await copyLink(seller)

  const stranger = await openPhone({ path: link })
  await button(stranger, /Walnut rocking horse/)
    .first()
    .waitFor()
})

test("a listing's short link opens the page of a listing", async () => {
  const { seller, post } = await openMarket()
  const { _id } = await post('Kite')
  const { short_url } = await seller.call('tolvane:shortenUrl', 'product', _id, {
    utm_campaign: 'ProductLink',
  })

  await heading(await openPhone({ path: short_url }), 'Kite').waitFor()
})

test('an invitation link offers the link to the app', async () => {
  const page = await openPhone({ path: '/?v_ms_action=invite_user' })
  expect(await copyLink(page)).toBe(`${backendOrigin()}/download`)
})
