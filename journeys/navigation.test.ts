import { expect, test } from 'vitest'
import { button, heading, openPhone, tab } from './phone'

test('tabs and drawer lead everywhere, and the browser’s back button leads back', async () => {
  const page = await openPhone()
  await tab(page, 'Chats').tap()
  await heading(page, 'Chats').waitFor()

  await button(page, 'Open menu').tap()
  await button(page, 'Help').waitFor()
  await page.goBack()
  await button(page, 'Help').waitFor({ state: 'hidden' })

  await button(page, 'Open menu').tap()
  await button(page, 'Help').tap()
  await button(page, 'Back').hover()
  expect(await tab(page, 'Chats').count()).toBe(0)

  await page.goBack()
  await heading(page, 'Chats').waitFor()
})

test('on an iPhone a swipe from the left edge goes back', async () => {
  const page = await openPhone({ os: 'ios' })
  await button(page, 'Invite Friends').tap()
  await button(page, 'Back').hover()

  await page.mouse.move(4, 400)
  await page.mouse.down()
  await page.mouse.move(320, 400, { steps: 12 })
  await page.mouse.up()

  await tab(page, 'Discover').waitFor()
})
