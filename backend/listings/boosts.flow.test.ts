import { randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import { BOOST_FAR_AWAY, BOOST_NEARBY, STATUS_SOLD } from '../../contract/listings/listingRecords'
import type { RecordOf } from '../../contract/records'
import { typed } from '../../contract/values'
import { backstage, records } from '../../testing/backstage'
import { minutesAgo, openMarket, referenceTo } from '../../testing/market'
import { type Person, refusal, registeredPerson } from '../../testing/people'
import { pointFrom } from '../places/geometry'
import { boostPlanId } from '../seed/basics'

const DAY_MINUTES = 24 * 60
const SECOND_BOOST_AREA = { lat: 22.340261, lng: 114.1402934 }

const booster = () => registeredPerson({ account: { allow_boost_anywhere: true } })

const buy = (
  by: Person,
  { id }: RecordOf<'product'>,
  { type = BOOST_NEARBY, purchase_id = String(randomUUID()) } = {},
) =>
  by.call('tolvane:boostProduct', {
    product_typed_id: id,
    plan_typed_id: typed('product_promotion_plan', boostPlanId(type, 3)),
    purchase_id,
  })

test('a purchase counts once however often it arrives, and another prolongs the boost', async () => {
  const [{ post }, by] = await Promise.all([openMarket(), booster()])
  const lamp = await post('lamp', { by })
  const daysLeft = async () =>
    (await records.find('product_promotion', { product: referenceTo(lamp) })).map(({ expiry_date }) =>
      Math.round((expiry_date.getTime() - Date.now()) / 86_400_000),
    )

  await Promise.all([1, 2, 3].map(() => buy(by, lamp, { purchase_id: lamp._id })))
  expect(await daysLeft()).toEqual([3])
  // As if the answer to the purchase had been lost, and the person had then chosen another plan.
  for (const type of [BOOST_FAR_AWAY, BOOST_NEARBY]) {
    expect((await buy(by, lamp, { purchase_id: lamp._id, type })).product_promotion.type).toBe(type)
    expect(await daysLeft()).toEqual([3])
  }
  await buy(by, lamp)
  await expect(buy(by, lamp, { type: BOOST_FAR_AWAY })).rejects.toMatchObject(refusal('TellThePerson'))
  expect(await daysLeft()).toEqual([6])
  for (let days = 9; days <= 30; days += 3) await buy(by, lamp)
  await expect(buy(by, lamp)).rejects.toMatchObject(refusal('TellThePerson'))
  expect(await daysLeft()).toEqual([30])
})

test('only the owner boosts, inside an area, what is on sale', async () => {
  const { post, seller, reader } = await openMarket(pointFrom(SECOND_BOOST_AREA, 9800, 0))
  const [inside, outside] = [await post('inside', { metres: 190 }), await post('outside', { metres: 210 })]
  const tiersOf = ({ id }: RecordOf<'product'>, as = seller) =>
    as.call('tolvane:lookUpProductBoostTiers', { product_typed_id: id })

  const { tiers, eligible } = await tiersOf(inside)
  expect(tiers.map(({ type, plans }) => `${type} ${plans.map(({ days }) => days)}`)).toEqual([
    'near 1,3,7',
    'far 1,3,7',
  ])
  expect([eligible, (await tiersOf(outside)).eligible]).toEqual([true, false])
  await expect(tiersOf(inside, reader)).rejects.toMatchObject(refusal('NotAllowed'))
  await expect(buy(reader, inside)).rejects.toMatchObject(refusal('NotAllowed'))
  for (const listing of [
    outside,
    await post('sold', { product_status: STATUS_SOLD }),
    await post('removed', { disabled: true }),
  ]) {
    await expect(buy(seller, listing)).rejects.toMatchObject(refusal('TellThePerson'))
  }
  expect((await buy(seller, inside)).product_promotion.$transient?.plan?.days).toBe(3)
})

test('an ended boost and a fortnight without a sale each leave one prompt, which is read once', async () => {
  const [{ post }, by] = await Promise.all([openMarket(), booster()])
  const old = { by, createdAt: minutesAgo(15 * DAY_MINUTES) }
  await Promise.all([
    post('unsold', old),
    post('sold', { ...old, product_status: STATUS_SOLD }),
    post('new', { by }),
  ])
  await buy(by, await post('running', old))
  const { product_promotion } = await buy(by, await post('ended', { by }))
  await records.update(product_promotion, { expiry_date: minutesAgo(1) })

  const prompts = async () => {
    await backstage.runChore('boostPrompts')
    const { relist_prompts } = await by.call('tolvane:fetch_and_delete_boost_share')
    return relist_prompts.map(({ $transient, reason }) => `${$transient?.product?.name}: ${reason}`).sort()
  }
  expect(await prompts()).toEqual(['ended: boost_ended', 'unsold: no_sale'])
  expect(await prompts()).toEqual([])
})
