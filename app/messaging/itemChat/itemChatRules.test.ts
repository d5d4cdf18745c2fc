import { expect, test } from 'vitest'
import type { MessageType } from '../../../contract/deals/messageTypes'
import { CATEGORY_IDS } from '../../../contract/listings/listingRecords'
import { NO_ID, reference } from '../../../contract/values'
import { sampleProduct, sampleTopic, sampleUser } from '../../../testing/sampleRecords'
import { translate } from '../../i18n/translate'
import { type DealBarView, dealBarOf } from './dealBarTable'
import { wayToCancel } from './dealSteps'
import { holdsFlaggedWord } from './flaggedWords'
import { objectionToRating } from './RatingPanel'

const BUYER: DealBarView = {
  product: sampleProduct('bike'),
  topic: null,
  productOwner: sampleUser('seller'),
  derivedTopicState: 'state_listing',
  myRole: 'buyer',
  topicIsShipping: false,
  loggedIn: true,
  payPalOffered: true,
  isPayPalLinked: true,
}

const free = sampleProduct('bike', { price: 0 })
const job = { ...free, category: reference('category', CATEGORY_IDS.jobs), specific_data: { job_type: 'x' } }
const paid = { derivedTopicState: 'accepted_with_paypal' } as const
const NO_MONEY = { currency_code: 'GBP', value: '0' }

/** A chat whose deal was paid by PayPal, after these steps. */
const paidChat = (...types: MessageType[]) =>
  sampleTopic('paid', {
    sold: true,
    has_paypal_order: true,
    paypal_order_status: {
      transaction_id: 'A1',
      payment: { total: NO_MONEY, paypal_fee: NO_MONEY, platform_fee: NO_MONEY, net_amount: NO_MONEY },
    },
    timeline: types.map((type) => ({ _created_at: '2026-01-02', type, content: '', sender_typed_id: NO_ID })),
  })

const ARGS = {
  NAME: 'Sam',
  OWNER_FIRST_NAME: 'Sam',
  BUYER_FIRST_NAME: 'Bea',
  FORMATTED_PRICE: '£5',
  PRICE: '£5',
}

function barText(changes: Partial<DealBarView>, isSmallScreen?: boolean) {
  const { info, waiting = info, buttons } = dealBarOf({ ...BUYER, ...changes }, isSmallScreen)
  return [waiting, ...buttons.map(({ mfKey }) => mfKey)].map((key) => translate(key, ARGS)).join(' | ')
}

// The journeys walk the bar's main roads; these are the rows that depend on more than state and side.
test.each<[Partial<DealBarView>, string]>([
  [{ product: free }, ' | Request pick up'],
  [{ product: free, myRole: 'seller' }, 'No deal in this chat yet'],
  [{ product: job }, ''],
  [{ myRole: 'member', derivedTopicState: 'state_exchanged' }, ''],
  [{ derivedTopicState: 'state_exchanged', loggedIn: false }, 'Log in to give feedback | Unhappy | Happy'],
  [
    {
      topic: sampleTopic('gift', { state: 'accepted_pick_up', sold: true }),
      derivedTopicState: 'accepted_pick_up',
    },
    'Free: no money is paid in this deal | Tap here after successful exchange',
  ],
  [{ derivedTopicState: 'state_sold' }, 'This deal is in cash | Tap here after successful exchange'],
  [paid, 'Tapping below will release your payment to the seller | Tap here after successful exchange'],
  [
    { ...paid, topicIsShipping: true },
    'The seller has your £5. Please pay nothing else, unless this deal has been cancelled first.',
  ],
  [
    { myRole: 'seller', derivedTopicState: 'state_product_removed' },
    'No deal in this chat yet | Relist item',
  ],
  [{ myRole: 'seller', derivedTopicState: 'state_item_sold_to_other' }, 'No deal in this chat yet'],
  [
    { myRole: 'seller', derivedTopicState: 'buyer_offering_paypal' },
    'The buyer wants to make a secure £5 PayPal payment. Please press “Accept” before you hand anything over. | Reject | Accept £5',
  ],
  [
    { myRole: 'seller', derivedTopicState: 'pay_via_paypal' },
    'Nothing has been paid yet. Please hand over nothing until it has.',
  ],
  [
    { myRole: 'seller', derivedTopicState: 'pay_via_paypal', isPayPalLinked: false },
    'Nothing has been paid yet. Please hand over nothing until it has. | Connect to PayPal',
  ],
  [{ derivedTopicState: '' }, ''],
  [{ myRole: 'seller' }, 'No deal in this chat yet | Make Offer'],
])('the deal bar for %o', (changes, expected) => {
  expect(barText(changes)).toBe(expected)
})

