import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, openPhone, passSplash } from './phone'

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
  await page.mouse.move(100, 400)
  await page.mouse.down()
  await page.mouse.move(100, 600, { steps: 10 })
  await page.mouse.up()
  await refreshed
  await saved.waitFor()

  await expect
    .poll(
      async () => {
        await page.getByTestId('product-grid').evaluate((grid) => grid.scrollBy(0, 3000))
        return button(page, 'Sell Now!').count()
      },
      { timeout: 20_000 },
    )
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

test('the last seen feed shows when a start cannot get it and when the network goes', async () => {
  const page = await openPhone()
  const first = await cells(page).first().innerText()
  const outdated = page.getByText('Showing what was loaded last')

  await page.route('**/api/fn', (route) =>
    /queryProductsNearby/.test(route.request().postData() ?? '') ? route.abort() : route.continue(),
  )
  await page.reload()
  await button(page, 'OK').click()
  await passSplash(page)
  await outdated.waitFor()
  expect(await cells(page).first().innerText()).toBe(first)

  await page.unroute('**/api/fn')
  await page.context().setOffline(true)
  await button(page, 'Try again').click()
  await button(page, 'OK').click()
  expect(await cells(page).first().innerText()).toBe(first)

  await page.context().setOffline(false)
  await outdated.waitFor({ state: 'detached' })
  await cells(page).first().waitFor()
})
