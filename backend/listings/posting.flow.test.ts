import { randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import { SHARED_POINT_METRES } from '../../contract/blur'
import { CATEGORY_IDS } from '../../contract/listings/listingRecords'
import { LONGEST_DESCRIPTION } from '../../contract/listings/listings'
import { NO_ID, toLatLng } from '../../contract/values'
import { saveAlert } from '../../testing/alerts'
import { backstage, records, runSql } from '../../testing/backstage'
import { messagesOf, writingAbout } from '../../testing/chats'
import { TestDeal } from '../../testing/deals'
import { openMarket, referenceTo } from '../../testing/market'
import { anonymousPerson, outboxOf, type Person, refusal, registeredPerson } from '../../testing/people'
import { type Changes, sellerWithForm, uploadPhoto } from '../../testing/selling'
import { metresBetween } from '../places/geometry'

test('a posted listing is in the feed nearby, where only its owner learns the exact place', async () => {
  const { sell, page, seller, reader, centre } = await sellerWithForm()
  await runSql`insert into follow (follower_id, followed_id) values (${reader.id}, ${seller.id})`
  const { product } = await sell({ item_address: '12 Marsh Lane' })
  expect([product.geo && toLatLng(product.geo), product.location]).toEqual([centre, '12 Marsh Lane'])

  const feed = await page('tolvane:queryProductsNearby')
  expect(feed.records).toMatchObject([{ name: 'Old bicycle', price: 45, firstImageWidth: 8 }])
  const told = JSON.stringify([feed, await reader.query('product', { _id: product._id })])
  for (const secret of [centre.lat, centre.lng, 'Marsh Lane']) expect(told).not.toContain(`${secret}`)
  const [{ geo } = product] = feed.records
  expect(geo && metresBetween(toLatLng(geo), centre)).toBeLessThan(SHARED_POINT_METRES)
  await expect.poll(async () => JSON.stringify(await outboxOf(reader.id))).toContain('Robin has just listed')
})

test('all who wait for a listing hear of it in as many statements as one does, neighbours once a day', async () => {
  async function announceTo(count: number) {
    const { seller, post, centre } = await openMarket()
    const people = await Promise.all(Array.from({ length: count }, () => registeredPerson()))
    const ids = people.map(({ id }) => id)
    for (const person of people) await saveAlert(person, centre, { search_keyword: 'lamp' })
    await runSql`insert into follow select unnest(${ids}::text[]), ${seller.id}`
    await runSql`update person set lat = ${centre.lat}, lng = ${centre.lng} where id = any(${ids})`
    const statements = await backstage.countStatementsOfAnnouncing(await post('Lamp'))
    await backstage.countStatementsOfAnnouncing(await post('Desk'))
    return { statements, heard: (await outboxOf(`${ids.at(-1)}`)).map(({ subject }) => subject) }
  }
  const { statements } = await announceTo(1)
  expect(await announceTo(5)).toEqual({
    statements,
    heard: ['friend_new_item', 'region_feed_new_products', 'friend_new_item', 'search_alert'],
  })
})

test('a draft is one listing, however often it arrives, and nobody else can take its id', async () => {
  const { sell, reader, countListings } = await sellerWithForm()
  const draft_id = randomUUID()
  await Promise.all([sell({ draft_id }), sell({ draft_id })])
  const { product } = await sell({ draft_id, item_price: 40 })

  expect([await countListings(), product._id, product.price]).toEqual([1, draft_id, 40])
  expect(await records.count('productImage', { product: referenceTo(product) })).toBe(1)
  await expect(sell({ draft_id }, reader)).rejects.toMatchObject(refusal('NotAllowed'))
})

test('a draft that arrives again brings back no unit that was sold meanwhile', async () => {
  const { sell, seller, reader } = await sellerWithForm()
  const form = { draft_id: randomUUID(), inventory_state: 'quantity', inventory: 3 } as const
  const { product } = await sell(form)
  await new TestDeal(product, seller, reader).byBuyer('buyerQuickBuy_v2')
  expect((await sell({ ...form, item_price: 40 })).product).toMatchObject({ price: 40, inventory: 2 })
})

test.each([
  { inventory_state: 'quantity', inventory: 1 },
  { inventory_state: 'disabled', inventory: undefined },
] as const)('a draft that arrives again as %o, when two were sold meanwhile, is sold out', async (stock) => {
  const { sell, seller, reader } = await sellerWithForm()
  const form = { draft_id: randomUUID(), inventory_state: 'quantity', inventory: 5 } as const
  const { product } = await sell(form)
  const dealWith = async (buyer: Person) => new TestDeal(product, seller, buyer)
  const [first, last, late] = [
    await dealWith(reader),
    await dealWith(await registeredPerson()),
    await dealWith(await registeredPerson()),
  ]
  await late.byBuyer('buyerProposeOffer_v2', { price: 30 })
  for (const deal of [first, last]) await deal.byBuyer('buyerQuickBuy_v2')
  await last.byBuyer('buyerConfirmItemExchanged_v3')

  const { product: soldOut } = await sell({ ...form, ...stock })
  expect(soldOut).toMatchObject({ product_status: 2 | 4, buyer: last.buyer.reference })
  expect(soldOut.inventory).toBeFalsy()
  expect(await late.storedChat()).toMatchObject({ state: 'state_item_sold_to_other', counterValue: 0 })
  expect(await records.get('tolvane_user', seller.id)).toMatchObject({ selling_count: 0 })

  await last.relist()
  const { product_status, inventory } = await last.storedListing()
  expect([product_status, inventory ?? undefined]).toEqual([1, stock.inventory])
})

test('what cannot be listed leaves nothing behind', async () => {
  const { sell, form, countListings } = await sellerWithForm()
  const withFirstAsset = (change: object) => ({
    item_assets: form.item_assets.map((sent) => ({ ...sent, ...change })),
  })
  const malformed: Changes[] = [
    { item_price: -1 },
    { item_name: '  ' },
    { item_assets: [] },
    withFirstAsset({ image_asset_name: 'never-uploaded.jpg' }),
    withFirstAsset({ video_asset_name: form.item_assets[0]?.image_asset_name }),
    { inventory_state: 'quantity' },
    { item_category_id: CATEGORY_IDS.cars, car_selling_car: true, car_make: 'soapbox' },
  ]
  for (const changes of malformed)
    await expect(sell(changes), JSON.stringify(changes)).rejects.toMatchObject(refusal('Malformed'))
  await expect(sell({ item_name: 'Replica watch' })).rejects.toThrow('compliance_check_failed')
  await expect(sell({ item_description: 'a'.repeat(LONGEST_DESCRIPTION + 1) })).rejects.toThrow('or fewer')
  await expect(sell({}, await anonymousPerson())).rejects.toHaveProperty('code')
  expect(await countListings()).toBe(0)
})

test('a job has no price, and keeps only the fields of a job', async () => {
  const { sell } = await sellerWithForm()
  const { product } = await sell({ item_category_id: CATEGORY_IDS.jobs, job_salary_from: 12, car_doors: 4 })
  expect([product.price, product.specific_data]).toEqual([0, { job_salary_from: 12 }])
})

test("an edit is the owner's alone, keeps place and currency, replaces the pictures and tells the chats", async () => {
  const { sell, edit, seller, reader } = await sellerWithForm()
  const { product: before } = await sell()
  const { message_record } = await writingAbout(before, reader.id)(reader, 'Is it still there?')
  await expect(edit(before._id, {}, reader)).rejects.toMatchObject(refusal('NotAllowed'))

  const photo = await uploadPhoto(seller)
  const { product } = await edit(before._id, {
    item_price: 30,
    item_currency_code: 'USD',
    item_assets: [photo],
  })
  expect(product).toMatchObject({ price: 30, currency: 'GBP', geo: before.geo, location: before.location })
  expect(await records.find('productImage', { product: referenceTo(product) })).toMatchObject([
    { image: { name: photo.image_asset_name } },
  ])
  expect((await messagesOf(reader, message_record.topic?.id ?? NO_ID)).map(({ type }) => type)).toEqual(
    expect.arrayContaining(['system:edit_price', 'system:add_photo']),
  )
})

test('a piece that is paid by PayPal keeps its title until it is handed over or sent', async () => {
  const { sell, edit, seller, reader } = await sellerWithForm()
  const stock = { inventory_state: 'quantity', inventory: 3 } as const
  const { product } = await sell(stock)
  const deal = await new TestDeal(product, seller, reader).reach('paid')
  const rename = () => edit(product._id, { ...stock, item_name: 'Dear camera' })
  await expect(rename()).rejects.toThrow('handed over or sent')
  await edit(product._id, { ...stock, item_description: 'It rolls well.' })
  await deal.byBuyer('buyer_exchanged_in_person')
  await rename()
})

test.each([
  ['buyer', []],
  // A short block would hide the edit.
  ['seller', ['seller edit_multiple']],
])('nobody writes across a block of the %s by editing, removing or relisting a listing', async (by, told) => {
  const { sell, edit, seller, reader } = await sellerWithForm()
  const { product } = await sell()
  const deal = await new TestDeal(product, seller, reader).reach('offered')
  const [blocker, blocked] = by === 'buyer' ? [reader, seller] : [seller, reader]
  await blocker.call('tolvane:block_user', { tolvane_user_typed_id: blocked.reference.id })
  const before = await deal.story()
  await edit(product._id, { item_name: 'I know where you live' })
  await deal.removeListing()
  await deal.relist()
  expect(await deal.story()).toEqual([...before, ...told])
  expect(await deal.storedChat()).toMatchObject({ state: 'state_listing' })
})

test.each([
  ['Old violin with bow and case', 'Made by hand', 'old violin bow case'],
  ['A violin', 'It is a full one. Violin of the saw!', 'violin full saw'],
])(
  'a listing called %j is like others by words in their order, its name first',
  async (item_name, item_description, words) => {
    const { sell, reader } = await sellerWithForm()
    const { product } = await sell({ item_name, item_description })
    const { product_keywords } = await reader.call('tolvane:fetch_item_chat', { product_id: product._id })
    expect(product_keywords.map((link) => link.$transient?.keyword?.name).join(' ')).toBe(words)
  },
)
