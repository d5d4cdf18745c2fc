import { randomUUID } from 'node:crypto'
import { request } from 'node:http'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import type { Product } from '../../contract/listings/listingRecords'
import { makeRecord } from '../../contract/records'
import { emailPerson, ownAddress, ownNumber } from '../../testing/accounts'
import { saveAlert } from '../../testing/alerts'
import { outgoing, writingAbout } from '../../testing/chats'
import { TestDeal } from '../../testing/deals'
import { foundedGroup } from '../../testing/groups'
import { listingOn } from '../../testing/ownBackend/ownShop'
import { startPublicBackend } from '../../testing/ownBackend/publicBackend'
import { anonymousPerson, Person, refusal, stranger } from '../../testing/people'
import { MAX_ASSET_BYTES } from '../assets/assets'
import { sql } from '../database/sql'
import { categoryId, SUPPORT_ID } from '../seed/basics'
import { ALLOWANCES, CONFIRM_FIRST } from './allowances'

const { backend, origin, webhook, useUp, confirm, stop } = await startPublicBackend()
afterAll(stop)

const sell = async (owner: Person, changes?: Partial<Product>) =>
  (await listingOn(backend, owner, changes))._id

/** Turns PayPal on for one test, at an address where nobody answers as PayPal does. */
function offerPayPal() {
  const { settings } = backend.services
  settings.payPal = { clientId: '', clientSecret: '', partnerId: '', apiUrl: origin }
  onTestFinished(() => {
    settings.payPal = undefined
  })
}

test('who has confirmed nothing may begin as many chats a day as a visitor, and go on in those that there are', async () => {
  const [writer, ...others] = await Promise.all(
    Array.from({ length: 3 }, () => emailPerson(ownAddress(), stranger(origin))),
  )
  if (!writer) throw new Error('Three people are needed')
  await useUp('newChats', writer.id, 1)
  const outcomes = []
  for (const recipient of [...others, ...others, ...others]) {
    if (outcomes.length === 4) await confirm(writer)
    const message = { ...outgoing('direct:normal', 'Hi'), recipient_id: recipient.id }
    outcomes.push(
      await writer.call('tolvane:directchat_send_message_v1', message).then(
        () => 'sent',
        ({ message }) => message,
      ),
    )
  }
  expect(outcomes).toEqual(['sent', CONFIRM_FIRST, 'sent', CONFIRM_FIRST, 'sent', 'sent'])
})

test('only so many people of one network may write to one person in a day who have confirmed nothing', async () => {
  const seller = await emailPerson(ownAddress(), stranger(origin))
  const [home, elsewhere] = ['192.0.2.90', '198.51.100.90']
  const listing = await listingOn(backend, seller)
  await useUp('visitorsOfPerson', `${seller.id} ${home}`, 1)
  const outcomes = []
  for (const [network, isKnown] of [[home], [home], [elsewhere], [home, true]] as const) {
    const buyer = await anonymousPerson(origin, network)
    if (isKnown) await confirm(buyer)
    outcomes.push(
      await writingAbout(listing, buyer.id)(buyer, 'Hi').then(
        () => 'sent',
        ({ message }) => message,
      ),
    )
  }
  expect(outcomes).toEqual(['sent', ALLOWANCES.visitorsOfPerson.refusal, 'sent', 'sent'])
})

