import { expect, test } from 'vitest'
import type { Topic } from '../../contract/deals/chatRecords'
import { reference } from '../../contract/values'
import { ownAddress, ownNumber } from '../../testing/accounts'
import { backstage, records, runSql } from '../../testing/backstage'
import { dealAt, type Stage, type TestDeal } from '../../testing/deals'
import { outboxOf } from '../../testing/people'

const DAY_MS = 86_400_000

/** Two processes look at the clock at once. */
async function letDaysPass({ topicId }: TestDeal, days: number) {
  await runSql`update deal_clock set warn_at = warn_at - make_interval(days => ${days}),
    due_at = due_at - make_interval(days => ${days}) where topic_id = ${topicId}`
  await Promise.all([backstage.runChore('waitingDeals'), backstage.runChore('waitingDeals')])
  await expect
    .poll(
      () => runSql`select from deal_clock where topic_id = ${topicId} and least(warn_at, due_at) <= now()`,
    )
    .toEqual([])
}

const open = { state: 'state_listing', sold: false, counterValue: 0 } as const

// biome-ignore format: one line for each case
test.each<[Stage, 'byBuyer' | 'bySeller' | null, string[], Partial<Topic>, string?]>([
  ['payPalOffered', null, ['pre_auto_settlement_pre_accept', 'auto_settlement_shipment'], open, 'void'],
  ['toBePaid', null, ['pre_auto_settlement_pre_accept', 'auto_settlement_shipment'], open, undefined],
  ['paid', null, ['pre_auto_settlement_accepted', 'auto_settlement'], open, 'refunded'],
  ['paidForShipping', null, ['pre_auto_settlement_accepted', 'auto_settlement'], open, 'refunded'],
  ['paidAndReceived', null, [], { state: 'both_confirm_exchanged', owner_confirm_exchanged: true }, 'paid'],
  ['shipped', null, [], { state: 'seller_shipped' }, 'paid'],
  ['shipped', 'bySeller', ['pre_auto_settlement_accepted', 'auto_settlement'], open, 'refunded'],
  ['paidAndHandedOver', 'byBuyer', ['reject_cancel_deal'], { state: 'seller_exchanged_with_paypal', sold: true }, 'held'],
  ['shipped', 'byBuyer', ['reject_cancel_deal'], { state: 'seller_shipped', sold: true }, 'paid'],
  ['paidForShipping', 'byBuyer', ['pre_auto_settlement_accepted', 'auto_settlement'], open, 'refunded'],
  ['agreed', null, [], { sold: true }, undefined],
])('two weeks of silence at "%s", asked to cancel %s', async (stage, asker, told, end, orderState) => {
  const deal = await dealAt(stage)
  if (asker) await deal[asker]('request_cancel_deal')
  const before = (await deal.story()).length
  const { auto_settlement_date: date } = await deal.storedChat()
  expect(date && Math.round((date.getTime() - Date.now()) / DAY_MS)).toBe(told.length === 2 ? 14 : undefined)

  await letDaysPass(deal, 8)
  await letDaysPass(deal, 5)
  expect(await deal.storedChat()).toMatchObject({ counterValue: 30 })
  await letDaysPass(deal, 2)
  expect((await deal.story()).slice(before)).toEqual(told.map((type) => `seller ${type}`))
  const chat = await deal.storedChat()
  expect(chat).toMatchObject(end)
  // Money that is still held has a new wait ahead.
  expect(!!chat.auto_settlement_date).toBe(orderState === 'held')
  const [order] = await runSql<{ state: string }>`select state from paypal_order where product_id = ${deal.listing._id}`
  expect(order?.state).toBe(orderState)
  expect(await deal.storedListing()).toMatchObject({ product_status: chat.sold ? expect.toBeOneOf([2, 10, 14]) : 1 })
})

/** How often each side was sent a text with these words. */
const timesTold = ({ buyer, seller }: TestDeal, words: string) =>
  Promise.all(
    [buyer, seller].map(
      async ({ id }) => (await outboxOf(id)).filter(({ text }) => text.match(words)).length,
    ),
  )

test.each<[Stage, sellerReads: string, asks?: true]>([
  ['paidAndHandedOver', 'Please ask the buyer to confirm'],
  ['paidForShipping', 'Please press “Shipped” in the chat before'],
  ['paidForShipping', 'Unless you press “Reject”', true],
])(
  'both sides are told a week before a deal is undone and when it is, once and wherever they are: %s, "%s"',
  async (stage, sellerReads, asks) => {
    const deal = await dealAt(stage)
    if (asks) await deal.byBuyer('request_cancel_deal')
    const username = ownNumber()
    await records.update({ recordType: 'priv_user', _id: deal.seller.id }, { username })
    await records.update({ recordType: 'tolvane_user', _id: deal.seller.id }, { mobile_verified: true })
    await letDaysPass(deal, 8)
    expect([
      await timesTold(deal, 'money (goes|comes) back'),
      (await timesTold(deal, sellerReads))[1],
    ]).toEqual([[1, 1], 1])
    expect(await outboxOf(username)).toHaveLength(1)
    await letDaysPass(deal, 8)
    expect(await timesTold(deal, 'has ended by itself')).toEqual([1, 1])
  },
)

