import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { writingAbout } from '../../testing/chats'
import { dealAt } from '../../testing/deals'
import { goOffline, goOnline } from '../../testing/network'
import { openLine } from '../../testing/silentLine'
import { message, openChat } from '../deals/chatSteps'
import { dealBar, expectButtons, openChatWith, openStall, pressInBar, sees } from '../deals/dealSteps'
import { confirmAlert, field, openLoginDialog } from '../people/signInSteps'
import { button, heading, openPhone, passSplash, see, seeDialog, tab } from '../phone/phone'

async function middleOf(control: Locator) {
  await control.hover()
  const box = await control.boundingBox()
  if (!box) throw new Error(`${control} is not on the screen`)
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

/**
 * Taps twice from inside the page, where a loaded machine cannot delay the second tap. Each tap hits whatever lies
 * there by then.
 */
async function doubleTap(control: Locator, apartMs: number) {
  await control.page().evaluate(
    async ({ x, y, apartMs }) => {
      const click = { bubbles: true, detail: 1, clientX: x, clientY: y }
      const tap = () => document.elementFromPoint(x, y)?.dispatchEvent(new MouseEvent('click', click))
      const later = new Promise((resolve) => setTimeout(resolve, apartMs))
      tap()
      await later.then(tap)
    },
    { ...(await middleOf(control)), apartMs },
  )
}

test.each([60, 200])('what a double tap opens stays open, with the halves %i ms apart', async (apartMs) => {
  const page = await openPhone()
  const openings: [opener: Locator, opened: Locator][] = [
    [button(page, 'Open menu'), button(page, 'Help')],
    [tab(page, 'My Shop'), button(page, 'Continue with Email')],
    [button(page, /^Sorted by/), page.getByText('Lowest Price')],
  ]
  for (const [opener, opened] of openings) {
    await doubleTap(opener, apartMs)
    await (await see(opened)).hover()
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
  }
})

test('a slow double tap takes one step, before a sheet that follows and in the deal bar', async () => {
  const stall = await openStall()
  const [sam, page] = await Promise.all([stall.sam(), stall.visitor('Bea')])
  await button(page, /offer another price$/).tap()
  await field(page, 'Your offer').fill('30')
  await page.getByRole('radio', { name: 'Exchange in person' }).tap()
  await doubleTap((await seeDialog(page)).getByRole('button', { name: 'Offer', exact: true }), 420)
  await button(page, 'Cash').tap()
  await expectButtons(page, 'Offered £30')

  await openChatWith(sam, 'Bea')
  const accept = dealBar(sam).getByRole('button', { name: 'Accept' })
  await accept.hover()
  await doubleTap(accept, 520)
  await expectButtons(sam, 'Tap here after successful exchange')
})

async function drag(page: Page, from: { x: number; y: number }, by: number) {
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await page.mouse.move(from.x + by, from.y, { steps: 5 })
  await page.mouse.up()
}

const leftOf = async (control: Locator) => (await control.boundingBox())?.x

test('a mouse drags a strip and turns a pager, and clicks nothing on its way', async () => {
  const page = await openPhone()
  const { y } = await middleOf(button(page, 'Tolvane Groups'))
  const last = button(page, 'Recently viewed')
  for (let drags = 0; ((await leftOf(last)) ?? 0) > 320; drags++) {
    expect(drags, 'The strip comes to its end').toBeLessThan(10)
    await drag(page, { x: 340, y }, -300)
  }
  await last.click()
  await button(page, 'Back').click()

  await tab(page, 'My Shop').click()
  const pager = (await seeDialog(page)).getByRole('group')
  const pageOnShow = () => pager.evaluate(({ scrollLeft, clientWidth }) => scrollLeft / clientWidth)
  const middle = await middleOf(pager)
  await drag(page, middle, -90)
  await expect.poll(pageOnShow).toBeCloseTo(1)
  await drag(page, middle, 90)
  await expect.poll(pageOnShow).toBeCloseTo(0)
})

test('Tab reaches the tab bar first, the arrows move along rows, and Escape leaves a page', async () => {
  const page = await openPhone()
  const focusAfter = async (key: string) => {
    await page.keyboard.press(key)
    return page.locator(':focus').textContent()
  }
  expect(await focusAfter('Tab')).toBe('Discover')
  expect(await focusAfter('ArrowRight')).toBe('Search')
  expect(await focusAfter('Home')).toBe('Discover')
  expect(await focusAfter('ArrowLeft')).toBe('My Shop')

  await button(page, 'Location').focus()
  expect(await focusAfter('ArrowLeft')).toBe('Category')

  await openLoginDialog(page)
  await button(page, 'Continue with Email').tap()
  await page.getByRole('textbox').first().tap()
  await page.keyboard.press('Escape')
  await tab(page, 'Log In').waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')
  await tab(page, 'Discover').hover()
})

const brokenPictures = (page: Page) =>
  page
    .locator('img')
    .evaluateAll((all: HTMLImageElement[]) =>
      all.filter((one) => one.complete && !one.naturalWidth).map((one) => one.src),
    )

test('offline the app has its own pictures and scripts, and photos come when the network does', async () => {
  const page = await openPhone({ duringStart: true })
  await page.waitForFunction(() => {
    const listed = document.querySelector<HTMLMetaElement>('meta[name=later-files]')?.content.split(' ')
    return listed?.every((file) => performance.getEntriesByName(location.origin + file).length > 0)
  })
  await passSplash(page)
  const cells = page.getByTestId('product-cell')
  await cells.first().waitFor()
  const missed: string[] = []
  page.on('requestfailed', (request) => missed.push(new URL(request.url()).pathname))
  await goOffline(page)

  await button(page, 'Open menu').tap()
  await button(page, 'Settings').tap()
  await heading(page, 'Settings').hover()
  expect(await brokenPictures(page)).toEqual([])
  const [mapScript] = (await page.content()).match(/\/_expo\S*leaflet\S*\.js/) ?? []
  expect(await page.evaluate(async (url) => (await fetch(url)).ok, String(mapScript))).toBe(true)
  expect(missed.filter((path) => /^\/(_expo|assets)\//.test(path))).toEqual([])

  await button(page, 'Open menu').tap()
  await button(page, 'Discover').tap()
  const withoutPhoto = cells.filter({ hasNot: page.locator('img[src*="/s300x300/"]') })
  await page
    .getByTestId('product-grid')
    .first()
    .evaluate((grid) => grid.scroll({ top: 4000 }))
  await withoutPhoto.first().waitFor()
  await goOnline(page)
  await expect.poll(() => withoutPhoto.count()).toBe(0)
  expect(await brokenPictures(page)).toEqual([])
})

test('a file that is no photo is refused in words', async () => {
  const page = await openPhone()
  await openLoginDialog(page)
  await button(page, 'Continue with Email').tap()
  await button(page, 'Add your profile photo').tap()
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    button(page, 'Choose a photo').tap(),
  ])
  await chooser.setFiles({ name: 'me.png', mimeType: 'image/png', buffer: Buffer.from('no picture') })
  await confirmAlert(page, "couldn't be read as a photo")
})

test('an empty history fills the screen with its explanation, and ends as every feed does', async () => {
  const page = await openPhone()
  await button(page, 'Recently viewed').tap()
  await page.getByText('Items you view appear here').waitFor()
  expect((await button(page, 'Sell Now!').boundingBox())?.y).toBeGreaterThan(844)
})

test('a line that falls silent without closing hides neither a new price nor a message', async () => {
  const [line, deal] = await Promise.all([openLine(), dealAt('sellerOffered')])
  const bea = await openPhone({ as: deal.buyer, origin: line.origin })
  await openChat(bea, 'Garden bench')
  await expectButtons(bea, 'Reject', 'Accept £30')

  await line.fallSilent()
  await deal.bySeller('sellerProposeOffer_v2', { price: 33 })
  await pressInBar(bea, 'Accept £30')
  await expectButtons(bea, 'Reject', 'Accept £33')
  await sees(bea, /updated their offer to £33/)
  expect(await deal.storedChat()).toMatchObject({ sold: false })

  await writingAbout(deal.listing, deal.buyer.id)(deal.seller, 'Still there?')
  await message(bea, 'Still there?').waitFor()
})