test('it takes a phone number to buy at once, and that a few times a day only, whatever its account', async () => {
  const [seller, buyer, next] = [
    await emailPerson(ownAddress(), stranger(origin)),
    await emailPerson(ownAddress(), stranger(origin)),
    await emailPerson(ownAddress(), stranger(origin)),
  ]
  const buy = async (by: Person) =>
    by.call('tolvane:buyerQuickBuy_v2', {
      product_id: await sell(seller),
      deal_system_message_id: randomUUID(),
    })
  const setNumber = ({ id }: Person, username: string) =>
    backend.services.transaction(({ records }) =>
      records.update({ recordType: 'priv_user', _id: id }, { username }),
    )
  await confirm(buyer)
  await expect(buy(buyer)).rejects.toThrow('phone number')
  const number = ownNumber()
  await useUp('quickBuysOfNumber', number, 1)
  for (const person of [buyer, next]) await confirm(person, 'mobile_verified')
  await setNumber(buyer, number)
  await buy(buyer)
  await setNumber(buyer, '')
  await setNumber(next, number)
  await expect(buy(next)).rejects.toThrow(ALLOWANCES.quickBuysOfNumber.refusal)
})

test('a refused request to cancel holds for a day, and a seller marks a sale to one buyer only so often', async () => {
  const [seller, buyer] = [
    await emailPerson(ownAddress(), stranger(origin)),
    await emailPerson(ownAddress(), stranger(origin)),
  ]
  await confirm(buyer)
  const deal = await new TestDeal(await listingOn(backend, seller), seller, buyer).reach('open')
  const chat = `${deal.topicId}`
  await useUp('salesMarked', chat, 2)
  for (let time = 0; time < 2; time++) {
    await deal.bySeller('sellerQuickBuy_v2')
    await deal.relist()
  }
  for (const step of ['sellerQuickBuy_v2', 'sellerOfferAndBuyerAccept_v2'] as const)
    await expect(deal.bySeller(step, { price: 5 })).rejects.toThrow(ALLOWANCES.salesMarked.refusal)

  await useUp('endingsToAddress', buyer.email.toLowerCase(), 1)
  for (let time = 0; time < 2; time++) {
    await deal.reach('agreed')
    await deal.relist()
  }
  await backend.services.backgroundDone()
  const mails = webhook.delivered.filter(({ text }) => text.includes(`topic/${chat}`))
  expect(mails.flatMap(({ subject }) => (subject?.includes('cancelled') ? [subject] : []))).toEqual([
    'Your deal for £50 in cash has been cancelled',
    'Your deal for £50 in cash has been cancelled',
    'Your deal for £30 in cash has been cancelled',
  ])
})

test('whoever takes payments has confirmed an address at which they can be told about the money', async () => {
  const seller = await emailPerson(ownAddress(), stranger(origin))
  const link = () => seller.call('tolvane:paypal_connect').catch(({ message }) => message)
  offerPayPal()
  expect(await link()).toContain('confirm your e-mail address')
  await confirm(seller)
  await seller.call('tolvane:update_user', { email: ownAddress() })
  expect(await link()).not.toContain('confirm')
  await backend.services.database.query(
    sql`update former_address set created_at = now() - interval '31 days' where person_id = ${seller.id}`,
  )
  expect(await link()).toContain('confirm your e-mail address')
})

test('an offer that claims to be old is a new chat all the same', async () => {
  offerPayPal()
  const [seller, visitor] = [await emailPerson(ownAddress(), stranger(origin)), await anonymousPerson(origin)]
  const product_id = await sell(seller)
  const offer = () =>
    visitor.call('tolvane:buyer_propose_paypal_offer', {
      product_id,
      counter_value: 5,
      transaction_method: 'shipping',
      offer_system_message_id: randomUUID(),
      benefits_message_typeless_id: randomUUID(),
      message_created_at: '2020-01-01T00:00:00.000Z',
      benefits_created_at: '2020-01-01T00:00:00.000Z',
    })
  await useUp('newChats', visitor.id, 0)
  await expect(offer()).rejects.toThrow(CONFIRM_FIRST)
  await useUp('newChats', visitor.id, 1)
  await offer()
})

