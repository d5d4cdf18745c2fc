import sharp from 'sharp'
import { expect, onTestFinished, test, vi } from 'vitest'
import { categoryId } from '../../../backend/seed/basics'
import { CATEGORY_IDS } from '../../../contract/listings/listingRecords'
import type { RecordOf } from '../../../contract/records'
import { geoPoint, typed } from '../../../contract/values'
import { type EditedClip, VideoCompositionModule } from '../../../device/media/videoComposition'
import { Geolocation } from '../../../device/places/location'
import { saveFile } from '../../../device/storage/files'
import { KeyValueStore } from '../../../device/storage/keyValue'
import { fileSystem } from '../../../device/storage/system/files'
import type { DeviceScript } from '../../../device/testing'
import { startAppWithSession } from '../../../testing/app/appSession'
import { backstage, records } from '../../../testing/backstage'
import { TestDeal } from '../../../testing/deals'
import { gate } from '../../../testing/gate'
import { referenceTo } from '../../../testing/market'
import { ownPlace, registeredPerson } from '../../../testing/people'
import { _afterLoginWithResponse } from '../../account/session/afterLogin'
import { onUserCacheCorrupted } from '../../account/session/logout'
import { geolocationAction } from '../../data/appLevel/geolocationAction'
import { eventBus } from '../../store/eventBus'
import { ACTION_SESSION_LOST } from '../../store/eventNames'
import { STORAGE_KEPT_LISTINGS } from '../../store/storage/storageKeys'
import { changesOf, getUploadProgress, type SimpleInput } from './sellItem'
import { sellItemAction as form } from './sellItemAction'

async function takePhoto() {
  const jpeg = await sharp({ create: { width: 8, height: 6, channels: 3, background: 'teal' } })
    .jpeg()
    .toBuffer()
  const file = await saveFile(new Blob([new Uint8Array(jpeg)]), { name: 'photo.jpg' })
  return { ...file, width: 8, height: 6, isFromLibrary: false }
}

/** The uploads and the saves that have left the device. `meddle` may hold a request back or fail it. */
function watchNetwork() {
  const realFetch = fetch
  const network = {
    uploads: [] as string[],
    saves: 0,
    meddle: (_request: string, send: () => Promise<Response>) => send(),
  }
  const spy = vi.spyOn(globalThis, 'fetch').mockImplementation((address, init) => {
    const upload = init?.body instanceof FormData && String(init.body.get('name'))
    const isSave = typeof init?.body === 'string' && init.body.includes('tolvane:sellitem_')
    if (upload) network.uploads.push(upload)
    if (isSave) network.saves++
    const send = () => realFetch(address, init)
    return upload || isSave ? network.meddle(upload || 'save', send) : send()
  })
  onTestFinished(() => spy.mockRestore())
  return network
}

const lose = () => Promise.reject(new TypeError('Failed to fetch'))

async function filledForm(input: SimpleInput = {}, photos = 1) {
  const [seller, here] = await Promise.all([registeredPerson(), ownPlace()])
  const permissions: DeviceScript['permissions'] = { location: 'PERMISSION_GRANTED' }
  const location: DeviceScript['location'] = { positions: [here] }
  const app = await startAppWithSession({ as: seller, permissions, location })
  const { dispatch, getState } = app
  // What the app knows is from another town.
  await dispatch(geolocationAction.updateLastKnownGeolocation(await ownPlace(), { source: 'device' }))
  const type = (values: SimpleInput) => dispatch(form.updateSimpleInput(values))
  dispatch(form.reset())
  const itemCategoryTypedId = typed('category', categoryId('bicycles'))
  type({ itemName: 'Red Bike', itemPriceNumber: 45, itemCategoryTypedId, ...input })
  dispatch(form.addMultipleImages(await Promise.all(Array.from({ length: photos }, takePhoto))))

  const item = () => getState().sellItem
  const pressDone = () => dispatch(form.onDonePress())
  async function posted() {
    await expect.poll(() => item().postedProductTypedId).not.toBeNull()
    const product = await records.require('product', String(item().postedProductTypedId))
    const media = await records.find('productImage', { product: referenceTo(product) })
    return { ...product, media: media.toSorted((a, b) => a.order - b.order) }
  }
  const countListings = () => records.count('product', { owner: seller.reference })
  const device = { ...app.device, permissions, location }
  return {
    ...app,
    device,
    here,
    seller,
    network: watchNetwork(),
    type,
    item,
    pressDone,
    posted,
    countListings,
  }
}

