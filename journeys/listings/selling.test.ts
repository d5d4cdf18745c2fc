import { BufferSource, Input, MP4 } from 'mediabunny'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { FunctionName } from '../../contract/functions'
import { reference } from '../../contract/values'
import { emailPerson } from '../../testing/accounts'
import { records } from '../../testing/backstage'
import { openMarket } from '../../testing/market'
import { goOffline, goOnline, holdCalls, loseAnswers } from '../../testing/network'
import { backendOrigin, ownPlace, type Person } from '../../testing/people'
import { confirmAlert, field, logInByEmail } from '../people/signInSteps'
import { button, heading, openPhone, passSplash, pressBack } from '../phone/phone'
import { choice, chooseFiles, describeItem, finishListing, postListing } from './sellSteps'

const picture = (page: Page, number: number) =>
  page.getByRole('img', { name: `Picture ${number}`, exact: true })

async function startSelling(options: Parameters<typeof openPhone>[0] = {}) {
  const market = await openMarket()
  const page = await openPhone({ as: market.seller, place: market.centre, ...options })
  await page.getByText('List', { exact: true }).tap()
  return { ...market, page }
}

async function onlyListingOf(seller: Person) {
  const [listing, ...others] = await records.find('product', { owner: seller.reference })
  if (!listing) throw new Error('Nothing was posted')
  expect(others).toEqual([])
  const media = await records.find('productImage', { product: reference('product', listing._id) })
  return { ...listing, media: media.toSorted((a, b) => a.order - b.order) }
}

test('a photo from the camera becomes one listing, although the answers are lost and its writer gives up', async () => {
  const { page, seller } = await startSelling({ camera: 'allowed' })
  await button(page, 'Take a photo').tap()
  await button(page, 'Next').tap()
  await picture(page, 1).waitFor()
  await describeItem(page, 'Old bicycle', '-45')

  await loseAnswers(page, 'tolvane:sellitem_post_item', 3)
  await button(page, 'Done').tap()
  await confirmAlert(page, 'internet connection')
  await button(page, 'Close').tap()
  await confirmAlert(page, 'discard the changes', 'Confirm')
  await heading(page, 'Now share to help sell').waitFor()

  const listing = await onlyListingOf(seller)
  expect(listing).toMatchObject({ name: 'Old bicycle', price: 45, firstImageWidth: listing.firstImageHeight })
  await button(page, 'Close').tap()
  await heading(page, 'Congrats').waitFor({ state: 'detached' })
})

test('on a dead line a form is left for good, and what had arrived shows when the line is back', async () => {
  const { page, seller } = await startSelling({ camera: 'refused' })
  async function giveUpAfter(lost: FunctionName) {
    const sendings = await loseAnswers(page, lost, 3)
    await button(page, 'Done').tap()
    await expect.poll(() => sendings.length).toBe(3)
    await goOffline(page)
    await button(page, 'Done').hover()
    await button(page, 'Close').tap()
    await confirmAlert(page, 'discard the changes', 'Confirm')
    await button(page, 'Done').waitFor({ state: 'detached' })
  }
  await chooseFiles(page, [400, 300])
  await describeItem(page, 'Copper kettle', '30')
  await giveUpAfter('tolvane:sellitem_post_item')
  await goOnline(page)
  await postListing(page, 'Blue lamp', '20')
  const listings = await records.find('product', { owner: seller.reference })
  expect(listings.map(({ name }) => name).toSorted()).toEqual(['Blue lamp', 'Copper kettle'])

  // The page's own request must not be the one that brings the new price.
  const pageLoaded = page.waitForResponse((answer) =>
    Boolean(answer.request().postData()?.includes('tolvane:fetch_item_chat')),
  )
  await button(page, /Blue lamp/)
    .first()
    .tap()
  await pageLoaded
  await button(page, 'Edit Item').tap()
  await page.getByRole('textbox', { name: /^Price/ }).fill('25')
  const price = (text: string) => page.getByText(text, { exact: true }).filter({ visible: true }).first()
  await giveUpAfter('tolvane:sellitem_edit_item')
  await price('£20').waitFor()
  await goOnline(page)
  await price('£25').waitFor()
})

test('a clip of two segments is joined, turned and posted', async () => {
  const { page, seller } = await startSelling({ camera: 'allowed' })
  await button(page, 'Switch to video').tap()
  const recorded = async () =>
    Number(await page.getByRole('progressbar', { name: 'Seconds recorded' }).getAttribute('aria-valuenow'))
  for (const segment of [1, 2]) {
    const before = await recorded()
    await button(page, 'Hold to record').click({ trial: true })
    await page.mouse.down()
    await expect.poll(recorded).toBeGreaterThan(before + 1.5)
    await page.mouse.up()
    await expect.poll(() => page.getByTestId('segment').count()).toBe(segment)
  }
  await button(page, 'Use this video').tap()
  await button(page, 'Rotate').tap()
  await button(page, 'Continue').tap()
  await button(page, 'Play the video').waitFor()
  await describeItem(page, 'Bicycle that rolls', '60')
  await finishListing(page)

  const listing = await onlyListingOf(seller)
  expect(listing.is_first_media_video).toBe(true)
  const bytes = await (
    await fetch(`${backendOrigin()}/files/${listing.first_video_asset?.name}`)
  ).arrayBuffer()
  const clip = new Input({ source: new BufferSource(bytes), formats: [MP4] })
  const video = await clip.getPrimaryVideoTrack()
  expect([await video?.getCodec(), await video?.getRotation()]).toEqual(['avc', 270])
  expect(await clip.computeDuration()).toBeGreaterThan(2)
  expect(await clip.getPrimaryAudioTrack()).not.toBeNull()
})

