import { expect, test } from 'vitest'
import { ErrorCode } from '../../contract/wire/errors'
import { records, runSql } from '../../testing/backstage'
import { minutesAgo, openMarket } from '../../testing/market'
import { anonymousPerson, outboxOf, registeredPerson } from '../../testing/people'

test('a like counts once, tells the owner once and can be taken back', async () => {
  const { post, seller, reader } = await openMarket()
  const [lamp, desk, visitor] = [await post('lamp'), await post('desk'), await anonymousPerson()]
  const state = async () => ({
    likes: (await records.require('product', lamp._id)).likeCount,
    given: (await records.require('tolvane_user', reader.id)).product_like_count,
    ...(await reader.call('tolvane:areProductsLikedByMe', [lamp._id, desk._id], visitor.id)).ok,
  })

  await Promise.all([reader, reader, visitor].map((person) => person.call('tolvane:likeProduct', lamp._id)))
  expect(await state()).toEqual({ likes: 2, given: 1, [lamp._id]: true, [desk._id]: false })
  expect((await outboxOf(seller.id)).map(({ subject, text }) => `${subject}: ${text}`).sort()).toEqual([
    'liked_item: Anonymous User liked your lamp',
    'liked_item: Robin T. liked your lamp',
  ])

  await Promise.all([lamp.id, lamp._id].map((id) => reader.call('tolvane:unlikeProduct', id)))
  expect(await state()).toEqual({ likes: 1, given: 0, [lamp._id]: false, [desk._id]: false })
  await reader.call('tolvane:likeProduct', lamp._id)
  expect(await outboxOf(seller.id)).toHaveLength(2)
})

test('an owner who switched it off is not told', async () => {
  const { post, reader } = await openMarket()
  const by = await registeredPerson({ account: { remind_push_make_offer: false } })
  await reader.call('tolvane:likeProduct', (await post('lamp', { by })).id)
  expect(await outboxOf(by.id)).toEqual([])
})

test('nobody likes their own listing, one across a block, or none', async () => {
  const { post, seller, reader } = await openMarket()
  const { id } = await post('lamp')
  await records.insert('blocked_user', { block_by: seller.id, block_user: reader.id })
  for (const [person, productId, code] of [
    [seller, id, ErrorCode.NotAllowed],
    [reader, id, ErrorCode.NotAllowed],
    [reader, 'unknown', ErrorCode.NotFound],
  ] as const) {
    await expect(person.call('tolvane:likeProduct', productId)).rejects.toMatchObject({ code })
  }
})

const daysOf = (productId: string) =>
  runSql`select glance_count, detail_count from product_view_day where product_id = ${productId} order by day`

test('a view counts once on its day, and never that of the owner, whatever the app claims', async () => {
  const { post, seller, reader } = await openMarket()
  const lamp = await post('lamp')
  const view = (at: Date, product_typed_id = lamp.id) => ({
    product_typed_id,
    viewed_at: at.getTime(),
    is_my_product: false,
  })
  const [earlier, later] = [view(minutesAgo(3000)), view(minutesAgo(1))]
  await reader.call('tolvane:saveProductViewHistory_v2', { product_view_histories: [earlier, earlier] })
  await reader.call('tolvane:saveProductViewHistory_v2', {
    product_view_histories: [earlier, later, view(minutesAgo(1), 'product/gone')],
  })
  await seller.call('tolvane:saveProductViewHistory_v2', { product_view_histories: [later] })

  const counted = await records.require('product', lamp._id)
  expect(counted.detail_view).toBe(2)
  expect(+counted.updatedAt).toBeGreaterThan(+lamp.updatedAt)
  expect(await daysOf(lamp._id)).toEqual([1, 1].map((detail_count) => ({ glance_count: 0, detail_count })))
})

test('a view counts on the day that the owner has', async () => {
  const { post, seller, reader } = await openMarket()
  const { id, _id } = await post('lamp')
  await runSql`update person set timezone_offset = -60 where id = ${seller.id}`
  const midnight = new Date().setUTCHours(0, 0, 0, 0)
  const view = { product_typed_id: id, viewed_at: midnight - 1_800_000, is_my_product: false }
  await reader.call('tolvane:saveProductViewHistory_v2', { product_view_histories: [view] })
  expect(await runSql`select day::text from product_view_day where product_id = ${_id}`).toEqual([
    { day: new Date(midnight).toISOString().slice(0, 10) },
  ])
})

test('nobody raises a count by looking again and again, or by claiming other days', async () => {
  const { post, reader } = await openMarket()
  const lamp = await post('lamp')
  for (const shift of [0, 1]) {
    const product_view_histories = Array.from({ length: 1000 }, (_, hours) => ({
      product_typed_id: lamp.id,
      viewed_at: minutesAgo(hours * 60 + shift).getTime(),
      is_my_product: false,
    }))
    await reader.call('tolvane:saveProductViewHistory_v2', { product_view_histories })
  }
  expect((await records.require('product', lamp._id)).detail_view).toBeLessThanOrEqual(8)
})

test('glances count whether they are reported alone or with a page', async () => {
  const { post, page, seller, reader } = await openMarket()
  const { _id } = await post('lamp')
  const seen = { productlist_view_product_ids: [_id, _id, 'gone'] }
  await seller.call('tolvane:storeProductListView', seen)
  await reader.call('tolvane:storeProductListView', seen)
  await page('tolvane:queryProductsNearby', seen, await anonymousPerson())

  await expect.poll(() => daysOf(_id)).toEqual([{ glance_count: 2, detail_count: 0 }])
  expect((await records.require('product', _id)).glance_view).toBe(2)
})
