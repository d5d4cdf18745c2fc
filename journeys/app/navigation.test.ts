import type { Locator, Page } from 'playwright-core'
import { test } from 'vitest'
import { field, openLoginDialog } from '../people/signInSteps'
import { button, heading, openPhone, pressBack, seeDialog, tab } from '../phone/phone'

/** Presses the browser's back button once `leaving` stands still, and waits until that has gone. */
async function goBackFrom(leaving: Locator) {
  const page = leaving.page()
  await leaving.hover()
  const element = await leaving.elementHandle()
  await pressBack(page)
  // The screen has to be out of the document, not just out of reach: back does nothing while it still slides away.
  await page.waitForFunction((gone) => !gone?.isConnected, element)
}

async function swipe(page: Page, fromX: number, toX: number) {
  await page.mouse.move(fromX, 640)
  await page.mouse.down()
  await page.mouse.move(toX, 640, { steps: 12 })
  await page.mouse.up()
}

test('back takes away one thing at a time, the topmost first, and on a tab’s root it leaves the app', async () => {
  const page = await openPhone()
  await button(page, 'Open menu').tap()
  await goBackFrom(button(page, 'Help'))

  await button(page, /^Sorted by/).tap()
  await goBackFrom(await seeDialog(page))

  await button(page, 'Invite Friends').tap()
  await goBackFrom(button(page, 'Back'))

  await openLoginDialog(page)
  await goBackFrom(button(page, 'Continue with Email'))

  // Two modals, with no tap between the presses that close them.
  await openLoginDialog(page)
  await button(page, 'Continue with Mobile').tap()
  await button(page, /\+44/).tap()
  await goBackFrom(page.getByRole('searchbox'))
  await goBackFrom(field(page, 'Mobile Number'))

  await tab(page, 'Chats').tap()
  await heading(page, 'Chats').hover()
  await pressBack(page)
  await page.waitForURL('about:blank')
})

test('back ends a search and returns to where it was opened, through one search after another', async () => {
  const page = await openPhone()
  const listing = page.getByTestId('product-cell').getByRole('button')
  const filter = (name: string) => button(page, `Clear filter: ${name}`)
  await button(page, 'Bicycles').first().tap()
  await filter('Bicycles').waitFor()
  await listing.first().tap()
  await button(page, /^Picture 1 of/).waitFor()
  await button(page, 'bike').tap()
  await filter('Bicycles').waitFor({ state: 'detached' })

  await goBackFrom(page.getByRole('searchbox').filter({ visible: true }))
  await button(page, 'bike').waitFor()
  await goBackFrom(button(page, /^Picture 1 of/))
  await filter('Bicycles').hover()
  await pressBack(page)
  await tab(page, 'Discover').and(page.locator('[aria-selected=true]')).waitFor()

  // The field on the home page leads to the same tab, but to no results yet.
  await button(page, 'What are you looking for?').tap()
  await pressBack(page)
  await button(page, 'Bicycles').first().waitFor()
})

test('back does not pass through an alert that wants an answer', async () => {
  const page = await openPhone()
  await openLoginDialog(page)
  await button(page, 'Continue with Email').tap()
  await tab(page, 'Log In').tap()
  await field(page, 'What’s your email?').fill('nobody@example.com')
  await field(page, 'What’s your password?').fill('a wrong guess')
  await button(page, 'Log In').tap()

  await page.getByRole('alertdialog').hover()
  await pressBack(page)
  await button(page, 'OK').tap()
  await goBackFrom(field(page, 'What’s your email?'))
  await tab(page, 'Discover').waitFor()
})

test('the drawer also closes by Escape and by a swipe', async () => {
  const page = await openPhone()
  for (const close of [() => page.keyboard.press('Escape'), () => swipe(page, 280, 20)]) {
    await button(page, 'Open menu').tap()
    await button(page, 'Help').hover()
    await close()
    await button(page, 'Help').waitFor({ state: 'hidden' })
  }
  await page.getByRole('tab', { name: 'Discover', selected: true }).waitFor()
})

test('on an iPhone a swipe from the left edge goes back', async () => {
  const page = await openPhone({ os: 'ios' })
  await button(page, 'Invite Friends').tap()
  await button(page, 'Back').hover()
  await swipe(page, 4, 320)
  await button(page, 'Back').waitFor({ state: 'detached' })
  await tab(page, 'Discover').waitFor()
})
