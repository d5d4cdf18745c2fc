import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { listingId } from '../../backend/seed/insertListings'
import { blurred, LISTING_BLUR_METRES } from '../../contract/blur'
import { STATUS_SOLD } from '../../contract/listings/listingRecords'
import { reference } from '../../contract/values'
import { records } from '../../testing/backstage'
import { writingAbout } from '../../testing/chats'
import { type Market, type Offer, openMarket, referenceTo } from '../../testing/market'
import { goOffline, goOnline, holdEverything, holdQueries } from '../../testing/network'
import { registeredPerson } from '../../testing/people'
import { openRoute } from '../../testing/routeSamples'
import { storedListing } from '../../testing/storedRecords'
import { message } from '../deals/chatSteps'
import { field } from '../people/signInSteps'
import { button, heading, openPhone } from '../phone/phone'

/** Posts a listing with two of the example pictures, and its place blurred as after a real post. */
async function postWithPictures({ post }: Market, name: string, offer: Offer = {}) {
  const pictures = await records.find('productImage', { video: null }, { limit: 2 })
  const listing = await post(name, { ...offer, firstProductImage: pictures[0]?.image })
  for (const [order, { image, width, height }] of pictures.entries())
    await records.insert('productImage', { product: referenceTo(listing), order, image, width, height })
  return records.update(listing, { display_geo: listing.geo && blurred(listing.geo, LISTING_BLUR_METRES) })
}

const cell = (page: Page, name: string) => button(page, new RegExp(`^${name},`))

async function goBackFrom(landmark: Locator) {
  await landmark.waitFor()
  await button(landmark.page(), 'Back').tap()
  await landmark.waitFor({ state: 'hidden' })
}

test('a stranger looks a listing over, saves it, sees roughly where it is and what is like it, and asks', async () => {
  const market = await openMarket()
  const stranger = market.reader
  const listing = await postWithPictures(market, 'Marble run', { price: 1250, description: 'Ninety pieces.' })
  await market.post('Spinning top', { metres: 900 })
  const page = await openPhone({ as: stranger, place: market.centre })
  const replies: Promise<string>[] = []
  page.on('response', (reply) => reply.url().includes('/api/') && replies.push(reply.text().catch(() => '')))

  // All that matters is there before the back end has said a word.
  await cell(page, 'Marble run').locator('img').first().waitFor()
  const release = await holdEverything(page)
  const cover = await cell(page, 'Marble run').locator('img').first().getAttribute('src')
  await cell(page, 'Marble run').tap()
  await heading(page, 'Marble run').waitFor()
  await button(page, '£1,250, offer another price').waitFor()
  await page.getByRole('group', { name: 'Pages' }).locator(`img[src="${cover}"]`).waitFor()
  release()

  await button(page, 'Picture 1 of 2').dblclick()
  await expect.poll(() => records.get('product', listing._id)).toMatchObject({ likeCount: 1 })
  await page.getByRole('checkbox', { name: 'Save this item', checked: true }).first().waitFor()

  await button(page, 'Show on the map').tap()
  await page.getByRole('application', { name: 'Map' }).locator('path').first().waitFor()
  await goBackFrom(heading(page, 'Map'))

  await heading(page, 'More like this').evaluate((title) => title.scrollIntoView())
  await cell(page, 'Spinning top').waitFor()
  await button(page, /Items related to/).tap()

  for (const turn of [2, 3]) {
    await page.getByRole('group', { name: 'Pages' }).evaluate((pager) => pager.scrollBy(pager.clientWidth, 0))
    await page.getByRole('img', { name: `Page ${turn} of 3` }).waitFor()
  }
  // The listing's page has already learnt that there is no chat yet, so the press need not wait for a search for one.
  const releaseSearch = await holdQueries(page, 'topic')
  await button(page, /^Say hi and ask for more/).tap()
  await message(page, 'Hi 😃').waitFor()
  releaseSearch()
  await expect
    .poll(async () => {
      const [topic] = await records.find('topic', { product: referenceTo(listing) })
      return (
        topic &&
        records.count('message', { topic: reference('topic', topic._id), sender: stranger.reference })
      )
    })
    .toBe(2)

  const told = (await Promise.all(replies)).join()
  expect(told).toContain(`${listing.display_geo?.latitude}`)
  expect(told).not.toContain(`${listing.geo?.latitude}`)
})

