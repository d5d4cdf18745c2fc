import { beforeEach, expect, test } from 'vitest'
import {
  CATEGORY_IDS,
  STATUS_BUYER_EXCHANGED,
  STATUS_SELLER_EXCHANGED,
  STATUS_SOLD,
} from '../../../contract/listings/listingRecords'
import { makeRecord, type RecordOf } from '../../../contract/records'
import { reference } from '../../../contract/values'
import { installTestDevice } from '../../../device/testing'
import { sampleProduct, sampleUser } from '../../../testing/sampleRecords'
import { createAppStore } from '../../shell/createAppStore'
import { action, type PlainAction } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import {
  updateEntities,
  updateProductsLikedByUser,
  updateTeamMemberCount,
} from '../../store/entities/entityActions'
import { makeProductCellRecord, type ProductCellRecord } from './productCellRecord'

beforeEach(() => installTestDevice().restore)

const job = reference('category', CATEGORY_IDS.jobs)
const exchanged = STATUS_SOLD | STATUS_BUYER_EXCHANGED | STATUS_SELLER_EXCHANGED
const team = (members: number) => updateTeamMemberCount({ 'product/p': members })
const aKilometreOff = action(ActionTypes.UPDATE_LAST_KNOWN_GEOLOCATION, {
  location: { lat: 52.529, lng: 13.4 },
  source: 'device',
  type: 'fresh',
})
const boost = updateEntities([
  makeRecord('product_promotion', 'b', {
    product: reference('product', 'p'),
    expiry_date: new Date(Date.now() + 3_600_000),
  } as RecordOf<'product_promotion'>),
])

test.each<[string, Partial<RecordOf<'product'>>, Partial<ProductCellRecord>, PlainAction?]>([
  [
    'a plain listing',
    {},
    {
      formattedPriceString: '€40',
      imageUrl: 'https://files.example/cs420/s300x300/assets/p.jpg',
      topicCount: 1,
      teamMemberCount: 0,
      isLikedByMe: false,
      hideShare: true,
      shouldShowBoostButton: false,
      formattedWalkingTime: undefined,
    },
  ],
  ['a dear one', { price: 12_500 }, { formattedPriceString: '€12.50k' }],
  ['a free one', { price: 0 }, { formattedPriceString: 'Free', topicCount: 0 }],
  [
    'a job',
    { category: job, specific_data: { job_industry: 'general' } },
    { hidePrice: true, topicCount: 0 },
  ],
  ['a job without its data', { category: job }, { hidePrice: false, topicCount: 1 }],
  ['my own', { owner: reference('tolvane_user', 'me') }, { isMyProduct: true, topicCount: 0 }],
  [
    'a sold one',
    { product_status: STATUS_SOLD },
    { isProductSold: true, shouldShowExchanged: false, topicCount: 0 },
  ],
  ['an exchanged one', { product_status: exchanged }, { shouldShowExchanged: true }],
  [
    'one whose owner is away',
    { $transient: { owner: sampleUser('seller', { is_snoozed: true }) } },
    { topicCount: 0 },
  ],
  [
    'one without pictures',
    { $transient: {}, firstProductImage: undefined },
    { imageUrl: undefined, ownerProfilePicUrl: undefined },
  ],
  ['one that I like', {}, { isLikedByMe: true }, updateProductsLikedByUser('me', { p: true })],
  ['one with a team of three', {}, { teamMemberCount: 2 }, team(3)],
  ['a boosted one', {}, { isBoosting: true, shouldShowBoostButton: true }, boost],
  [
    'an offer of help',
    { $record_type: 'mutual_aid' },
    {
      hidePrice: true,
      hideLike: true,
      hideShare: false,
      hideWalkingTime: false,
      formattedWalkingTime: '13 mins',
    },
    aKilometreOff,
  ],
])('the cell of %s', (_, changes, expected, circumstance) => {
  const { dispatch, getState } = createAppStore()
  dispatch(
    action(ActionTypes.PRIV_USER_MERGE_ATTRIBUTES, { _id: 'me', meTolvaneUserTypedId: 'tolvane_user/me' }),
  )
  dispatch(updateEntities([sampleProduct('p', changes)]))
  if (circumstance) dispatch(circumstance)
  expect(makeProductCellRecord(getState(), 'product/p')).toMatchObject(expected)
})
