import { expect, test } from 'vitest'
import { STATUS_ACTIVE, STATUS_SOLD } from '../listings/listingRecords'
import { reference } from '../values'
import { type DealView, deriveTopicState } from './topicStates'

const owner = reference('tolvane_user', 'owner')
const onSale = { owner, disabled: false, product_status: STATUS_ACTIVE }

const seenByOwnerAndBuyer = (view: Omit<DealView, 'meTypedId'>) =>
  [owner.id, 'tolvane_user/buyer' as const].map((meTypedId) => deriveTopicState({ ...view, meTypedId }))

const agreed = { state: 'state_seller_counter_offering', sold: true } as const
const money = { currency_code: 'GBP', value: '30.00' }
const payment = { total: money, paypal_fee: money, platform_fee: money, net_amount: money }
const paypal_order_status = { transaction_id: 'C', payment }
const both = { buyer_confirm_exchanged: true, owner_confirm_exchanged: true }

test.each<[DealView['topic'], string, string?]>([
  [{ ...agreed, sold: false }, 'state_seller_counter_offering'],
  [agreed, 'state_sold'],
  [
    { ...agreed, buyer_confirm_exchanged: true },
    'state_other_confirmed_exchange',
    'state_me_confirmed_exchanged',
  ],
  [
    { ...agreed, owner_confirm_exchanged: true, owner_rated: true },
    'state_pending_rating',
    'state_other_confirmed_exchange',
  ],
  [{ ...agreed, ...both, buyer_rated: true }, 'state_exchanged', 'state_ended'],
  [{ state: 'seller_shipped', sold: true }, 'seller_shipped'],
  [{ state: 'seller_shipped', sold: true, ...both }, 'state_exchanged'],
  [{ state: 'state_item_sold_to_other', sold: true }, 'state_item_sold_to_other'],
  [{ state: 'accepted_with_paypal' }, ''],
  [{ state: 'seller_shipped', sold: true, has_paypal_order: true, paypal_order_status }, 'seller_shipped'],
  [
    { state: 'seller_shipped', sold: true, has_paypal_order: false, paypal_order_status },
    'seller_requested_cancel_deal',
    'buyer_requested_cancel_deal',
  ],
  [{ state: 'state_ended' }, ''],
])('the topic %j', (topic, byOwner, byBuyer = byOwner) => {
  expect(seenByOwnerAndBuyer({ product: onSale, topic })).toEqual([byOwner, byBuyer])
})

const sold = { ...onSale, product_status: STATUS_SOLD }
const then = new Date(0)

test.each<[DealView['product'], string, string?]>([
  [null, ''],
  [onSale, 'state_listing'],
  [{ ...sold, disabled: true }, 'state_product_removed'],
  [{ ...sold, seller_exchanged_at: then }, 'state_sold', 'state_item_sold_to_other'],
  [{ ...sold, buyer_exchanged_at: then }, 'state_other_confirmed_exchange', 'state_item_sold_to_other'],
  [
    { ...sold, buyer_exchanged_at: then, seller_exchanged_at: then },
    'state_exchanged',
    'state_item_sold_to_other',
  ],
])('without a topic, listing %#', (product, byOwner, byBuyer = byOwner) => {
  expect(seenByOwnerAndBuyer({ product, topic: null })).toEqual([byOwner, byBuyer])
})