test('without a camera files are chosen, put in order and given away, and a failed upload loses nothing', async () => {
  const { page, seller } = await startSelling({ camera: 'missing' })
  await button(page, /^No camera/).waitFor()
  await chooseFiles(page, [4000, 3000], 'broken', [300, 400])
  await confirmAlert(page, "One of the files couldn't be read")
  await button(page, 'Done').tap()
  await confirmAlert(page, 'Please give your listing a name')

  await button(page, 'Remove picture 2').click({ trial: true })
  const boxNow = async () => (await picture(page, 2).boundingBox()) ?? expect.unreachable()
  // The strip glides to its last picture; a press meanwhile is no long press.
  let last = Number.NaN
  const hasMoved = async () => {
    const before = last
    last = (await boxNow()).x
    return last !== before
  }
  await expect.poll(hasMoved, { interval: 300 }).toBe(false)
  const { x, y, width } = await boxNow()
  await page.mouse.move(x + 40, y + 40)
  await page.mouse.down()
  await expect
    .poll(async () => (await boxNow()).width, { message: 'It is lifted' })
    .toBeGreaterThan(width + 2)
  await page.mouse.move(x - 50, y + 40, { steps: 4 })
  await page.mouse.up()

  await describeItem(page, 'Moving boxes', '', 'Everything Else')
  await page.route('**/api/asset', (route) => route.abort())
  await button(page, 'Done').tap()
  await button(page, 'Yeah!').tap()
  await confirmAlert(page, "couldn't be uploaded")
  await page.unroute('**/api/asset')
  await button(page, 'Done').tap()
  await button(page, 'Yeah!').tap()
  await heading(page, 'Now share to help sell').waitFor()

  const { name, price, media } = await onlyListingOf(seller)
  expect([name, price]).toEqual(['Moving boxes', 0])
  expect(media.map(({ width, height }) => [width, height])).toEqual([
    [300, 400],
    [2048, 1536],
  ])
})

test('with the camera refused a car is posted with its own fields, and its mileage is edited from its page', async () => {
  const { page, seller } = await startSelling({ camera: 'refused' })
  await button(page, 'Tap to enable your camera').waitFor()
  await chooseFiles(page, [400, 300])
  await describeItem(page, 'Small red car', '1,200', 'Cars & Scooters')
  await page
    .getByRole('textbox', { name: /^Write a short description/ })
    .fill('It has never let us down.\n'.repeat(20))
  await page.getByRole('switch', { name: 'I am selling a car' }).tap()
  await button(page, 'Done').tap()
  await confirmAlert(page, 'required fields')
  const topOfMake = async () => (await button(page, /^Make/).boundingBox())?.y
  await expect.poll(topOfMake).toBeGreaterThan(0)
  expect(await topOfMake()).toBeLessThan(600)
  await button(page, /^Make/).tap()
  await choice(page, 'Ariel').tap()
  await field(page, 'Model').fill('Runabout')
  await button(page, /^Year/).tap()
  await choice(page, `${new Date().getFullYear() - 2}`).tap()
  await page.getByRole('textbox', { name: /^Mileage/ }).fill('41000')
  await finishListing(page)

  await button(page, 'Close').tap()
  await button(page, /Small red car/)
    .first()
    .tap()
  await button(page, 'Edit Item').tap()
  expect(await field(page, 'Mileage').inputValue()).toBe('41,000')
  await field(page, 'Mileage').fill('42000')
  await pressBack(page)
  await confirmAlert(page, 'discard the changes', 'Cancel')
  await button(page, 'Done').tap()
  await page.getByText(/42,?000 miles/).waitFor()
  expect(await onlyListingOf(seller)).toMatchObject({
    price: 1200,
    specific_data: { car_make: 'ariel', car_model: 'Runabout' },
  })
})

test('whoever shares their position only when they sell something sells it there', async () => {
  const { centre, seller } = await openMarket()
  const page = await openPhone({ as: seller, place: null })
  await page.context().setGeolocation({ latitude: centre.lat, longitude: centre.lng })
  await page.context().grantPermissions(['geolocation'])
  await postListing(page, 'Wooden train', '5')
  expect((await onlyListingOf(seller)).geo).toMatchObject({ latitude: centre.lat, longitude: centre.lng })
})

test('a half-written listing outlasts its window, and the session that ends at Done', async () => {
  const writer = await emailPerson()
  const { page } = await startSelling({ as: writer })
  await chooseFiles(page, [400, 300])
  await describeItem(page, 'Grandfather clock', '45', 'Vintage & Antiques')
  const place = await ownPlace()
  await page.context().setGeolocation({ latitude: place.lat, longitude: place.lng })
  await page.reload()
  await passSplash(page)
  await picture(page, 1).waitFor()
  const letGo = await holdCalls(page, 'tolvane:sellitem_post_item')
  await button(page, 'Done').tap()
  await writer.logOut()
  letGo()
  await confirmAlert(page, 'login again')
  await logInByEmail(page, writer.email)
  await picture(page, 1).waitFor()
  await finishListing(page)
  expect(await onlyListingOf(writer)).toMatchObject({
    name: 'Grandfather clock',
    price: 45,
    geo: { latitude: place.lat, longitude: place.lng },
    media: [{}],
  })
})
