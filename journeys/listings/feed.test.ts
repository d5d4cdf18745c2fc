import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { beforeAll, expect, test } from 'vitest'
import { emailPerson } from '../../testing/accounts'
import { records, runSql } from '../../testing/backstage'
import { type Market, openMarket } from '../../testing/market'
import { goOffline, goOnline, holdEverything } from '../../testing/network'
import { logInByEmail, openLoginDialog } from '../people/signInSteps'
import { button, heading, openPhone, passSplash, pullToRefresh, tab } from '../phone/phone'

const cells = (page: Page) => page.getByTestId('product-cell')
const firstHeart = (page: Page) => cells(page).getByRole('checkbox').first()

test('a visitor saves a listing, sorts and narrows the feed, and scrolls it to its end', async () => {
  const page = await openPhone()
  await firstHeart(page).press('Space')
  const saved = page.getByRole('checkbox', { checked: true })
  await saved.waitFor()

  // A pull from the top fetches the feed again; the like is then the server's.
  const refreshed = page.waitForResponse((reply) =>
    /queryProductsNearby/.test(reply.request().postData() ?? ''),
  )
  await pullToRefresh(page)
  await refreshed
  await saved.waitFor()

  await expect
    .poll(async () => {
      await page.getByTestId('product-grid').evaluate((grid) => grid.scrollBy(0, 3000))
      return button(page, 'Sell Now!').count()
    })
    .toBe(1)
  expect(await cells(page).count()).toBeLessThan(30)

  await button(page, 'Sorted by: Recently Added').click()
  await page.getByText('£ Highest Price').click()
  await expect.poll(() => cells(page).first().innerText()).toMatch(/£\d{3}k/)

  await button(page, 'Category').click()
  await page.getByRole('checkbox', { name: 'Bicycles' }).click()
  await button(page, 'Done').click()
  await button(page, 'Category, filter on').waitFor()
  await page.getByText('Pink town bike').waitFor()
  await button(page, 'Sell Now!').waitFor()
})

/** The names on the cells of the screen in front. */
const shownNames = async (page: Page) =>
  (await page.getByRole('button', { name: /^(Hula hoop|Spade|Sofa),/ }).allInnerTexts()).map(
    (text) => text.split('\n')[0],
  )

/**
 * The market lies far from all other listings, which the feed shows after these three. So no other journey may use
 * their names.
 */
let market: Market
beforeAll(async () => {
  market = await openMarket()
  await market.post('Hula hoop', { metres: 3000 })
  await market.post('Spade', { metres: 1500, price: 0, kind: 'garden' })
  await market.post('Sofa', { metres: 400, kind: 'home-furniture', by: market.reader })
})

async function openSmallMarket() {
  const page = await openPhone({ place: market.centre })
  const shows = (...names: string[]) => expect.poll(() => shownNames(page)).toEqual(names)
  await shows('Hula hoop', 'Spade', 'Sofa')
  return { page, shows }
}

test('the feed sorts by distance, and a shortcut searches its category', async () => {
  const { page, shows } = await openSmallMarket()
  await button(page, 'Sorted by: Recently Added').tap()
  await page.getByText('Nearest').tap()
  await shows('Sofa', 'Spade', 'Hula hoop')
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  const walker = button(page, /^Sorted by: \d mins walk from you/).locator('img[src^="data:image/gif"]')
  const [, gif = ''] = String(await walker.getAttribute('src')).split(',')
  expect((await sharp(Buffer.from(gif, 'base64')).metadata()).pages).toBeGreaterThan(1)

  await button(page, 'Garden').tap()
  await shows('Spade')
  await button(page, 'Clear filter: Garden').waitFor()
})

test('the home feed leads to what is free, what was viewed and what friends sell', async () => {
  const { page, shows } = await openSmallMarket()
  async function visit(title: string, ...names: string[]) {
    await button(page, title).tap()
    await heading(page, title).waitFor()
    await shows(...names)
    await button(page, 'Back').tap()
  }
  await visit('Free', 'Spade')

  await button(page, /^Hula hoop,/).tap()
  await button(page, 'Back').tap()
  await visit('Recently viewed', 'Hula hoop')

  const me = await emailPerson()
  await runSql`insert into follow values (${me.id}, ${market.reader.id})`
  await records.update(await records.require('tolvane_user', me.id), { following_count: 1 })
  await openLoginDialog(page)
  await logInByEmail(page, me.email)
  // The tap on "My Shop", which led to the login, goes on by itself once the login has left the screen.
  await page.getByRole('tab', { name: 'My Shop', selected: true }).waitFor()
  await tab(page, 'Discover').tap()
  await visit('Tolvane Friends', 'Sofa')
})

test('hearts answer before the server does, and the third asks for a rating', async () => {
  const { page } = await openSmallMarket()
  const release = await holdEverything(page)
  for (const position of [0, 1, 2]) await cells(page).getByRole('checkbox').nth(position).tap()
  await expect.poll(() => page.getByRole('checkbox', { checked: true }).count()).toBe(3)
  release()
  await button(page, 'Ask me later').waitFor()
})

/** Whether the device has stored the feed, which it does a moment after showing it. */
const hasKeptFeed = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<boolean>((resolve) => {
        const opening = indexedDB.open('tolvane-records')
        opening.onsuccess = () => {
          const range = IDBKeyRange.bound(['productListSortOrder'], ['productListSortOrder', []])
          const counting = opening.result.transaction('rows').objectStore('rows').count(range)
          counting.onsuccess = () => resolve(counting.result > 0)
          opening.result.close()
        }
      }),
  )

test('the last seen feed shows when a start cannot get it and when the network goes', async () => {
  const page = await openPhone()
  const first = await cells(page).first().innerText()
  const outdated = page.getByText('Showing what was loaded last')
  await expect.poll(() => hasKeptFeed(page)).toBe(true)

  await page.route('**/api/fn', (route) =>
    /queryProductsNearby/.test(route.request().postData() ?? '') ? route.abort() : route.continue(),
  )
  await page.reload()
  await passSplash(page)
  await outdated.waitFor()
  expect(await cells(page).first().innerText()).toBe(first)

  await page.unroute('**/api/fn')
  await goOffline(page)
  await button(page, 'Try again').click()
  await outdated.waitFor()
  expect(await cells(page).first().innerText()).toBe(first)

  await goOnline(page)
  await outdated.waitFor({ state: 'detached' })
  await cells(page).first().waitFor()
})