test('a listing is sold from where the device is at Done, else from nowhere', async () => {
  const { device, here, pressDone, posted, answerAlert, countListings } = await filledForm()
  const isRefused = async () => {
    pressDone()
    await answerAlert("couldn't find out where you are")
  }
  device.permissions.location = 'PERMISSION_DENIED'
  await isRefused()
  device.permissions.location = 'PERMISSION_GRANTED'
  device.location.positions = [{ code: 3 }]
  await isRefused()
  expect(await countListings()).toBe(0)

  device.location.positions = [here]
  pressDone()
  expect((await posted()).geo).toEqual(geoPoint(here))
})

test('nothing leaves before the device has found its place, and nothing at all once another form is open', async () => {
  const { dispatch, network, item, pressDone } = await filledForm()
  const asking = vi.spyOn(Geolocation, 'getCurrentPosition').mockImplementation(() => {})
  onTestFinished(() => asking.mockRestore())
  pressDone()
  pressDone()
  await expect.poll(() => item().itemAssets[0]?.imageSkygearAsset).toBeTruthy()
  expect([asking.mock.calls.length, network.saves, item().processing]).toEqual([1, 0, true])

  dispatch(form.reset())
  asking.mock.calls[0]?.[0]({ coords: { latitude: 51, longitude: 0 } })
  await new Promise((resolve) => setTimeout(resolve))
  expect([network.saves, item().itemGeo]).toEqual([0, null])
})

test('the photos leave side by side and show how far they are, and a second Done adds nothing', async () => {
  const { network, pressDone, posted, getState } = await filledForm({}, 3)
  const first = gate()
  network.meddle = (request, send) => (request === 'red-bike-1.jpg' ? first.opened.then(send) : send())
  pressDone()
  pressDone()
  await expect.poll(() => getUploadProgress(getState())).toBeCloseTo(2 / 3)
  expect(network.saves).toBe(0)

  first.open()
  const { media } = await posted()
  expect(media.map(({ image }) => image.name.slice(-5))).toEqual(['1.jpg', '2.jpg', '3.jpg'])
  expect([network.uploads.length, network.saves]).toEqual([3, 1])
})

test('after a failed upload Done sends only what is missing', async () => {
  const { network, pressDone, posted, item, answerAlert } = await filledForm({}, 2)
  network.meddle = (request, send) => (request === 'red-bike-2.jpg' ? lose() : send())
  pressDone()
  await answerAlert("couldn't be uploaded")
  expect([item().processing, ...item().itemAssets.map((held) => held.hasFailed)]).toEqual([
    false,
    false,
    true,
  ])

  network.meddle = (_, send) => send()
  network.uploads = []
  pressDone()
  expect(await posted()).toMatchObject({ name: 'Red Bike', media: { length: 2 } })
  expect(network.uploads).toEqual(['red-bike-2.jpg'])
})

test('a post whose answers were lost is the same listing at the next Done, with what was changed since', async () => {
  const { network, pressDone, posted, type, answerAlert, countListings } = await filledForm()
  network.meddle = (request, send) => (request === 'save' ? send().then(lose) : send())
  pressDone()
  await answerAlert('internet connection')

  network.meddle = (_, send) => send()
  type({ itemPriceNumber: 40 })
  pressDone()
  expect([(await posted()).price, await countListings()]).toEqual([40, 1])
})