test('news of money reach a new address that is not confirmed yet, and the former one', async () => {
  const deal = await dealAt('paidForShipping')
  const [former, email] = [ownAddress(), ownAddress()]
  await records.update({ recordType: 'priv_user', _id: deal.seller.id }, { email: former })
  await records.update({ recordType: 'tolvane_user', _id: deal.seller.id }, { email_verified: true })
  await deal.seller.call('tolvane:update_user', { email })
  await letDaysPass(deal, 8)
  const told = async (address: string) =>
    (await outboxOf(address)).some(({ text }) => text.includes('Shipped'))
  expect([await told(former), await told(email)]).toEqual([true, true])
})

const payBefore = async ({ storedChat }: TestDeal, days: number) =>
  records.update(await storedChat(), { sold_at: new Date(Date.now() - days * DAY_MS) })

test('a buyer hears that the request to cancel a parcel on its way has come to nothing', async () => {
  const deal = await dealAt('shipped')
  await payBefore(deal, 28)
  await deal.byBuyer('request_cancel_deal')
  await letDaysPass(deal, 15)
  expect(await timesTold(deal, 'was not accepted')).toEqual([1, 0])
})

test('a step starts the wait anew', async () => {
  const deal = await dealAt('payPalOffered')
  await letDaysPass(deal, 13)
  await deal.bySeller('sellerAcceptOffer_v2')
  await letDaysPass(deal, 2)
  expect(await deal.storedChat()).toMatchObject({ state: 'accepted_with_paypal' })
})

const asksInVain = async ({ byBuyer, bySeller }: TestDeal) => {
  await byBuyer('request_cancel_deal')
  await bySeller('reject_cancel_deal')
}

test.each<[Stage, (deal: TestDeal) => Promise<unknown>]>([
  ['paid', ({ bySeller }) => bySeller('seller_exchanged_in_person')],
  ['paidForShipping', asksInVain],
])('money goes back 27 days after the payment, whatever happened meanwhile: %s', async (stage, step) => {
  const deal = await dealAt(stage)
  const daysLeft = async () => {
    const { auto_settlement_date: date } = await deal.storedChat()
    return date && Math.round((date.getTime() - Date.now()) / DAY_MS)
  }
  await payBefore(deal, 20)
  await step(deal)
  expect(await daysLeft()).toBe(7)
  await payBefore(deal, 26)
  await deal.byBuyer('request_cancel_deal')
  await payBefore(deal, 27)
  await deal.bySeller('reject_cancel_deal')
  await letDaysPass(deal, 0)
  expect((await deal.story()).at(-1)).toBe('seller auto_settlement')
  expect(await runSql`select state from paypal_order where product_id = ${deal.listing._id}`).toEqual([
    { state: 'refunded' },
  ])
})

test.each([
  [10, ['reject_cancel_deal', 'pre_auto_settlement_accepted']],
  [21, ['pre_auto_settlement_accepted']],
])('a buyer who asks to cancel on day %i keeps no warning from the seller', async (day, told) => {
  const deal = await dealAt('paidAndHandedOver')
  await payBefore(deal, day)
  const before = (await deal.story()).length
  await deal.byBuyer('request_cancel_deal')
  await payBefore(deal, Math.max(day, 20))
  for (const days of [Math.max(20 - day, 0), 0]) await letDaysPass(deal, days)
  expect((await deal.story()).slice(before)).toEqual([
    'buyer request_cancel_deal',
    ...told.map((type) => `seller ${type}`),
  ])
})

test('whoever refuses a request in the last week of a deal still hears what else it needs', async () => {
  const deal = await dealAt('paidForShipping')
  await payBefore(deal, 21)
  await deal.byBuyer('request_cancel_deal')
  await letDaysPass(deal, 0)
  expect(await timesTold(deal, 'press “Shipped”')).toEqual([0, 0])
  await deal.bySeller('reject_cancel_deal')
  await letDaysPass(deal, 0)
  expect(await timesTold(deal, 'press “Shipped”')).toEqual([0, 1])
})

test('a rating gets a counterpart after two weeks, until the real one comes', async () => {
  const deal = await dealAt('sellerRated')
  const ratings = () => records.find('rating', { product: reference('product', deal.listing._id) })
  await backstage.runChore('loneRatings')
  expect(await ratings()).toHaveLength(1)
  for (const rating of await ratings())
    await records.update(rating, { counted_at: new Date(Date.now() - 15 * DAY_MS) })
  await Promise.all([backstage.runChore('loneRatings'), backstage.runChore('loneRatings')])
  expect(await ratings()).toMatchObject([{ other_rating: expect.anything() }, { system_generated: true }])

  await deal.byBuyer('buyerRate_v3', { comment: 'The bench wobbles' })
  const [first, late, ...more] = await ratings()
  expect([first?.other_rating?.id, late?.content, more]).toEqual([late?.id, 'The bench wobbles', []])
  expect(await records.get('tolvane_user', deal.seller.id)).toMatchObject({ thumbsUpCount: 0 })
})

test('money reserved for an offer that never came is released within the hour', async () => {
  const deal = await dealAt('payPalOffered')
  await deal.approveOrder({ price: 31 })
  const id = deal.listing._id
  await runSql`update paypal_order set created_at = now() - interval '45 minutes' where product_id = ${id}`
  await backstage.runChore('forgottenOrders')
  expect(await runSql`select state from paypal_order where product_id = ${id} order by amount`).toEqual([
    { state: 'approved' },
    { state: 'void' },
  ])
})
