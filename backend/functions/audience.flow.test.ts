import { expect, test } from 'vitest'
import type { TypedId } from '../../contract/values'
import { ErrorCode } from '../../contract/wire/errors'
import { records, runSql } from '../../testing/backstage'
import { chatAbout, minutesAgo, openMarket } from '../../testing/market'
import { anonymousPerson, type Person, registeredPerson } from '../../testing/people'

const open = (person: Person, product_typed_id: TypedId<'product'>, at = minutesAgo(1)) =>
  person.call('tolvane:saveProductViewHistory_v2', {
    product_view_histories: [{ product_typed_id, viewed_at: at.getTime(), is_my_product: false }],
  })

const days = (product_id: string, start_date_str = '2024-02-28', end_date_str = '2024-03-01') =>
  ({ product_id, view_type: 'glance', start_date_str, end_date_str }) as const

test('the owner gets every day of the span, with glances and opened pages added', async () => {
  const { post, seller } = await openMarket()
  const { _id } = await post('lamp')
  await runSql`insert into product_view_day values (${_id}, '2024-02-29', 5, 2), (${_id}, '2024-03-02', 9, 9)`

  expect((await seller.call('tolvane:fetchProductViewData', days(_id))).product_view_data).toEqual([
    { date: '2024-02-28', count: 0 },
    { date: '2024-02-29', count: 7 },
    { date: '2024-03-01', count: 0 },
  ])
  await expect(seller.call('tolvane:fetchProductViewData', days(_id, '2000-01-01'))).rejects.toMatchObject({
    code: ErrorCode.Malformed,
  })
})

test('views and interested people are for the owner alone', async () => {
  const { post, reader } = await openMarket()
  const { id } = await post('lamp')
  const page = { product_typed_id: id, limit: 20, offset: 0 }
  const refused = { code: ErrorCode.NotAllowed }
  await expect(reader.call('tolvane:fetchProductViewData', days(id))).rejects.toMatchObject(refused)
  await expect(reader.call('tolvane:fetch_product_interest_tolvane_users', page)).rejects.toMatchObject(
    refused,
  )
})

test('who opened a listing and accepts messages is interested, in the order of arrival', async () => {
  const { post, seller, reader } = await openMarket()
  const lamp = await post('lamp')
  const [late, blocker, shy, visitor] = await Promise.all([
    registeredPerson(),
    registeredPerson(),
    registeredPerson({ account: { receive_messages_and_offer_from_seller: false } }),
    anonymousPerson(),
  ])
  await records.insert('blocked_user', { block_by: blocker.id, block_user: seller.id })
  for (const person of [seller, reader, blocker, shy, visitor]) await open(person, lamp.id)
  await open(late, lamp.id, minutesAgo(500))
  await open(reader, lamp.id, minutesAgo(0))

  const from = (offset: number) =>
    seller.call('tolvane:fetch_product_interest_tolvane_users', {
      product_typed_id: lamp.id,
      limit: 20,
      offset,
    })
  const unchatted = async () => (await seller.query('product', { _id: lamp.id }))[0]?.interest_unchat_count
  expect((await from(0)).tolvane_users.map(({ _id }) => _id)).toEqual([reader.id, late.id])
  expect(await unchatted()).toBe(2)

  await chatAbout(lamp, late.id)
  await runSql`update topic set fields = fields || '{"last_message_id": "hello"}' where product = ${lamp._id}`
  expect(await from(1)).toMatchObject({
    tolvane_users: [{ _id: late.id }],
    topics: [{ product_buyer: { id: late.reference.id } }],
  })
  expect(await unchatted()).toBe(1)
})

test('people within five kilometres of a listing are counted, but not its owner', async () => {
  const { post, seller, reader, centre } = await openMarket()
  await runSql`update person set lat = ${centre.lat}, lng = ${centre.lng} where id in (${seller.id}, ${reader.id})`
  const around = async (metres: number) =>
    seller.call('tolvane:queryNumberOfPeopleNearbyProduct', {
      product_typed_id: (await post('lamp', { metres })).id,
    })
  expect([await around(3400), await around(6600)]).toEqual([1, 0])
})
