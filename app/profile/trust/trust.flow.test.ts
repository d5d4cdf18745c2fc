import { randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import { NO_ID, type TypedId } from '../../../contract/values'
import { startAppWithSession } from '../../../testing/app/appSession'
import { holdReplies } from '../../../testing/app/scriptedBackend'
import { records } from '../../../testing/backstage'
import { sellerWithRatings } from '../../../testing/deals'
import { profileAction } from '../../people/profileAction'
import { getFeaturedProductTypedId, getTrustCount } from '../../people/tolvaneUser'
import { keyOf, selectTrustRows } from './trustRows'

test('a trust list has the pinned ratings, the others, the verifications and, if it is mine, the prompts', async () => {
  const { seller, deals } = await sellerWithRatings(3)
  const me = seller.reference.id
  await records.update(
    { recordType: 'tolvane_user', _id: seller.id },
    { google_verified: true, apple_verified: true },
  )
  await seller.call('tolvane:update_user', { email: `${randomUUID()}@example.com` })
  const [oldest = NO_ID, middle = NO_ID, newest = NO_ID] = (
    await records.find('rating', { owner: seller.reference })
  ).map(({ id }) => id)
  const { dispatch, getState } = await startAppWithSession({ as: seller })
  const rowsOf = (id: TypedId<'tolvane_user'>) => selectTrustRows(getState(), id).map(keyOf)
  const proofs = ['verification - apple', 'verification - google', 'verify-email']

  expect(getTrustCount(await dispatch(profileAction.fetchTolvaneUser(me)))).toBe(5)
  await dispatch(profileAction.fetchRatings(me))
  expect(rowsOf(me)).toEqual([
    'try-pin-feedback',
    ...[newest, middle, oldest].map((id) => `rating - ${id}`),
    ...proofs,
  ])

  await dispatch(profileAction.pinRatings([oldest, middle]))
  await expect(dispatch(profileAction.pinRatings(['rating/unknown']))).rejects.toThrow()
  expect(getState().tolvaneUser.isPinningRating).toBe(false)
  expect(rowsOf(me)).toEqual([
    'pin-feedback-batch',
    `pinned-rating - ${middle}`,
    `pinned-rating - ${oldest}`,
    `rating - ${newest}`,
    ...proofs,
  ])

  const buyer = deals[0]?.buyer.reference.id ?? NO_ID
  await dispatch(profileAction.fetchRatings(buyer))
  expect(rowsOf(buyer)).toEqual([expect.stringMatching(/^rating - /)])
})

test('a list that has ended learns of a new rating, and of other pins, by a refresh', async () => {
  const { seller, dealWithSeller } = await sellerWithRatings(1)
  const shop = seller.reference.id
  const ratingIds = async () =>
    (await records.find('rating', { owner: seller.reference })).map(({ id }) => id)
  await seller.call('tolvane:pinRatings', { rating_typed_ids: await ratingIds() })
  const { dispatch, getState } = await startAppWithSession()
  const rows = () =>
    selectTrustRows(getState(), shop)
      .filter((row) => 'ratingTypedId' in row)
      .map(keyOf)
  await dispatch(profileAction.fetchRatings(shop))

  await (await dealWithSeller('Kettle')).reach('ended')
  await seller.call('tolvane:pinRatings', { rating_typed_ids: [] })
  const [older, newer] = await ratingIds()
  const refreshing = dispatch(profileAction.fetchRatings(shop, { refresh: true }))
  expect(rows()).toEqual([`pinned-rating - ${older}`])
  await refreshing
  expect(rows()).toEqual([`rating - ${newer}`, `rating - ${older}`])
})

test('no answer that was on its way undoes what I have pinned and featured', async () => {
  const { seller, post } = await sellerWithRatings(1)
  const me = seller.reference.id
  const stool = await post('Oak stool')
  const [rating = expect.unreachable()] = await records.find('rating', { owner: seller.reference })
  const { dispatch, getState } = await startAppWithSession({ as: seller })
  await dispatch(profileAction.fetchRatings(me))

  const { held, deliver } = holdReplies(me)
  const asking = [
    dispatch(profileAction.fetchRatings(me, { refresh: true })),
    dispatch(profileAction.fetchTolvaneUserFeaturedProduct(me)),
  ]
  await expect.poll(() => held).toHaveLength(2)
  await dispatch(profileAction.pinRatings([rating.id]))
  await dispatch(profileAction.markFeaturedProduct(stool.id))
  deliver()
  await Promise.all(asking)
  expect(selectTrustRows(getState(), me).map(keyOf)).toContain(`pinned-rating - ${rating.id}`)
  expect(getFeaturedProductTypedId(getState(), me)).toBe(stool.id)
})
