import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { pointFrom } from '../../backend/places/geometry'
import { records } from '../../testing/backstage'
import { openMarket } from '../../testing/market'
import { holdQueries } from '../../testing/network'
import { chatsTab, inboxRow, message, say } from '../deals/chatSteps'
import { pressInAlert, sees } from '../deals/dealSteps'
import { button, heading, openPhone, passSplash, seeDialog, tab } from '../phone/phone'
import { postListing } from './sellSteps'

const searchField = (page: Page) => page.getByRole('searchbox').filter({ visible: true })

const priceField = (page: Page, name: string) => page.getByRole('textbox', { name: `${name} (` })

const shows = (page: Page, ...names: string[]) =>
  expect
    .poll(async () => {
      const texts = await page.getByTestId('product-cell').filter({ visible: true }).allInnerTexts()
      return texts.map((text) => text.split('\n')[0]).sort()
    })
    .toEqual(names)

async function searchFor(page: Page, words: string) {
  await searchField(page).fill(words)
  await searchField(page).press('Enter')
}

/** This browser has no tray. What the app asks the system to show is noted instead. */
async function watchNotifications(page: Page) {
  const shown = await page.evaluateHandle(() => {
    const bodies: unknown[] = []
    Object.defineProperty(Notification, 'permission', { value: 'granted' })
    ServiceWorkerRegistration.prototype.showNotification = async (_title, options) =>
      void bodies.push(options?.body)
    return bodies
  })
  return () => shown.jsonValue()
}

/** Sets the radius by keyboard, counted in steps from "the whole country". */
async function chooseRadius(page: Page, steps: number, text: string) {
  await page.getByRole('slider').press('Home')
  for (let step = 0; step < steps; step++) await page.getByRole('slider').press('ArrowRight')
  await sees(page, `Distance limit: ${text}`)
  await button(page, 'Set browsing location').tap()
}

