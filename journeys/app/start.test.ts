import { expect, test } from 'vitest'
import { backstage } from '../../testing/backstage'
import { gate } from '../../testing/gate'
import { registeredPerson } from '../../testing/people'
import { storedListing } from '../../testing/storedRecords'
import { button, openPhone, passSplash, splash, tab } from '../phone/phone'

test('the app opens although the browser’s question about the location is never answered', async () => {
  const page = await openPhone({ place: null, duringStart: true })
  await page.evaluate(() => {
    navigator.geolocation.getCurrentPosition = () => {}
  })
  await splash(page).waitFor()
  await button(page, 'Allow').tap()
  await splash(page).waitFor({ state: 'detached' })
  await tab(page, 'Chats').tap()
})

test('a link opens what it names and leaves the address bar, so that a reload begins at the feed', async () => {
  const listing = await storedListing(await registeredPerson())
  const page = await openPhone({ path: `/i/${await backstage.giveWebName(listing, 'Bike')}` })
  await button(page, 'Back').waitFor()
  expect(new URL(page.url()).pathname).toBe('/')

  await page.reload()
  await passSplash(page)
  await tab(page, 'Chats').waitFor()
})

test('a listing that is tapped before its page has come shows what the grid knew of it', async () => {
  const page = await openPhone()
  const { open, opened } = gate()
  await page.route('**/pageMap-*.js', async (route) => {
    await opened
    await route.fallback()
  })
  // For the browser the page has not loaded until the script that is held back has come.
  await page.reload({ waitUntil: 'commit' })
  await passSplash(page)
  const cell = page.getByTestId('product-cell').getByRole('button').first()
  const [, name = '', price = ''] = /^(.+), (£\d+)/.exec((await cell.getAttribute('aria-label')) ?? '') ?? []
  await cell.tap({ position: { x: 20, y: 60 } })
  const inFront = page.locator(':not([inert] *)')
  for (const text of [name, price]) await page.getByText(text, { exact: true }).and(inFront).waitFor()
  expect(await button(page, 'More').count()).toBe(0)
  open()
  await button(page, 'More').waitFor()
})

test('on an iPhone a chat message slides in as a banner that leads to its chat', async () => {
  const page = await openPhone({ os: 'ios' })
  const message = 'Is the bike still there?'
  await page.evaluate((alert) => {
    const data = { tolvane_notification_type: 'item_chat', topic_id: 't', tolvane_product_id: 'p' }
    navigator.serviceWorker.dispatchEvent(
      new MessageEvent('message', { data: { type: 'push', message: { alert, data } } }),
    )
  }, message)
  await page.getByRole('alert').getByText(message).waitFor()
  await page.getByRole('alert').getByText(message).tap()
  await button(page, 'Back').waitFor()
})