test.each<[Partial<DealBarView>, string | undefined]>([
  [{ ...paid, myRole: 'seller' }, 'interface.deal.paid_in_person'],
  [{ ...paid, myRole: 'seller', topicIsShipping: true }, 'interface.deal.paid'],
  [{ myRole: 'seller', derivedTopicState: 'seller_exchanged_with_paypal' }, 'interface.deal.paid_in_person'],
  [
    {
      myRole: 'seller',
      derivedTopicState: 'state_ended',
      topic: paidChat('system:buyer_exchanged_in_person'),
    },
    'interface.deal.paid_in_person',
  ],
  [
    { myRole: 'seller', derivedTopicState: 'state_ended', topic: paidChat('system:paypal_transferred') },
    'interface.deal.released',
  ],
  [
    {
      myRole: 'seller',
      derivedTopicState: 'seller_requested_cancel_deal',
      topic: { ...paidChat('system:paypal_transferred'), state: 'seller_requested_cancel_deal' },
    },
    undefined,
  ],
  [
    {
      myRole: 'seller',
      derivedTopicState: 'state_ended',
      product: free,
      topic: sampleTopic('other', { sold: true, counterValue: 5 }),
    },
    'interface.deal.cash',
  ],
  [paid, undefined],
  [{ product: sampleProduct('bike', { edited_at: new Date() }) }, 'interface.deal.edited'],
])('the bar begins with what can be counted on: %o', (changes, lead) => {
  expect(dealBarOf({ ...BUYER, ...changes }).lead).toBe(lead)
})

test('in a chat that a login has set apart nothing can be agreed on', () => {
  expect(barText({ topic: sampleTopic('other', { is_earlier_deal: true }) })).toBe(
    'No deal can be made in this chat. Another piece needs a listing of its own.',
  )
})

test('a buyer is told that the owner is asleep', () => {
  expect(barText({ productOwner: sampleUser('seller', { is_snoozed: true }) })).toMatch(
    /^Sam's asleep.*Make Offer$/,
  )
})

test('on a small screen the price moves from the button into the line', () => {
  const offered = { derivedTopicState: 'seller_offering_paypal' } as const
  expect(barText(offered)).toBe('Sam wants to accept by PayPal | Reject | Accept £5')
  expect(barText(offered, true)).toBe('Sam wants to accept £5 by PayPal | Reject | Accept')
})

test.each<[Partial<DealBarView>, string | null]>([
  [{ derivedTopicState: 'pay_via_paypal', topicIsShipping: true }, 'atOnce'],
  [paid, 'atOnce'],
  [{ derivedTopicState: 'seller_exchanged_with_paypal_rated' }, 'byRequest'],
  [{ ...paid, topicIsShipping: true }, 'byRequest'],
  [{ derivedTopicState: 'accepted_pick_up' }, 'byRequest'],
  [{ derivedTopicState: 'state_sold' }, null],
  [{ ...paid, myRole: 'member' }, null],
])('cancelling in %o', (changes, way) => {
  expect(wayToCancel({ ...BUYER, ...changes })).toBe(way)
})

test('only a complaint needs words, and fifty characters of them', () => {
  expect(objectionToRating('thumb', '', 'Sam')).toBeNull()
  expect(objectionToRating('comment', '', 'Sam')?.mfKeyContent).toMatch(/comment_required$/)
  expect(objectionToRating('comment', 'x'.repeat(49), 'Sam')?.mfArgsContent).toEqual({ NAME: 'Sam', NUM: 1 })
  expect(objectionToRating('comment', 'x'.repeat(50), 'Sam')).toBeNull()
})

test.each([
  ['Write to me: sam.t@example.co.uk', true],
  ['Do you take PAYPAL?', true],
  ['Send your Sort Code', true],
  ['Meet @ the bank at 5.30?', false],
  ['I am @sam on the board', false],
])('"%s" warns: %s', (text, warns) => {
  expect(holdsFlaggedWord(text)).toBe(warns)
})