test.each<[string, (send: () => Promise<Response>) => Promise<Response>, number]>([
  ['arrived', (send) => send().then(lose), 1],
  ['never arrived', lose, 0],
])('who leaves a form whose post %s learns whether the listing is there', async (_, meddle, there) => {
  const { dispatch, network, pressDone, item, answerAlert, countListings } = await filledForm()
  network.meddle = (request, send) => (request === 'save' ? meddle(send) : send())
  pressDone()
  await answerAlert('internet connection')
  expect(item()).toMatchObject({ mayBeSaved: true, postedProductTypedId: null })

  expect(await dispatch(form.learnWhatIsStored())).toBe(Boolean(there))
  expect([await countListings(), item().postedProductTypedId]).toEqual([
    there,
    there ? typed('product', String(item().draftId)) : null,
  ])
})

test('two clips that finish together both get their file, and a batch that ends after the post has left sends no second', async () => {
  const { dispatch, network, pressDone, posted, item } = await filledForm({}, 0)
  const listening = vi.spyOn(VideoCompositionModule, 'addListener')
  const clips: EditedClip[] = []
  for (const videoId of ['one', 'two', 'removed']) {
    const { url: imageUrl, size: imageSize } = await takePhoto()
    dispatch(
      form.addVideoThumbnail({ videoId, image: { imageUrl, imageSize, imageWidth: 8, imageHeight: 6 } }),
    )
    const { url, size } = await saveFile(new Blob([`\0\0\0\x18ftypmp42 ${videoId}`]), { name: 'video.mp4' })
    clips.push({ videoId, videoUrl: url, videoSize: size })
  }
  const [late, answer] = [gate(), gate()]
  network.meddle = (request, send) => {
    if (request === 'save') return answer.opened.then(send)
    return request === 'red-bike-3.mp4' ? late.opened.then(send) : send()
  }
  for (const clip of clips) listening.mock.lastCall?.[1](clip)
  for (const held of item().itemAssets.slice(2)) dispatch(form.deleteItemAsset(held))
  pressDone()
  await expect.poll(() => network.saves).toBe(1)

  const finishedUploads = () => Object.values(item().sentShares).filter((share) => share === 1).length
  late.open()
  await expect.poll(finishedUploads).toBe(6)
  answer.open()
  const { media } = await posted()
  expect(media.map(({ video }) => video?.name.slice(-5))).toEqual(['1.mp4', '2.mp4'])
  expect(network.saves).toBe(1)
})

test('no price is a question, except for a job', async () => {
  const { pressDone, type, item, posted } = await filledForm({ itemPriceNumber: 0 })
  expect([pressDone().shouldShowPriceAlert, item().processing]).toEqual([true, false])
  type({ itemCategoryTypedId: `category/${CATEGORY_IDS.jobs}`, job_salary_from: '20' })
  pressDone()
  expect((await posted()).specific_data).toMatchObject({ job_salary_from: 20, job_salary_unit: 'hourly' })
})

test('a probable counterfeit is refused with its reason, and the form stays', async () => {
  const { pressDone, item, answerAlert } = await filledForm({ itemName: 'Replica watch' })
  pressDone()
  await answerAlert('Acceptable Use Policy')
  expect(item()).toMatchObject({ processing: false, itemName: 'Replica watch' })
})

test.each<[string, SimpleInput, number]>([
  ['nothing', {}, 0],
  ['the mileage alone', { car_distance: '11' }, 1],
  ['the price alone', { itemPriceNumber: 44 }, 1],
])('an edit of a car that changes %s: %j makes %i calls', async (_, change, calls) => {
  const { dispatch, network, pressDone, posted, type, item } = await filledForm({
    itemCategoryTypedId: `category/${CATEGORY_IDS.cars}`,
    car_selling_car: true,
    car_make: 'ariel',
    car_model: 'Runabout',
    car_year: '2001',
    car_distance: '10',
  })
  pressDone()
  const { id, specific_data } = await posted()
  expect(specific_data?.car_distance).toBeCloseTo(16_093.44)

  network.saves = 0
  dispatch(form.editItem(id))
  expect(item().car_distance).toBe('10')
  type(change)
  pressDone()
  await expect.poll(() => item().editSuccess).toBe(true)
  expect(network.saves).toBe(calls)
})

