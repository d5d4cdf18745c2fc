import { expect, test } from 'vitest'
import type { TimelineStep } from '../../../contract/deals/chatRecords'
import { type PaidDeal, paymentRows, timelineText } from './orderStatus'

const pounds = (value: string) => ({ currency_code: 'GBP', value })

const sale: PaidDeal = {
  isMyProduct: true,
  paypalOrderStatus: {
    transaction_id: 'T',
    payment: {
      total: pounds('50.00'),
      paypal_fee: pounds('1.50'),
      platform_fee: pounds('0.00'),
      net_amount: pounds('48.50'),
    },
  },
  timeline: [],
  buyerTypedId: 'tolvane_user/bea',
  ownerTypedId: 'tolvane_user/sam',
  buyerFirstName: 'Bea',
  ownerFirstName: 'Sam',
  productCurrencyCode: 'GBP',
}

test('the seller sees the fees, the buyer only the total', () => {
  expect(paymentRows(sale).map(({ value }) => value)).toEqual(['£50', '-£1.50', '-£0', '£48.50'])
  expect(paymentRows({ ...sale, isMyProduct: false })).toEqual([{ name: 'order_total', value: '£50' }])
})

test.each<[Partial<TimelineStep>, RegExp]>([
  [{}, /^Bea offered £30/],
  [{ counter_offer_count: 2 }, /^Bea (updated|changed).*£30/],
  [{ type: 'system:paypal_offer', counter_offer_count: 2 }, /^Bea offered £30/],
  [{ sender_typed_id: 'tolvane_user/member' }, /^$/],
  [
    { type: 'system:buyer_exchanged_in_person', message_data: { owner_confirm_exchanged: true } },
    /complete/i,
  ],
])('the step %j reads %s', (changes, text) => {
  const step = {
    _created_at: '',
    type: 'system:offer',
    content: '30',
    sender_typed_id: sale.buyerTypedId,
    ...changes,
  }
  expect(timelineText(sale, step)).toMatch(text)
})