test('what a visitor writes to support, reports and answers has a daily allowance', async () => {
  const visitor = await anonymousPerson(origin)
  const message = () => ({ ...outgoing('direct:normal', 'Hi'), recipient_id: SUPPORT_ID })
  const ways = [
    () => visitor.call('tolvane:directchat_send_message_to_support_v1', { content: 'Hello?' }),
    () => visitor.call('tolvane:directchat_send_message_v1', message()),
    () => visitor.save(makeRecord('nps_survey', randomUUID(), { rating: 9 })),
  ]
  await useUp('wordsToSupport', visitor.id, ways.length)
  for (const write of ways) await write()
  for (const write of ways) await expect(write()).rejects.toThrow(CONFIRM_FIRST)
})

test('what feeds and alerts read of visitors has a daily allowance', async () => {
  const [visitor, seller] = await Promise.all([
    anonymousPerson(origin),
    emailPerson(ownAddress(), stranger(origin)),
  ])
  const things = [await sell(seller), await sell(seller)]
  const like = (index: number) => visitor.call('tolvane:likeProduct', things[index] ?? '')
  const search = (search_keyword: string) => saveAlert(visitor, { lat: 51.5, lng: 0 }, { search_keyword })
  for (const name of ['likes', 'searchAlerts'] as const) await useUp(name, visitor.id, 1)
  await Promise.all([like(0), search('bike')])
  await Promise.all([like(0), search('bike')])
  await expect(like(1)).rejects.toThrow(CONFIRM_FIRST)
  await expect(search('sofa')).rejects.toThrow(CONFIRM_FIRST)
})

test('long texts have a daily allowance, and short ones and reading go on', async () => {
  const visitor = await anonymousPerson(origin)
  const write = (length: number) =>
    visitor.call('tolvane:directchat_send_message_to_support_v1', { content: 'a'.repeat(length) })
  await useUp('texts', visitor.id, 6000)
  await write(5000)
  await expect(write(5000)).rejects.toThrow(CONFIRM_FIRST)
  await write(100)
  // Calls that anybody may make, such as a login, do not count as texts.
  await visitor.post('crash', { message: 'a'.repeat(5000) })
  const seen = Array.from({ length: 40 }, () => randomUUID())
  await visitor.call('tolvane:queryProductsNearby', {
    geo_location: { lat: 51.5, lng: 0 },
    section: 1,
    limit: 1,
    productlist_view_product_ids: seen,
  })
})

test('who has confirmed nothing may found only a few groups that everybody sees', async () => {
  const founder = await emailPerson(ownAddress(), stranger(origin))
  await useUp('publicGroups', founder.id, 1)
  const draft = { draft_id: randomUUID(), is_public: true }
  for (const _ of ['first try', 'repeat']) await foundedGroup([founder], draft)
  await expect(foundedGroup([founder], { is_public: true })).rejects.toThrow(CONFIRM_FIRST)
  await foundedGroup([founder], { is_public: false })
})

test('large and swollen bodies are refused', async () => {
  const person = await anonymousPerson(origin)
  const swollen = `[${'{},'.repeat(300_000)}{}]`
  await expect(stranger(origin).post('fn', swollen)).rejects.toMatchObject(refusal('AccessTokenNotAccepted'))
  await expect(person.post('fn', swollen)).rejects.toThrow('too many values')
  await expect(person.post('asset', 'a&'.repeat(500_000))).rejects.toThrow('must be a form')
  const fields = new FormData()
  for (let n = 0; n < 1000; n++) fields.append('name', 'a')
  await expect(person.post('asset', fields)).rejects.toThrow('too large')
})

test('reports are short, and have a daily allowance', async () => {
  const person = await anonymousPerson(origin)
  await expect(person.post('crash', { message: 'a'.repeat(20_000) })).rejects.toThrow('too large')
  await person.post('track', { name: 'opened' })
  await useUp('reports', 'of all', 0)
  await expect(stranger(origin).post('track', { name: 'opened' })).rejects.toThrow('many reports')
})

