import { expect, test } from 'vitest'
import { CATEGORY_IDS, STATUS_SOLD } from '../../contract/listings/listingRecords'
import { reference } from '../../contract/values'
import { sampleProduct, sampleUser } from '../../testing/sampleRecords'
import { getCanRenderOfferButton } from './pageRules'

type Circumstances = Parameters<typeof getCanRenderOfferButton>[0]

const job = { category: reference('category', CATEGORY_IDS.jobs), specific_data: {} }

test.each<[string, Partial<Circumstances>, boolean]>([
  ['a listing on sale', {}, true],
  ["the seller's standing offer", { derivedTopicState: 'state_seller_counter_offering' }, true],
  ['my own listing', { myRole: 'seller' }, false],
  ['a gift', { product: sampleProduct('p', { price: 0 }) }, false],
  ['a job', { product: sampleProduct('p', job) }, false],
  ['a sold listing', { product: sampleProduct('p', { product_status: STATUS_SOLD }) }, false],
  ['a sleeping owner', { productOwner: { ...sampleUser('u'), is_snoozed: true } }, false],
  ['a deal that has ended', { derivedTopicState: 'state_ended' }, false],
])('offers for %s', (_, changes, isOffered) => {
  const usual = {
    product: sampleProduct('p'),
    productOwner: sampleUser('u'),
    myRole: 'buyer',
    derivedTopicState: 'state_listing',
  } as const
  expect(getCanRenderOfferButton({ ...usual, ...changes })).toBe(isOffered)
})