test('after an edit whose answers were lost Done sends also what is as it was', async () => {
  const { dispatch, device, network, pressDone, posted, type, item, answerAlert } = await filledForm()
  pressDone()
  const { id, geo, location } = await posted()
  dispatch(form.editItem(id))
  network.meddle = (_, send) => send().then(lose)
  device.location.positions = [await ownPlace()]
  type({ itemPriceNumber: 1 })
  dispatch(form.toggleUpdateLocation())
  pressDone()
  await answerAlert('internet connection')
  expect(await records.require('product', id)).toMatchObject({ price: 1 })
  expect((await records.require('product', id)).geo).not.toEqual(geo)

  network.meddle = (_, send) => send()
  type({ itemPriceNumber: 45 })
  dispatch(form.toggleUpdateLocation())
  pressDone()
  await expect.poll(() => item().editSuccess).toBe(true)
  expect(await records.require('product', id)).toMatchObject({ price: 45, geo, location })
})

test('what is sold while the form is open stays sold', async () => {
  const { dispatch, seller, pressDone, posted, type, item, answerAlert } = await filledForm()
  const buyNow = async (listing: RecordOf<'product'>) =>
    new TestDeal(listing, seller, await registeredPerson()).byBuyer('buyerQuickBuy_v2')
  dispatch(form.updateInventory({ isEverGreen: false, inventoryString: '3' }))
  pressDone()
  const listing = await posted()
  async function save(change: () => void) {
    change()
    pressDone()
    await expect.poll(() => item().editSuccess).toBe(true)
    return records.require('product', listing._id)
  }

  dispatch(form.editItem(listing.id))
  await buyNow(listing)
  const words = { itemDescription: 'It is blue.' }
  expect(await save(() => type(words))).toMatchObject({ description: 'It is blue.', inventory: 2 })

  dispatch(form.editItem(listing.id))
  const stock = { isEverGreen: false, inventoryString: '2' }
  await buyNow(listing)
  expect(await save(() => dispatch(form.updateInventory(stock)))).toMatchObject({ inventory: 1 })

  dispatch(form.editItem(listing.id))
  await buyNow(listing)
  type({ itemName: 'Green Bike' })
  pressDone()
  await answerAlert('has been sold')
  expect(await records.require('product', listing._id)).toMatchObject({
    description: 'It is blue.',
    inventory: 0,
  })

  await dispatch(form.fetchListing(listing.id))
  dispatch(form.cloneItem(listing.id))
  pressDone()
  expect(await posted()).toMatchObject({ description: 'It is blue.', inventory: 1 })
})

test('a copy is a second listing with the same photos, which are not uploaded again', async () => {
  const { dispatch, network, pressDone, posted, countListings } = await filledForm()
  pressDone()
  const original = await posted()
  dispatch(form.cloneItem(original.id))
  pressDone()

  expect(await posted()).toMatchObject({ name: 'Red Bike', firstProductImage: original.firstProductImage })
  expect([await countListings(), network.uploads.length]).toEqual([2, 1])
})

test('what somebody was writing when their session ended waits for them alone', async () => {
  const { dispatch, seller, item, type, answerAlert } = await filledForm()
  const stranger = await registeredPerson()
  const keeping = eventBus.addListener(ACTION_SESSION_LOST, (waitFor) =>
    waitFor(dispatch(form.keepListing())),
  )
  onTestFinished(() => keeping.remove())
  async function loseSession() {
    const wiped = new Promise<void>((resolve) => void dispatch(onUserCacheCorrupted(resolve)))
    await answerAlert('local cache')
    await wiped
  }
  async function isOfferedTo({ id }: { id: string }) {
    await dispatch(_afterLoginWithResponse(await backstage.openSession(id)))
    return dispatch(form.takeUpKeptListing(null))
  }

  await loseSession()
  expect(item().itemName).toBe('')
  expect(await isOfferedTo(seller)).toBe(true)
  await loseSession()
  expect(await isOfferedTo(stranger)).toBe(false)
  dispatch(form.reset())
  type({ itemName: 'Blue Bike' })
  await loseSession()
  expect([await isOfferedTo(seller), item().itemName]).toEqual([true, 'Red Bike'])
  await loseSession()
  expect([await isOfferedTo(stranger), item().itemName]).toEqual([true, 'Blue Bike'])
})