test('the owner sees how often a listing was seen and by whom, and records to whom it went', async () => {
  const market = await openMarket()
  const buyer = await registeredPerson({
    profile: { display_full_name: 'Bea K.', display_first_name: 'Bea' },
  })
  const listing = await postWithPictures(market, 'Puppet theatre', { price: 40 })
  await buyer.call('tolvane:saveProductViewHistory_v2', {
    product_view_histories: [
      { product_typed_id: listing.id, viewed_at: Date.now() - 86_400_000, is_my_product: false },
    ],
  })
  const page = await openPhone({ as: market.seller, place: market.centre })
  await cell(page, 'Puppet theatre').tap()

  await button(page, /^\d+ views?$/).tap()
  await page.getByRole('radio', { name: '30 days' }).tap()
  await page.getByRole('img', { name: /^(\d{4}-\d\d-\d\d\s\d+ views?(, |$)){30}$/ }).waitFor()
  await goBackFrom(heading(page, 'Daily View Metrics'))

  await button(page, /^1 person already shown interest/).tap()
  await button(page, 'Bea K.').waitFor()
  await button(page, 'Start Chat!').tap()
  await goBackFrom(page.getByRole('textbox'))
  await goBackFrom(heading(page, 'Already Shown Interest'))

  await writingAbout(listing, buyer.id)(buyer, 'I take it')
  await button(page, 'Remove this item').tap()
  await page.getByText('I sold it on Tolvane').tap()
  await page.getByRole('radio', { name: 'Bea K.' }).tap()
  await button(page, 'Next').tap()
  const price = field(page, 'What price did Bea buy it for?')
  await price.pressSequentially('-355')
  expect(await price.inputValue()).toBe('35')
  await button(page, 'Continue').tap()

  await expect
    .poll(() => records.find('topic', { product: referenceTo(listing) }))
    .toMatchObject([{ product_buyer: { id: buyer.reference.id }, sold: true, counterValue: 35 }])
  expect((await records.require('product', listing._id)).product_status & STATUS_SOLD).toBe(STATUS_SOLD)
})

test('a listing that was opened without a network fills in when that is back', async () => {
  const market = await openMarket()
  await postWithPictures(market, 'Abacus')
  const page = await openPhone({ place: market.centre })
  await cell(page, 'Abacus').waitFor()
  await button(page, 'Recently viewed').tap()
  await goBackFrom(heading(page, /^Recently viewed/i))

  await goOffline(page)
  await cell(page, 'Abacus').tap()
  await heading(page, 'Abacus').waitFor()
  await button(page, 'Try again').hover()

  await goOnline(page)
  await button(page, 'Picture 1 of 2').hover()
})

test('camera, map, clips and chart wait until they are needed, and a listing’s clip plays', async () => {
  const market = await openMarket()
  const [{ image, video, width, height } = expect.unreachable()] = await records.find('productImage', {
    product: reference('product', listingId({ name: 'Talking robot' })),
    order: 0,
  })
  const listing = await market.post('Tin robot', { firstProductImage: image, is_first_media_video: true })
  await records.insert('productImage', {
    product: referenceTo(listing),
    order: 0,
    image,
    video,
    width,
    height,
  })
  const page = await openPhone({ as: market.reader, place: market.centre })
  const loaded = () =>
    page.evaluate(() =>
      performance
        .getEntriesByType('resource')
        // Fetching a script only puts it into the cache, for a time without a network.
        .filter((entry) => (entry as PerformanceResourceTiming).initiatorType !== 'fetch')
        .flatMap(({ name }) => name.match(/leaflet|clipEditing|AreaChart|mp4$/) ?? []),
    )
  await cell(page, 'Tin robot').waitFor()
  expect([await loaded(), await page.locator('video').count()]).toEqual([[], 0])

  await cell(page, 'Tin robot').tap()
  // This phone asks for less motion, so the video waits for a press.
  await button(page, 'Play the video').tap()
  await expect
    .poll(() => page.locator('video').evaluate((clip: HTMLVideoElement) => clip.currentTime))
    .toBeGreaterThan(0)
  await button(page, 'Show on the map').tap()
  await expect.poll(async () => new Set(await loaded())).toEqual(new Set(['leaflet', 'mp4']))
})

test('a listing that cannot be loaded says so, and comes when the network does', async () => {
  const listing = await storedListing(await registeredPerson())
  const page = await openPhone()
  await goOffline(page)
  await openRoute(page, 'ProductDetailsPage', { productTypedId: listing.id })
  await page.getByRole('alert').getByText("That didn't load").waitFor()
  await goOnline(page)
  await heading(page, listing.name).waitFor()
})
