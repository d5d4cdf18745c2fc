import { randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import type { SearchAlertInput } from '../../contract/listings/searchAlerts'
import { toLatLng } from '../../contract/values'
import { chatFeedChannel } from '../../contract/wire/channels'
import { emailPerson, logInByEmail, PASSWORD } from '../../testing/accounts'
import { alertInput, saveAlert } from '../../testing/alerts'
import { records, runSql } from '../../testing/backstage'
import { inboxOf, writingAbout } from '../../testing/chats'
import {
  anonymousPerson,
  outboxOf,
  ownPlace,
  type Person,
  refusal,
  registeredPerson,
} from '../../testing/people'
import { sellerWithForm } from '../../testing/selling'
import { pointFrom } from '../places/geometry'
import { categoryId } from '../seed/basics'

const BIKE = { search_keyword: 'bicycle' }

const findsOf = async (person: Person) => (await inboxOf(person)).filter((row) => row.search_alert)

const pushesOf = async (person: Person) =>
  (await outboxOf(person.id)).filter(({ subject }) => subject === 'search_alert')

/** Everybody is told of a listing in one commit: once one person has been told, nobody else will be. */
const untilTold = (person: Person, times = 1) => expect.poll(() => pushesOf(person)).toHaveLength(times)

test('an alert is kept once, however often and at once it is registered, and only its holder changes it', async () => {
  const [me, other, place] = [await registeredPerson(), await anonymousPerson(), await ownPlace()]
  const [id = '', ...repeats] = await Promise.all([
    saveAlert(me, place, BIKE),
    saveAlert(me, pointFrom(place, 30, 0), { search_keyword: 'Bicycle ' }),
    saveAlert(me, place, { ...BIKE, custom_radius: 100_000 }),
  ])
  expect(repeats).toEqual([id, id])
  await saveAlert(me, place, { ...BIKE, max_price: 50 })
  const elsewhere = alertInput(pointFrom(place, 1000, 0), BIKE)
  expect((await me.call('tolvane:registerSearchAlert', elsewhere, {})).search_alert_count).toBe(3)

  const move = { search_alert_id: id, lat: -40, lng: 10, geo_text: 'Far out', radius_in_meter: 8046.72 }
  await expect(other.call('tolvane:unregisterSearchAlert', id)).rejects.toMatchObject(refusal('NotFound'))
  await expect(other.call('tolvane:updateSearchAlertGeoAndRadius', move)).rejects.toMatchObject(
    refusal('NotFound'),
  )
  expect(await other.query('search_alert', { owner: me.reference })).toEqual([])

  const { search_alert: moved } = await me.call('tolvane:updateSearchAlertGeoAndRadius', move)
  expect([toLatLng(moved.geo_location), moved.geo_distance]).toEqual([{ lat: -40, lng: 10 }, 8046.72])
  const widened = await me.call('tolvane:updateSearchAlertGeoAndRadius', { ...move, radius_in_meter: 0 })
  expect(widened.search_alert.geo_distance).toBe(100_000)

  await me.call('tolvane:unregisterSearchAlert', id)
  await me.call('tolvane:unregisterSearchAlert', id)
  expect((await records.require('tolvane_user', me.id)).search_alert_count).toBe(2)
})

test('an alert goes along with its search, and never takes another one with it', async () => {
  const [me, other, place] = [await registeredPerson(), await anonymousPerson(), await ownPlace()]
  const kept = await saveAlert(me, place, { ...BIKE, max_price: 100 })
  const strangers = await saveAlert(other, place, BIKE)
  const refine = async (max_price: number | null, moves?: string) => {
    const { ok, search_alert_count } = await me.call(
      'tolvane:registerSearchAlert',
      alertInput(place, { ...BIKE, max_price }),
      { moves },
    )
    return [ok?.search_alert_id, ok?.is_new, search_alert_count]
  }
  const [own, ...first] = await refine(null)
  expect(first).toEqual([true, 2])
  const moves = String(own)
  expect(await refine(50, moves)).toEqual([own, false, 2])
  expect(await refine(50, moves)).toEqual([own, false, 2])
  expect(await refine(100, moves)).toEqual([kept, false, 1])
  expect(await refine(70, strangers)).toEqual([expect.any(String), true, 2])
  expect(await records.get('search_alert', strangers)).toMatchObject({ enabled: true, max_price: null })
})

test('a listing reaches the alerts whose search would find it', async () => {
  const { sell, centre } = await sellerWithForm()
  // Both places are blurred, which shifts them by up to 1.5 km against each other.
  const away = { geo_location: pointFrom(centre, 8000, 90) }
  // biome-ignore format: one case a line
  const cases: [terms: Partial<SearchAlertInput>, isTold: boolean][] = [
    [BIKE, true],
    [{ search_keyword: 'ROLLS, old bic' }, true],
    [{ search_keyword: 'bicycles' }, true],
    [{ search_keyword: 'old lamp' }, false],
    [{ search_keyword: 'cycle' }, false],
    [{ search_keyword: '&!' }, false],
    [{ categories: [categoryId('toys'), categoryId('bicycles')] }, true],
    [{ ...BIKE, categories: [categoryId('toys')] }, false],
    [{ min_price: 45, max_price: 45 }, true],
    [{ min_price: 45.01 }, false],
    [{ max_price: 0 }, false],
    [{ max_price: 0, price_enabled: false }, true],
    [{ ...away, custom_radius: 10_000 }, true],
    [{ ...away, custom_radius: 6000 }, false],
    [{ geo_location: pointFrom(centre, 102_000, 0) }, false],
  ]
  const holders = await Promise.all(
    cases.map(async ([terms]) => {
      const holder = await anonymousPerson()
      await saveAlert(holder, centre, terms)
      return holder
    }),
  )
  await sell()
  await untilTold(holders[0] as Person)
  const told = await Promise.all(holders.map(async (holder) => (await findsOf(holder)).length === 1))
  expect(cases.map(([terms], index) => [terms, told[index]])).toEqual(cases)
})

test('nobody hears twice, of their own listing, across a block or by a removed alert', async () => {
  const { sell, centre, seller, reader } = await sellerWithForm()
  const [blocked, leaver] = await Promise.all([registeredPerson(), registeredPerson()])
  for (const person of [seller, reader, blocked]) await saveAlert(person, centre, BIKE)
  await saveAlert(reader, centre, { search_keyword: 'old' })
  await leaver.call('tolvane:unregisterSearchAlert', await saveAlert(leaver, centre, BIKE))
  await seller.call('tolvane:block_user', { tolvane_user_typed_id: blocked.reference.id })
  await sell()
  await untilTold(reader)
  const rows = await Promise.all([reader, seller, blocked, leaver].map(findsOf))
  expect(rows.map(({ length }) => length)).toEqual([1, 0, 0, 0])
})

test("a match arrives live, counts as interest, and its row becomes the chat's", async () => {
  const { sell, centre, seller, reader } = await sellerWithForm()
  const alertId = await saveAlert(reader, centre, BIKE)
  const inbox = await reader.subscribe(chatFeedChannel(reader.id))
  const { product } = await sell()
  await untilTold(reader)
  const [row] = await findsOf(reader)
  expect(row).toMatchObject({
    feed_type: 'search_alert',
    $transient: { product: { id: product.id }, search_alert: { _id: alertId } },
  })
  await expect.poll(() => inbox.payloads).toMatchObject([{ chat_feed_id: row?._id }])
  await inbox.close()
  expect(await runSql`select person_id from product_interest where product_id = ${product._id}`).toEqual([
    { person_id: reader.id },
  ])
  expect(await findsOf(seller)).toEqual([])

  const { message_record } = await writingAbout(product, reader.id)(reader, 'Still there?')
  expect((await inboxOf(reader)).filter((other) => other.product)).toMatchObject([
    { _id: row?._id, feed_type: 'normal', topic: message_record.topic, search_alert: row?.search_alert },
  ])
})

test('a relisted listing reaches new alerts, and those told before after a day', async () => {
  const { sell, centre, seller, reader } = await sellerWithForm()
  const alertId = await saveAlert(reader, centre, BIKE)
  const { product } = await sell()
  await untilTold(reader)
  async function relist() {
    await seller.call('tolvane:removeListedProduct_v2', {
      product_typeless_id: product._id,
      reason: 'keep',
      remark: {},
    })
    await seller.call('tolvane:relistProduct_v2', {
      product_id: product._id,
      ctx_topic_id: null,
      ctx_relist_system_message_id: randomUUID(),
    })
  }

  const latecomer = await registeredPerson()
  await saveAlert(latecomer, centre, BIKE)
  await relist()
  await untilTold(latecomer)
  expect(await pushesOf(reader)).toHaveLength(1)

  await runSql`update chat_feed set _updated_at = now() - interval '25 hours' where tolvane_user = ${reader.id}`
  await runSql`update allowance set ends_at = now() - interval '1 second' where key like ${`finds of ${alertId}%`}`
  await relist()
  await untilTold(reader, 2)
  expect(await findsOf(reader)).toHaveLength(1)
})

test.each([
  ['Bicycle at evil.example', true, 'something'],
  ['PayPal: £180 for your bicycle', true, 'something'],
  ['Ann steals my bicycle', false, 'something'],
  ['Blue bicycle', true, 'Blue bicycle'],
])(
  'many finds of one alert ring once, and "%s" of a confirmed seller (%s) is called %s',
  async (item_name, email_verified, called) => {
    const { sell, seller, centre, reader } = await sellerWithForm()
    await records.update({ recordType: 'tolvane_user', _id: seller.id }, { email_verified })
    await saveAlert(reader, centre, BIKE)
    for (const name of [item_name, 'Bicycle', 'Bicycle']) await sell({ item_name: name })
    await expect.poll(() => findsOf(reader)).toHaveLength(3)
    expect(await pushesOf(reader)).toMatchObject([{ text: `Your alert just found "${called}"` }])
  },
)

test('what an alert found for a visitor is in the inbox of their account, once', async () => {
  const { sell, centre } = await sellerWithForm()
  const [visitor, account] = await Promise.all([anonymousPerson(), emailPerson()])
  await saveAlert(visitor, centre, BIKE)
  await sell()
  await untilTold(visitor)
  const held = await saveAlert(account, centre, BIKE)
  await sell()
  await expect.poll(() => findsOf(visitor)).toHaveLength(2)

  await logInByEmail(account.email, PASSWORD, visitor)
  expect((await findsOf(account)).map((row) => row.$transient?.search_alert?._id)).toEqual([held, held])
})