test('uploads have a daily allowance, of which only what arrives is spent', async () => {
  const person = await anonymousPerson(origin)
  await useUp('uploads', person.id, MAX_ASSET_BYTES)
  const announced = request(`${origin}/api/asset`, {
    method: 'POST',
    headers: {
      Authorization: `Bearer ${person.token}`,
      'Content-Type': 'multipart/form-data; boundary=x',
      'Content-Length': MAX_ASSET_BYTES,
    },
  }).on('error', () => {})
  announced.write('--x\r\n')
  const { visitor } = ALLOWANCES.uploads
  await expect
    .poll(() =>
      backend.services.database.query(sql`select used from allowance where key = ${`uploads ${person.id}`}`),
    )
    .toEqual([{ used: visitor }])
  announced.destroy()
  const file = Buffer.alloc(MAX_ASSET_BYTES * 0.6)
  await expect.poll(() => person.upload(file).catch(String)).toContain('only JPEG')
  await expect(person.upload(file)).rejects.toThrow(CONFIRM_FIRST)
})

test('popular is what people with a telephone search for and have on sale', async () => {
  const people = await Promise.all(
    Array.from({ length: 3 }, () => emailPerson(ownAddress(), stranger(origin))),
  )
  const geo_location = { lat: -35, lng: -40 }
  const searchAll = async (keyword: string, description = '') => {
    for (const person of people) await sell(person, description ? { description } : { name: keyword })
    for (const person of people)
      await person.call('tolvane:searchProducts', {
        geo_location,
        limit: 1,
        keywords: [keyword],
        category_ids: [],
        optional_category_ids: [],
        excluded_product_ids: [],
        start_price: null,
        end_price: null,
      })
  }
  await searchAll('lantern')
  for (const person of people) await confirm(person, 'mobile_verified')
  await searchAll('smith steals', 'Smith steals')
  await searchAll('oil lamp')
  const top = async () =>
    (await stranger(origin).call('tolvane:esGetTrendingSearchesPaginated', geo_location, 2, 0)).ok.map(
      Object.values,
    )
  await expect.poll(top).toEqual([
    ['oil lamp', 3],
    ['bike', 3],
  ])
})

test('a network that has used up what it may ask of paid services gets the answers of this server', async () => {
  const { settings } = backend.services
  settings.geocoderUrl = `${origin}/none`
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => {
    settings.geocoderUrl = undefined
    logged.mockRestore()
  })
  await useUp('paidPlacesOfNetwork', '192.0.2.80', 1)
  const look = async (path: string) => {
    const headers = { 'X-Forwarded-For': '192.0.2.80' }
    return (await (await fetch(`${origin}/api/geo/${path}`, { headers })).json()).result.name
  }
  const address = 'address?lat=51.52&lng=-0.03'
  const chosen = `place/${Buffer.from('51.52,-0.03;Mile End').toString('base64url')}`
  expect([await look(chosen), await look(address), await look(address)]).toEqual(Array(3).fill('Mile End'))
  expect(logged).toHaveBeenCalledTimes(1)

  // A listing costs a look-up too, even one that is then refused.
  const { login } = await emailPerson(ownAddress(), stranger(origin))
  const seller = new Person(login, origin, '192.0.2.81')
  const listing = {
    version: '2',
    item_name: 'Bike',
    item_description: '',
    item_currency_code: 'GBP',
    item_price: 45,
    item_category_id: categoryId('bicycles'),
    inventory_state: 'disabled',
    item_assets: [{ image_width: 8, image_height: 6, image_asset_name: 'none.jpg', video_asset_name: null }],
    item_geo_lat: 51.52,
    item_geo_lng: -0.03,
    item_address: null,
  } as const
  await expect(seller.call('tolvane:sellitem_post_item', listing)).rejects.toThrow('no uploaded image')
  const paid = sql`select used from allowance where key = 'paidPlacesOfNetwork 192.0.2.81'`
  expect(await backend.services.database.query(paid)).toEqual([{ used: 1 }])
})