test('a listing from before the end of the app goes on with the media that are still there, for its writer alone', async () => {
  const { dispatch, network, item, pressDone, posted } = await filledForm({}, 2)
  network.meddle = (request, send) => (request === 'save' ? new Promise(() => {}) : send())
  pressDone()
  await expect.poll(() => network.saves).toBe(1)
  const { url: imageUrl, size: imageSize } = await takePhoto()
  const cover = { imageUrl, imageSize, imageWidth: 8, imageHeight: 6 }
  dispatch(form.addVideoThumbnail({ videoId: 'never finished', image: cover }))
  await fileSystem.save(`${item().itemAssets[0]?.imageFileURL}`.replace('file:///', ''), new Blob())
  const isOffered = () => {
    dispatch(form.reset())
    return dispatch(form.takeUpKeptListing(null))
  }

  dispatch(form.keepListing())
  expect(await isOffered()).toBe(true)
  network.meddle = (_, send) => send()
  pressDone()
  expect(await posted()).toMatchObject({ name: 'Red Bike', media: [{ width: 8 }] })
  expect(await isOffered()).toBe(false)

  dispatch(form.keepListing())
  await dispatch(_afterLoginWithResponse(await backstage.openSession((await registeredPerson()).id)))
  expect(await isOffered()).toBe(false)
})

test('an edit and a copy are kept beside a new listing, and an edit leaves alone what was changed elsewhere meanwhile', async () => {
  const { dispatch, item, type, pressDone, posted } = await filledForm()
  pressDone()
  const { id, _id } = await posted()
  dispatch(form.reset())
  type({ itemName: 'Blue Bike' })
  const { draftId } = item()
  await dispatch(form.keepListing())
  dispatch(form.cloneItem(id))
  type({ itemName: 'Redder copy' })
  await dispatch(form.keepListing())
  dispatch(form.forgetKeptListing(item().draftId))
  dispatch(form.editItem(id))
  type({ itemName: 'Redder Bike' })
  await dispatch(form.keepListing())
  await records.update({ recordType: 'product', _id }, { price: 99 })

  await dispatch(form.fetchListing(id))
  dispatch(form.editItem(id))
  expect(await dispatch(form.takeUpKeptListing(id))).toBe(true)
  expect(item()).toMatchObject({ itemName: 'Redder Bike', itemPriceNumber: 99, itemAssets: { length: 1 } })
  expect(changesOf(item())).toMatchObject({ name_changed: 'yes', price_changed: 'no', photo_added: 'no' })
  // What else may have been sold meanwhile is counted in what the form now shows.
  expect(item().filledAsOf).toBe(item().asOpened?.filledAsOf)
  expect(await dispatch(form.takeUpKeptListing(null))).toBe(true)
  expect(item().itemName).toBe('Blue Bike')
  // The first form may still be open in another tab.
  expect(item().draftId).not.toBe(draftId)
})

test('a listing that was kept while its photos were leaving stays the same one: it may be on sale by now', async () => {
  const { dispatch, network, item, pressDone } = await filledForm()
  network.meddle = () => new Promise(() => {})
  pressDone()
  const { draftId } = item()
  for (const _ of ['one end of the app', 'the next']) {
    await dispatch(form.keepListing())
    dispatch(form.reset())
    await dispatch(form.takeUpKeptListing(null))
  }
  expect(item()).toMatchObject({ draftId, mayBeSaved: true })
})

test('a kept listing outlasts other forms until it is posted, even if the answer comes to another form', async () => {
  const { dispatch, network, item, pressDone } = await filledForm()
  const isKept = async () => (await KeyValueStore.getItem(STORAGE_KEPT_LISTINGS)) !== '[]'
  const posting = gate()
  network.meddle = (request, send) => (request === 'save' ? posting.opened.then(send) : send())
  pressDone()
  await expect.poll(() => network.saves).toBe(1)
  dispatch(form.keepListing())

  dispatch(form.reset())
  dispatch(form.forgetKeptListing(item().draftId))
  expect(await isKept()).toBe(true)
  posting.open()
  await expect.poll(isKept).toBe(false)
})
