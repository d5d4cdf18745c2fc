import { expect, test } from 'vitest'
import { STATUS_SOLD } from '../../contract/listings/listingRecords'
import { NO_ID, type TypedId } from '../../contract/values'
import { records } from '../../testing/backstage'
import { sellerWithRatings } from '../../testing/deals'
import { openMarket } from '../../testing/market'
import { anonymousPerson, type Person, refusal } from '../../testing/people'

const idsOf = <Id extends string>(list: { id: Id }[]) => list.map(({ id }) => id)

const ratingsOf = async (person: Person, { offset = 0, limit = 50 } = {}) =>
  (await anonymousPerson()).call('tolvane:fetchRatings', {
    tolvane_user_typed_id: person.reference.id,
    offset,
    limit,
  })

const pin = (person: Person, rating_typed_ids: TypedId<'rating'>[]) =>
  person.call('tolvane:pinRatings', { rating_typed_ids })

test('a featured listing is one of my own, and shows for as long as my shop would show it', async () => {
  const { seller, reader, post } = await openMarket()
  const [lamp, vase] = [await post('Lamp'), await post('Vase')]
  const feature = (productTypedId: TypedId<'product'> | null, as = seller) =>
    as.call('tolvane:markFeaturedProduct', { productTypedId })
  const shown = async (to = reader) =>
    (
      await to.call('tolvane:fetch_tolvane_user_featured_products', {
        tolvaneUserTypedId: seller.reference.id,
      })
    ).featured_product?.name

  await expect(feature(lamp.id, reader)).rejects.toMatchObject(refusal('NotAllowed'))
  await feature(lamp.id)
  await feature(vase.id)
  expect(await shown()).toBe('Vase')
  await records.update(vase, { product_status: STATUS_SOLD })
  expect(await shown()).toBe('Vase')
  await records.update(vase, { product_status: 0 })
  expect(await shown()).toBeUndefined()

  await feature(lamp.id)
  await feature(null)
  expect(await shown()).toBeUndefined()

  await feature(lamp.id)
  await records.insert('blocked_user', { block_by: seller.id, block_user: reader.id })
  expect([await shown(), await shown(seller)]).toEqual([undefined, 'Lamp'])
  await records.update({ recordType: 'priv_user', _id: seller.id }, { active_state: 'deactivated' })
  expect(await shown(await anonymousPerson())).toBeUndefined()
})

test('ratings come newest first with all that their cards need, and only once they are answered', async () => {
  const { seller, deals, dealWithSeller } = await sellerWithRatings(3)
  const unanswered = await (await dealWithSeller('Not rated back')).reach('exchanged')
  await unanswered.byBuyer('buyerRate_v3')

  const pages = [await ratingsOf(seller, { limit: 2 }), await ratingsOf(seller, { offset: 2, limit: 2 })]
  const raters = pages.flatMap(({ ratings }) => ratings.map(({ sender }) => sender.id))
  expect(raters).toEqual(deals.map(({ buyer }) => buyer.reference.id).reverse())
  for (const { ratings, other_ratings, tolvane_users, products } of pages) {
    const needed = ratings.flatMap((it) => [it.other_rating?.id, it.sender.id, it.owner.id, it.product.id])
    expect(idsOf([...other_ratings, ...tolvane_users, ...products])).toEqual(expect.arrayContaining(needed))
  }
})

test('the pinned ratings become exactly those named, within the limit, and come with every page', async () => {
  const { seller } = await sellerWithRatings(4)
  const { ratings, other_ratings } = await ratingsOf(seller)
  const [a = NO_ID, b = NO_ID, c = NO_ID, d = NO_ID] = idsOf(ratings)
  const pinned = async () => idsOf((await ratingsOf(seller, { offset: 50 })).pinned_ratings)

  await pin(seller, [c, a])
  await pin(seller, [d, c, b])
  await expect(pin(seller, [a, b, c, d])).rejects.toThrow('up to 3')
  await expect(pin(seller, idsOf(other_ratings).slice(0, 1))).rejects.toMatchObject(refusal('NotAllowed'))
  expect(await pinned()).toEqual([d, c, b])

  // Pins all four, as an earlier, higher limit would have allowed.
  for (const rating of ratings) await records.update(rating, { pinned_order: 0 })
  await pin(seller, [a, b, c, d])
  expect(await pinned()).toEqual([a, b, c, d])
  await pin(seller, [])
  expect(await pinned()).toEqual([])
})