test('a search is narrowed by price, category and radius, and a late answer changes nothing', async () => {
  const { centre, reader, post } = await openMarket()
  await post('Racing bike', { price: 300, kind: 'bicycles' })
  await post('Toy bike', { price: 5 })
  await post('Town bike', { price: 80, kind: 'bicycles' })
  await post('Distant bike', { price: 60, kind: 'bicycles', metres: 9000 })
  await post('Kettle')
  const page = await openPhone({ as: reader, place: centre })
  await tab(page, 'Search').tap()
  await heading(page, 'Popular Alerts').waitFor()

  const held = new Promise<() => Promise<unknown>>((resolve) =>
    page.route('**/api/fn', (route) => {
      if (!route.request().postData()?.includes('"keywords":["kettle"]')) return route.continue()
      resolve(() =>
        Promise.all([page.waitForResponse((reply) => reply.request() === route.request()), route.continue()]),
      )
    }),
  )
  await searchFor(page, 'kettle')
  const release = await held
  await searchFor(page, 'bike')
  await shows(page, 'Distant bike', 'Racing bike', 'Town bike', 'Toy bike')
  await release()
  await sees(page, /We've set up a free alert/)
  await shows(page, 'Distant bike', 'Racing bike', 'Town bike', 'Toy bike')

  await button(page, 'Add Price Filter').tap()
  await priceField(page, 'Min').fill('200')
  await priceField(page, 'Max').fill('100')
  await button(page, 'Done').tap()
  await pressInAlert(page, 'OK')
  await priceField(page, 'Min').fill('')
  await button(page, 'Done').tap()
  await shows(page, 'Distant bike', 'Town bike', 'Toy bike')

  await button(page, 'Add Category Filter').tap()
  await page.getByRole('checkbox', { name: 'Bicycles' }).tap()
  await button(page, 'Done').tap()
  await shows(page, 'Distant bike', 'Town bike')

  await button(page, 'Change Location').tap()
  await chooseRadius(page, 3, '2miles')
  await shows(page, 'Town bike')
  await button(page, /^Clear filter: .*100 and under/).tap()
  await shows(page, 'Racing bike', 'Town bike')
  await button(page, /^Clear filter: .*within 2 miles/).tap()
  await shows(page, 'Distant bike', 'Racing bike', 'Town bike')
  await button(page, 'No thanks').tap()
  await expect
    .poll(() => reader.query('search_alert', { owner: reader.reference, enabled: true }))
    .toEqual([])
})

test('a visitor who goes on looking at what a search found is offered an account for its alert', async () => {
  const page = await openPhone()
  await tab(page, 'Search').tap()
  await searchFor(page, 'bike')
  await seeDialog(page, /Get Free Alerts/)
})

test('an alert for a lamp brings a push and an inbox row when one is posted, and can be moved and removed', async () => {
  const { centre, reader, seller, post } = await openMarket()
  await records.update({ recordType: 'tolvane_user', _id: seller.id }, { mobile_verified: true })
  await post('Kite')
  const [page, sellers] = await Promise.all([
    openPhone({ as: reader, place: centre }),
    openPhone({ as: seller, place: centre }),
  ])
  await tab(page, 'Search').tap()
  await searchFor(page, 'lamp')
  await sees(page, /everything's sold out/)
  await button(page, 'No thanks').waitFor()

  const notifications = await watchNotifications(page)
  await postListing(sellers, 'Brass lamp', '45', 'Everything Else')
  await expect.poll(notifications).toContain('Your alert just found "Brass lamp"')
  await chatsTab(page).tap()
  await inboxRow(page, 'Your alert for').tap()
  await button(page, 'Remove alert for "lamp"').waitFor()
  await say(page, 'Does it work?')
  await message(page, 'Does it work?').waitFor()
  await button(page, 'Remove alert for "lamp"').waitFor({ state: 'hidden' })
  await button(page, 'Back').tap()
  await inboxRow(page, 'Does it work?').waitFor()
  expect(await inboxRow(page, 'Brass lamp').count()).toBe(1)

  await tab(page, 'Search').tap()
  await button(page, 'Cancel').tap()
  await button(page, 'Options of the alert lamp').tap()
  await page.getByText('Edit Location / Distance').tap()
  await chooseRadius(page, 6, '5miles')
  await sees(page, /within 5 miles/)

  // The device has kept the trends, but my own alerts come above them.
  const releaseAlerts = await holdQueries(page, 'search_alert')
  await page.reload()
  await passSplash(page)
  await tab(page, 'Search').tap()
  await page.getByRole('progressbar', { name: 'Loading' }).filter({ visible: true }).first().waitFor()
  expect(await heading(page, 'Popular Alerts').count()).toBe(0)
  releaseAlerts()
  await button(page, 'Options of the alert lamp').tap()
  await page.getByText('Remove this Alert').tap()
  await pressInAlert(page, 'Remove')
  await heading(page, 'My Alerts').waitFor({ state: 'detached' })
  await expect
    .poll(() => reader.query('search_alert', { owner: reader.reference, enabled: true }))
    .toEqual([])
})

test('the home feed is browsed around a place that was found by its name', async () => {
  const { centre, reader, post } = await openMarket()
  await post('Deck chair')
  const harbour = pointFrom(centre, 50_000, 0)
  await post('Anchor', { metres: 50_000 })
  const page = await openPhone({ as: reader, place: centre })
  // The market lies at sea, where a search for places finds nothing.
  await page.route('**/geo/places?*', (route) =>
    route.fulfill({
      json: { result: [{ placeID: 'h', primaryText: 'Harbour', fullText: 'Harbour, At sea' }] },
    }),
  )
  await page.route('**/geo/place/h*', (route) =>
    route.fulfill({ json: { result: { ...harbour, name: 'Harbour' } } }),
  )
  await shows(page, 'Anchor', 'Deck chair')

  await button(page, 'Location').tap()
  await page.getByRole('slider').press('End')
  await button(page, 'Search for a place').tap()
  await searchField(page).fill('harb')
  await button(page, /^Harbour Harbour/).tap()
  await button(page, 'Harbour').waitFor()
  await chooseRadius(page, 2, '1miles')
  await button(page, 'Location, filter on').waitFor()
  await shows(page, 'Anchor')
})
