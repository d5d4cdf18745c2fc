import { randomInt } from 'node:crypto'
import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { records } from '../../testing/backstage'
import { type Offer, openMarket } from '../../testing/market'
import type { Person } from '../../testing/people'
import { field } from '../people/signInSteps'
import { button, openPhone, pressAndLeave, seeDialog } from '../phone/phone'
import { chatsTab, named } from './chatSteps'

/** Sam sells a rocking horse for £40 at a place of his own. */
export async function openStall(offer: Offer = {}) {
  const [market, seller, [picture]] = await Promise.all([
    openMarket(),
    named('Sam'),
    records.find('productImage', { video: null }, { limit: 1 }),
  ])
  // A feed with little nearby goes on with the listings of other journeys, from which the number tells this one.
  const number = randomInt(1e6)
  const listing = await market.post(`Rocking horse ${number}`, {
    by: seller,
    price: 40,
    firstProductImage: picture?.image,
    ...offer,
  })
  const phoneOf = (as?: Person) => openPhone({ as, place: market.centre })
  return {
    seller,
    listing,
    stored: () => records.get('product', listing._id),
    /** Sam's phone, on the inbox. */
    async sam() {
      const page = await phoneOf(seller)
      await chatsTab(page).tap()
      return page
    },
    /** A visitor's phone, on the listing's page. Without a name, nobody is logged in. */
    async visitor(name?: string) {
      const page = await phoneOf(name ? await named(name) : undefined)
      await button(page, new RegExp(`^${listing.name},`)).tap()
      return page
    },
  }
}

export const openChatWith = (page: Page, name: string) =>
  page.getByRole('button', { name: new RegExp(`${name}.*Rocking horse`) }).tap()

export const dealBar = (page: Page) => page.getByRole('group', { name: 'Deal', exact: true })
const inside = (part: Locator, name: string | RegExp) => part.getByRole('button', { name, exact: true })

export const pressInBar = (page: Page, name: string | RegExp) => inside(dealBar(page), name).tap()
export const pressInSheet = async (page: Page, name: string | RegExp) =>
  inside(await seeDialog(page), name).tap()
export const pressInAlert = (page: Page, name: string) => inside(page.getByRole('alertdialog'), name).tap()

export async function chooseInMenu(page: Page, name: string) {
  await button(page, 'More').tap()
  await page.getByRole('menuitem', { name }).tap()
}

/** Waits until the bar offers exactly these buttons, and the back end has confirmed the step before. */
export const expectButtons = (page: Page, ...names: string[]) =>
  expect.poll(() => dealBar(page).getByRole('button', { disabled: false }).allInnerTexts()).toEqual(names)

/** A visible text. The screens below the one in front stay in the page, with texts of their own. */
export const textOn = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true })
export const sees = (page: Page, text: string | RegExp) => textOn(page, text).last().waitFor()

/** Makes an offer in the open offer sheet. */
export async function firstOffer(page: Page, price: number, way: 'Cash' | 'PayPal' | 'Shipping') {
  await field(page, 'Your offer').fill(String(price))
  await page.getByRole('radio', { name: way === 'Shipping' ? way : 'Exchange in person' }).tap()
  await pressInSheet(page, 'Offer')
  await pressInSheet(page, way === 'Shipping' ? 'Continue' : way)
}

export async function offerFromListing(
  page: Page,
  price: number,
  way: 'Cash' | 'PayPal' | 'Shipping' = 'Cash',
) {
  await button(page, /offer another price$/).tap()
  await firstOffer(page, price, way)
}

export async function counterOffer(page: Page, price: number) {
  await pressInBar(page, 'Reject')
  await field(page, 'Your offer').fill(String(price))
  await pressInSheet(page, 'Offer')
}

/** Rates with a thumbs-up, answers the survey that follows, and declines the card that follows a high score. */
export async function rateHappy(page: Page, comment = '') {
  await pressInBar(page, 'Happy')
  await field(page, 'Your comment').fill(comment)
  await pressInSheet(page, 'Done')
  await inside(await seeDialog(page, /recommend/), /^10/).tap()
  await pressInSheet(page, 'Skip')
  await inside(await seeDialog(page, /^Love/), 'No thanks').tap()
}

/** Does `opening`, and returns the window of PayPal's stand-in that it opens. */
export async function payPalWindow(page: Page, opening: () => Promise<unknown>) {
  const [window] = await Promise.all([page.waitForEvent('popup'), opening()])
  // The window's script makes "Cancel" lead back, so it must have run.
  await window.waitForLoadState()
  return window
}

export const finish = (window: Page, name: string) =>
  pressAndLeave(button(window, name).or(window.getByRole('link', { name })))

export async function linkAccount(window: Page) {
  await window.getByLabel('E-mail address of the account').fill('sam@example.com')
  await finish(window, 'Link account')
}
