import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import type { Product } from '../../contract/listings/listingRecords'
import type { ListingEdit } from '../../contract/listings/listings'
import { typeless } from '../../contract/values'
import { writingAbout } from '../../testing/chats'
import {
  linkPayPal,
  merchantIn,
  PRICE,
  type Stage,
  stepRequest,
  submitPage,
  TestDeal,
} from '../../testing/deals'
import { openPayPal } from '../../testing/outside/payPalDouble'
import { listingOn, personOn } from '../../testing/ownBackend/ownShop'
import { startTestBackend } from '../../testing/ownBackend/testBackend'
import type { Person } from '../../testing/people'
import { ALLOWANCES } from '../api/allowances'
import { sql } from '../database/sql'
import { adoptDeals } from '../deals/adoption'
import { hearFromPayPal, withDeal } from '../deals/takeStep'
import { attendToWaitingDeals } from '../deals/timeouts'
import type { StepName } from '../deals/transitions'
import type { Backend } from '../startBackend'
import type { Order } from './orderRows'
import { countStuckPayments, settlePayments } from './payments'
import { tellWaits } from './payPalTables'

// A public server with PayPal's settings.

const WORKING_ACCOUNT = { payments_receivable: true, primary_email_confirmed: true }

let payPal: Awaited<ReturnType<typeof openPayPal>>
let backend: Backend

beforeAll(async () => {
  payPal = await openPayPal()
  backend = await startTestBackend({ development: false, payPal: payPal.settings })
})

afterAll(async () => {
  await backend.stop()
  payPal.close()
})

async function newDeal(listing: Partial<Product> = {}) {
  const seller = await personOn(backend)
  return new TestDeal(await listingOn(backend, seller, listing), seller, await personOn(backend))
}

async function orderOf({ listing }: TestDeal) {
  const [order] = await backend.services.database.query<Order>(
    sql`select * from paypal_order where product_id = ${listing._id} order by created_at desc limit 1`,
  )
  return order
}

const chatOf = async ({ buyer, topicId = '' }: TestDeal) => (await buyer.query('topic', { _id: topicId }))[0]

const messagesIn = async ({ buyer, topicId }: TestDeal) =>
  (await buyer.call('tolvane:chatFetchMessages', { chat_typed_id: `topic/${topicId}`, limit: 20 })).messages

const moneyOf = async (deal: TestDeal) => payPal.moneyOf((await orderOf(deal))?.id ?? '')

test.each<[Stage, StepName[], string]>([
  ['payPalOffered', [], 'reserved'],
  ['payPalOffered', ['seller_reject_paypal_offer'], 'with the buyer'],
  ['paid', [], 'taken'],
  ['paid', ['cancel_deal'], 'refunded'],
  ['paidAndReceived', [], 'taken and paid out'],
  ['paidAndReceived', ['cancel_deal', 'accept_cancel_deal'], 'refunded'],
  ['paidForShipping', [], 'taken and paid out'],
])('at "%s" after %j the money is %s, and who has it back reads so', async (stage, steps, place) => {
  const deal = await (await newDeal()).reach(stage)
  for (const [index, step] of steps.entries()) await (index ? deal.byBuyer : deal.bySeller)(step)
  await expect.poll(() => moneyOf(deal)).toBe(place)
  const told = async () => /given it back/.test((await messagesIn(deal))[0]?.content ?? '')
  await expect.poll(told).toBe(place === 'refunded')
})

test('a buyer who comes back without a link is asked for at PayPal, and the seller learns the address', async () => {
  const deal = await newDeal()
  await linkPayPal(deal.seller)
  const terms = { counter_value: PRICE, transaction_method: 'shipping' } as const
  const { approve_url = '' } = await deal.buyer.call('tolvane:buyer_create_paypal_order', {
    product_typeless_id: deal.listing._id,
    ...terms,
  })
  const isApproved = async (by: Person) =>
    (await by.call('tolvane:verify_order_by_url', { paypal_order_url: approve_url })).approved
  expect(await isApproved(deal.buyer)).toBe(false)
  await submitPage(approve_url)
  expect([await isApproved(deal.seller), await isApproved(deal.buyer)]).toEqual([false, true])

  await deal.byBuyer('buyer_propose_paypal_offer', { price: PRICE, method: 'shipping' })
  const { topics } = await deal.bySeller('sellerAcceptOffer_v2')
  expect(topics?.[0]?.paypal_order_status).toMatchObject({
    payment: { total: { value: '30.00' }, platform_fee: { value: '3.00' } },
    shipping_info: { name: 'Robin Tester', address: '1 Mill Lane, Leeds, LS1 1AA' },
  })
})

test('an offer whose payment went back after a crash no longer says that it is authorised', async () => {
  const deal = await (await newDeal()).reach('payPalOffered')
  const { services } = backend
  // The state in which a call leaves the order when it crashes while it takes the money.
  await services.database.query(
    sql`update paypal_order set begun = 'taking', due_at = now() where product_id = ${deal.listing._id}`,
  )
  await settlePayments(services)
  const seen = await Promise.all([
    deal.seller.query('topic', { _id: deal.topicId ?? '' }),
    deal.seller.call('tolvane:chatFetchMessages', { chat_typed_id: `topic/${deal.topicId}`, limit: 9 }),
  ])
  expect(seen[0]).toMatchObject([{ state: 'buyer_offering_paypal', has_paypal_order: false }])
  expect(JSON.stringify(seen)).toMatch(/paypal_offer/)
  expect(JSON.stringify(seen)).not.toMatch(/seller_connected\W+true/)
})

test('a deal whose money a former release asks back, or has asked in vain, waits or goes on after the update', async () => {
  const deal = await (await newDeal()).reach('paid')
  const { query } = backend.services.database
  for (const isAwaited of [true, false]) {
    await query(sql`
      update paypal_order set awaited_at = case when ${isAwaited} then now() + interval '1 hour' end
      where product_id = ${deal.listing._id}`)
    await query(tellWaits)
    expect(await chatOf(deal)).toMatchObject({ has_paypal_order: !isAwaited })
  }
})

const checkOut = async ({ buyer, topicId = '' }: TestDeal) =>
  (await buyer.call('tolvane:buyer_retrieve_paypal_order_url', { topic_typeless_id: topicId })).approve_url

test('after a payment that PayPal would not reserve, the next try gets an order of its own', async () => {
  const deal = await (await newDeal()).reach('toBePaid')
  onTestFinished(() => void Object.assign(payPal.faults, { refusals: {} }))
  payPal.faults.refusals = { authorize: 'PAYER_CANNOT_PAY' }
  const first = await checkOut(deal)
  await submitPage(first)
  await expect(deal.byBuyer('buyer_pay_with_paypal')).rejects.toMatchObject({ code: 20104 })
  payPal.faults.refusals = {}
  const second = await checkOut(deal)
  expect(second).not.toBe(first)
  await submitPage(second)
  await deal.byBuyer('buyer_pay_with_paypal')
  expect(await moneyOf(deal)).toBe('taken')
})

test('nobody can make the server ask PayPal without end', async () => {
  const deal = await (await newDeal()).reach('toBePaid')
  const { most, refusal } = ALLOWANCES.questionsToPayPal
  // One for the order, and one for the first look at it.
  await backend.services.database.query(sql`
    insert into allowance values (${`questionsToPayPal ${deal.buyer.id}`}, ${most - 2}, now() + interval '1 hour')
    on conflict (key) do update set used = excluded.used`)
  const paypal_order_url = `${await checkOut(deal)}`
  const isApproved = () => deal.buyer.call('tolvane:verify_order_by_url', { paypal_order_url })
  expect(await isApproved()).toEqual({ approved: false })
  await submitPage(paypal_order_url)
  await expect(isApproved()).rejects.toThrow(refusal)
})

test('without its settings the server lets nothing happen to money that PayPal holds', async () => {
  const deal = await (await newDeal()).reach('paid')
  const { settings } = backend.services
  onTestFinished(() => void Object.assign(settings, { payPal: payPal.settings }))
  expect(await countStuckPayments(backend.services)).toBe(0)
  settings.payPal = undefined
  expect(await countStuckPayments(backend.services)).toBeGreaterThan(0)
  for (const step of ['buyer_exchanged_in_person', 'cancel_deal'] as const)
    await expect(deal.byBuyer(step)).rejects.toMatchObject({
      message: expect.stringContaining('cannot be reached'),
    })
  settings.payPal = payPal.settings
  await deal.byBuyer('buyer_exchanged_in_person')
  await expect.poll(() => moneyOf(deal)).toBe('taken and paid out')
})

test('what keeps an account from being paid is told when it is linked, and in the chat when it comes later', async () => {
  const deal = await (await newDeal()).reach('payPalOffered')
  onTestFinished(() => void Object.assign(payPal.account, WORKING_ACCOUNT))
  payPal.account.payments_receivable = false
  await expect(deal.bySeller('sellerAcceptOffer_v2')).rejects.toMatchObject({ code: 20103 })
  const [chat] = await deal.buyer.query('topic', { _id: deal.topicId ?? '' })
  expect(chat).toMatchObject({ state: 'pay_via_paypal', sold: false })
  await expect.poll(() => moneyOf(deal)).toBe('with the buyer')
  expect((await messagesIn(deal))[0]?.message_data?.capture_error?.issue).toBe('PAYEE_ACCOUNT_NOT_VERIFIED')
  // Nobody is asked to pay until the seller has seen to it.
  await expect(checkOut(deal)).rejects.toMatchObject({ message: expect.stringContaining('ask them to link') })

  payPal.account.primary_email_confirmed = false
  const { action_url } = await deal.buyer.call('tolvane:paypal_connect')
  const { leadsTo } = await submitPage(action_url)
  expect(await deal.buyer.call('tolvane:paypal_verify', merchantIn(leadsTo))).toMatchObject({
    error: { code: 20101, message: expect.stringContaining('confirm your e-mail address on PayPal') },
    priv_user: expect.not.objectContaining({ paypal_email: 'payee@example.com' }),
  })
})

test('a payment that PayPal declines makes no deal', async () => {
  const deal = await (await newDeal()).reach('payPalOffered')
  onTestFinished(() => void Object.assign(payPal.faults, { captureStatus: 'COMPLETED' }))
  payPal.faults.captureStatus = 'DECLINED'
  await expect(deal.bySeller('sellerAcceptOffer_v2')).rejects.toMatchObject({ code: 20103 })
  expect(await moneyOf(deal)).toBe('with the buyer')
})

/** What a press has asked for is done by the time that the clock looks. */
async function lookAgain() {
  const { services } = backend
  await services.backgroundDone()
  await services.database.query(sql`
    update paypal_order set due_at = case when due_at is not null then now() end,
      awaited_at = case when awaited_at is not null then now() end`)
  await settlePayments(services)
  await attendToWaitingDeals(services)
}

/** Until the test is over PayPal may refuse things. Answers the lines that lead to both people of this deal. */
function operatorsLog({ buyer, seller }: TestDeal) {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => {
    log.mockRestore()
    payPal.faults.refusals = {}
  })
  return () =>
    log.mock.calls
      .map(([line]) => `${line}`)
      .filter((line) => [buyer, seller].every((person) => line.includes(`open/${person.reference.id}`)))
}

/** How much is unread in the inboxes of both. */
const unreadBy = ({ buyer, seller }: TestDeal) =>
  Promise.all(
    [buyer, seller].map(async (person) => {
      const { chat_feeds } = await person.call('tolvane:fetch_chat_feeds', { updated_at_in_ms: null })
      return chat_feeds.find((row) => row.topic)?.cached_message_count
    }),
  )

const typesIn = async (deal: TestDeal) => (await messagesIn(deal)).map(({ type }) => type)

test('a payout is ordered again only when PayPal has failed to make it, and is told once the seller has it', async () => {
  const deal = await (await newDeal()).reach('paid')
  const seen = async () => [
    await moneyOf(deal),
    payPal.orders.get((await orderOf(deal))?.id ?? '')?.payouts,
    (await typesIn(deal)).filter((type) => type === 'system:paypal_transferred').length,
  ]
  payPal.faults.onTheWay = ['PENDING', 'PENDING', 'SOMETHING_NEW', 'FAILED']
  await deal.byBuyer('buyer_exchanged_in_person')
  await backend.services.backgroundDone()
  for (const left of [1, 0]) {
    expect(await seen()).toEqual(['taken', 1, 0])
    await lookAgain()
    expect(payPal.faults.onTheWay).toHaveLength(left)
  }
  for (let look = 0; look < 2; look++) {
    await lookAgain()
    expect(await seen()).toEqual(['taken and paid out', 2, 1])
  }
})

test('the last try of a payout asks the operator to see to it', async () => {
  const deal = await (await newDeal()).reach('paid')
  const told = operatorsLog(deal)
  payPal.faults.refusals = { items: 'MERCHANT_RESTRICTIONS' }
  await deal.byBuyer('buyer_exchanged_in_person')
  await backend.services.backgroundDone()
  await backend.services.database.query(
    sql`update paypal_order set tries = 48 where product_id = ${deal.listing._id}`,
  )
  await lookAgain()
  expect(told()).toEqual([])
  for (let look = 0; look < 2; look++) await lookAgain()
  expect(told()).toEqual([expect.stringContaining('£30')])
})

test('a payout of money that the buyer has taken back at PayPal is told to both at the meeting', async () => {
  const deal = await (await newDeal()).reach('paid')
  payPal.faults.refusals = { items: 'REFERENCE_REFUNDED' }
  await deal.byBuyer('buyer_exchanged_in_person')
  await backend.services.backgroundDone()
  expect((await messagesIn(deal))[0]).toMatchObject({
    content: expect.stringMatching(/PayPal has begun to give it back/),
  })
})

test.each([
  ['payPalOffered', 'COMPLETED', { state: 'accepted_with_paypal', sold: true }, 'taken'],
  ['toBePaid', 'COMPLETED', { state: 'accepted_with_paypal', sold: true }, 'taken'],
  ['toBePaid', 'PARTIALLY_REFUNDED', { state: 'accepted_with_paypal', sold: true }, 'taken'],
  ['toBePaid', 'DECLINED', { state: 'pay_via_paypal', sold: false }, 'with the buyer'],
] as const)(
  'at "%s" a deal waits at its price for the payment that PayPal examines, until it is %s',
  async (stage, end, chat, place) => {
    const deal = await (await newDeal()).reach(stage)
    onTestFinished(() => void Object.assign(payPal.faults, { captureStatus: 'COMPLETED', lostAnswers: 0 }))
    payPal.faults.captureStatus = 'PENDING'
    if (stage === 'toBePaid') await submitPage(await checkOut(deal))
    await expect(
      stage === 'toBePaid' ? deal.byBuyer('buyer_pay_with_paypal') : deal.bySeller('sellerAcceptOffer_v2'),
    ).rejects.toMatchObject({ message: expect.stringContaining('PayPal has not confirmed the payment yet') })
    for (const press of [
      () => deal.byBuyer('buyer_propose_paypal_offer', { price: 1 }),
      () => deal.bySeller('sellerQuickBuy_v2'),
    ])
      await expect(press()).rejects.toMatchObject({ message: 'unexpected_topic_state' })
    for (const fault of [{}, { lostAnswers: 1 }, { lostAnswers: 0, hidesBy: 404 }, { hidesBy: 0 }]) {
      Object.assign(payPal.faults, fault)
      await lookAgain()
    }
    const removal = { product_typeless_id: deal.listing._id, reason: 'keep', remark: {} } as const
    for (const press of [
      () => deal.seller.call('tolvane:sellitem_edit_item', editOf(deal)),
      () => deal.seller.call('tolvane:removeListedProduct_v2', removal),
    ])
      await expect(press()).rejects.toThrow('cannot be changed')
    expect(await chatOf(deal)).toMatchObject({
      state: 'pay_via_paypal',
      has_paypal_order: true,
      counterValue: PRICE,
    })

    // A seller could hold back a payment that PayPal has taken without a deal.
    await deal.seller.call('tolvane:block_user', { tolvane_user_typed_id: deal.buyer.reference.id })
    const before = await unreadBy(deal)
    const [order] = await backend.services.database.query<Order>(sql`
      update paypal_order set created_at = created_at - interval '5 days'
      where product_id = ${deal.listing._id} and state = 'approved' returning *`)
    payPal.faults.captureStatus = end
    await lookAgain()
    const sold_at = chat.sold ? { sold_at: order?.created_at } : {}
    expect(await chatOf(deal)).toMatchObject({ ...chat, ...sold_at, has_paypal_order: chat.sold })
    const once = before.map((count) => Number(count) + 1)
    expect(await unreadBy(deal)).toEqual(once)
    await expect.poll(() => moneyOf(deal)).toBe(place)
    // Nobody hears that money which was never taken does not come back.
    await lookAgain()
    expect(await unreadBy(deal)).toEqual(once)
  },
)

function editOf({ listing }: TestDeal): ListingEdit {
  const { _id: item_id, name: item_name, category } = listing
  const picture = { image_asset_name: 'bench.jpg', video_asset_name: null, image_width: 4, image_height: 4 }
  return {
    version: '2',
    item_id,
    item_name,
    item_description: '',
    item_currency_code: 'GBP',
    item_price: 50,
    item_category_id: typeless(category.id),
    item_assets: [picture],
  }
}

const shutDown = ({ listing }: TestDeal) =>
  backend.services.transaction(({ records }) => records.update(listing, { is_shutdown: true }))

test('the examined payment for a listing that is shut down makes no deal, and both read how it goes back', async () => {
  const deal = await (await newDeal()).reach('payPalOffered')
  onTestFinished(() => void Object.assign(payPal.faults, { captureStatus: 'COMPLETED' }))
  payPal.faults.captureStatus = 'PENDING'
  await expect(deal.bySeller('sellerAcceptOffer_v2')).rejects.toThrow('not confirmed')
  await shutDown(deal)
  payPal.faults.captureStatus = 'COMPLETED'
  payPal.faults.onTheWay = ['PENDING', 'PENDING', 'PENDING', 'PENDING']
  for (let look = 0; look < 4; look++) await lookAgain()
  expect(await chatOf(deal)).toMatchObject({ state: 'state_product_removed', sold: false })
  expect(await moneyOf(deal)).toBe('refunded')
  const news = (await messagesIn(deal)).slice(0, 3).map(({ type, content }) => `${type} ${content}`)
  expect(news).toEqual([
    expect.stringContaining('has given it back to the buyer'),
    expect.stringContaining('Please do not pay again until it is there'),
    expect.stringContaining('system:auto_settlement'),
  ])
})

test.each([false, true])(
  'an examined payment makes its own deal when the same buyer has bought one in cash (called off: %s)',
  async (isCalledOff) => {
    const inCash = await (await newDeal({ inventory_state: 'quantity', inventory: 5 })).reach('agreed')
    const deal = await new TestDeal(inCash.listing, inCash.seller, await personOn(backend)).reach('paid')
    await backend.services.transaction((context) =>
      adoptDeals(context, { from: inCash.buyer.id, to: deal.buyer.id }),
    )
    await deal.byBuyer('cancel_deal')
    await backend.services.backgroundDone()
    onTestFinished(() => void Object.assign(payPal.faults, { captureStatus: 'COMPLETED' }))
    payPal.faults.captureStatus = 'PENDING'
    await expect(deal.reach('paid')).rejects.toThrow('not confirmed')
    if (isCalledOff) await inCash.relist()
    payPal.faults.captureStatus = 'COMPLETED'
    // The clock may come to either chat first.
    await withDeal(backend.services, inCash.topicId ?? '', hearFromPayPal)
    await lookAgain()
    expect(await chatOf(deal)).toMatchObject({ state: 'accepted_with_paypal', sold: true })
    expect(await moneyOf(deal)).toBe('taken')
    const [other] = await deal.seller.query('topic', { _id: inCash.topicId ?? '' })
    expect(other?.sold).toBe(!isCalledOff)
  },
)

test.each([
  ['payPalOffered', 'agreed'],
  ['paid', 'payPalOffered'],
] as const)(
  'no login joins the chats of two agreed deals, one of which PayPal examines: %s, and the visitor’s %s',
  async (stage, visitorsStage) => {
    onTestFinished(() => void Object.assign(payPal.faults, { captureStatus: 'COMPLETED' }))
    const deal = await (await newDeal({ inventory_state: 'quantity', inventory: 5 })).reach(stage)
    const another = await new TestDeal(deal.listing, deal.seller, await personOn(backend)).reach(
      visitorsStage,
    )
    payPal.faults.captureStatus = 'PENDING'
    const examined = stage === 'paid' ? another : deal
    await expect(examined.bySeller('sellerAcceptOffer_v2')).rejects.toThrow('not confirmed')
    await backend.services.transaction((context) =>
      adoptDeals(context, { from: another.buyer.id, to: deal.buyer.id }),
    )
    payPal.faults.captureStatus = 'COMPLETED'
    await lookAgain()
    for (const { topicId = '' } of [deal, another])
      expect(await deal.seller.query('topic', { _id: topicId })).toMatchObject([{ sold: true }])
  },
)

test('of money that stays with the seller without a deal both hear at once, and again when it is back', async () => {
  const deal = await (await newDeal()).reach('payPalOffered')
  const told = operatorsLog(deal)
  payPal.faults.refusals = { refund: 'REFUND_FAILED_INSUFFICIENT_FUNDS' }
  payPal.faults.captureStatus = 'PENDING'
  await expect(deal.bySeller('sellerAcceptOffer_v2')).rejects.toThrow('not confirmed')
  await shutDown(deal)
  payPal.faults.captureStatus = 'COMPLETED'
  const newest = async () => (await messagesIn(deal))[0]?.content
  for (let look = 0; look < 3; look++) await lookAgain()
  expect(await newest()).toContain(
    'asked again every day. Until it is back, please pay and hand over nothing',
  )
  expect(told()).toEqual([expect.stringContaining('£30')])

  payPal.faults.refusals = {}
  await lookAgain()
  expect(await newest()).toContain('has given it back to the buyer')
})

test('an examined payment that the seller hides from the marketplace makes its deal all the same', async () => {
  const deal = await (await newDeal()).reach('payPalOffered')
  onTestFinished(() => void Object.assign(payPal.faults, { captureStatus: 'COMPLETED', hidesBy: 0 }))
  payPal.faults.captureStatus = 'PENDING'
  await expect(deal.bySeller('sellerAcceptOffer_v2')).rejects.toThrow('not confirmed')
  Object.assign(payPal.faults, { captureStatus: 'COMPLETED', hidesBy: 403 })
  await lookAgain()
  expect(await chatOf(deal)).toMatchObject({ state: 'accepted_with_paypal', sold: true })
})

test('what a seller takes by hand at PayPal belongs to the deal, or goes back', async () => {
  for (const [step, place] of [
    ['sellerAcceptOffer_v2', 'taken'],
    ['seller_reject_paypal_offer', 'refunded'],
  ] as const) {
    const deal = await (await newDeal()).reach('payPalOffered')
    const order = payPal.orders.get(`${(await orderOf(deal))?.id}`)
    Object.assign(order ?? {}, { place: 'taken', captured: 'COMPLETED' })
    await deal.bySeller(step)
    await lookAgain()
    expect(await moneyOf(deal)).toBe(place)
    expect(await chatOf(deal)).toMatchObject({ sold: place === 'taken' })
  }
})

test.each<[StepName[], string]>([
  [['seller_reject_paypal_offer'], 'with the buyer'],
  [['sellerAcceptOffer_v2', 'cancel_deal'], 'refunded'],
])('a part that a seller has taken by hand goes back with the rest, after %j', async (steps, place) => {
  const deal = await (await newDeal()).reach('payPalOffered')
  const order = payPal.orders.get(`${(await orderOf(deal))?.id}`)
  Object.assign(order ?? {}, { partByHand: 'COMPLETED' })
  for (const step of steps) await deal.bySeller(step)
  await lookAgain()
  expect(order).toMatchObject({ place, partByHand: 'REFUNDED' })
  expect((await messagesIn(deal))[0]?.content).toContain('has given it back to the buyer')
})

test('what a seller has taken by hand goes back also if PayPal lists it late, and nobody pays again before', async () => {
  const deal = await (await newDeal()).reach('payPalOffered')
  operatorsLog(deal)
  const order = payPal.orders.get(`${(await orderOf(deal))?.id}`)
  Object.assign(order ?? {}, { place: 'taken' })
  await deal.byBuyer('buyerCancelOffer_v2')
  await expect(deal.approveOrder()).rejects.toThrow('not given back an earlier payment')
  Object.assign(order ?? {}, { captured: 'COMPLETED' })
  await lookAgain()
  expect(await moneyOf(deal)).toBe('refunded')
})

test('a part that a seller has taken by hand makes no deal at the whole price', async () => {
  const deal = await (await newDeal()).reach('payPalOffered')
  operatorsLog(deal)
  const order = payPal.orders.get(`${(await orderOf(deal))?.id}`)
  Object.assign(order ?? {}, { partByHand: 'COMPLETED' })
  payPal.faults.refusals = { capture: 'MAX_CAPTURE_AMOUNT_EXCEEDED' }
  await expect(deal.bySeller('sellerAcceptOffer_v2')).rejects.toMatchObject({ code: 20103 })
  await lookAgain()
  expect(order).toMatchObject({ place: 'with the buyer', partByHand: 'REFUNDED' })
})

test('whoever agrees on cash has nothing reserved besides, for an offer that came too late', async () => {
  const deal = await (await newDeal({ inventory_state: 'ever_green' })).reach('offered')
  await linkPayPal(deal.seller)
  const paypal_order_url = await deal.approveOrder()
  await deal.buyer.call('tolvane:verify_order_by_url', { paypal_order_url })
  operatorsLog(deal)
  payPal.faults.refusals = { void: 'PREVIOUS_REQUEST_IN_PROGRESS' }
  for (const step of ['sellerAcceptOffer_v2', 'sellerRejectAndQuickBuy_v2'] as const)
    await expect(deal.bySeller(step)).rejects.toThrow('not given back an earlier payment')
  expect(await moneyOf(deal)).toBe('reserved')
  payPal.faults.refusals = {}
  await deal.bySeller('sellerAcceptOffer_v2')
  expect(await moneyOf(deal)).toBe('with the buyer')
})

test('whoever takes back an offer while PayPal does not answer hears to pay nothing else, until the money is free', async () => {
  const deal = await (await newDeal()).reach('payPalOffered')
  onTestFinished(() => void Object.assign(payPal.faults, { lostAnswers: 0 }))
  payPal.faults.lostAnswers = 1
  await deal.byBuyer('buyerCancelOffer_v2')
  await backend.services.backgroundDone()
  payPal.faults.lostAnswers = 0
  for (let look = 0; look < 3; look++) await lookAgain()
  expect((await messagesIn(deal)).map(({ content }) => content).slice(0, 3)).toEqual([
    expect.stringContaining('has given it back to the buyer'),
    expect.stringContaining('has yet to let go of it. Until then, please pay nothing else'),
    `${PRICE}`,
  ])
})

test('what a seller keeps the marketplace from letting go is told at once, and asked for until nothing is reserved', async () => {
  const deal = await (await newDeal()).reach('payPalOffered')
  const told = operatorsLog(deal)
  const order = payPal.orders.get(`${(await orderOf(deal))?.id}`)
  // A payment that was declined has taken nothing, and lets nothing go.
  Object.assign(order ?? {}, { partByHand: 'REFUNDED', captured: 'DECLINED' })
  payPal.faults.refusals = { void: 'PERMISSION_DENIED' }
  await deal.byBuyer('buyerCancelOffer_v2')
  const newest = async () => (await messagesIn(deal))[0]?.content
  for (let day = 0; day < 3; day++) await lookAgain()
  expect(await newest()).toContain('PayPal still holds it. It is asked again every day')
  expect(told()).toEqual([expect.stringContaining('£30')])
  payPal.faults.refusals = {}
  await lookAgain()
  expect(await newest()).toContain('has given it back to the buyer')
  expect(await moneyOf(deal)).toBe('with the buyer')
})

test.each<[string, (deal: TestDeal) => Promise<unknown>]>([
  [
    'accepts for another account',
    async (deal) => {
      await linkPayPal(deal.seller)
      await expect(deal.bySeller('sellerAcceptOffer_v2')).rejects.toMatchObject({ code: 20103 })
    },
  ],
  ['waits for a higher offer', async () => {}],
])('nobody pays again for what a seller has taken by hand, who then %s', async (_, goesOn) => {
  const deal = await (await newDeal()).reach('payPalOffered')
  operatorsLog(deal)
  const order = payPal.orders.get(`${(await orderOf(deal))?.id}`)
  Object.assign(order ?? {}, { place: 'taken', captured: 'COMPLETED' })
  payPal.faults.refusals = { refund: 'REFUND_FAILED_INSUFFICIENT_FUNDS' }
  await goesOn(deal)
  const payMore = () => deal.approveOrder({ price: 40 })
  await expect(payMore()).rejects.toThrow('not given back an earlier payment')
  expect((await messagesIn(deal))[0]?.content).toContain('PayPal does not give it back')
  payPal.faults.refusals = {}
  await lookAgain()
  expect(await payMore()).toContain('pay?token=')
})

test('a buyer hears of money that was taken by hand for an offer which was never sent', async () => {
  const deal = await newDeal()
  await linkPayPal(deal.seller)
  const paypal_order_url = await deal.approveOrder()
  await deal.buyer.call('tolvane:verify_order_by_url', { paypal_order_url })
  Object.assign(payPal.orders.get(`${(await orderOf(deal))?.id}`) ?? {}, {
    place: 'taken',
    captured: 'COMPLETED',
  })
  await lookAgain()
  const { chat_feeds } = await deal.buyer.call('tolvane:fetch_chat_feeds', { updated_at_in_ms: null })
  expect(JSON.stringify(chat_feeds)).toContain('has given it back to the buyer')
})

test('a payment whose answer is lost makes its deal as soon as PayPal tells of it', async () => {
  const deal = await (await newDeal()).reach('payPalOffered')
  onTestFinished(() => void Object.assign(payPal.faults, { lostAnswers: 0 }))
  payPal.faults.lostAnswers = 1
  await expect(deal.bySeller('sellerAcceptOffer_v2')).rejects.toThrow('not confirmed')
  await expect(deal.bySeller('cancel_deal')).rejects.toThrow('unexpected_topic_state')
  await backend.services.backgroundDone()
  payPal.faults.lostAnswers = 0
  await lookAgain()
  expect(await chatOf(deal)).toMatchObject({ sold: true, state: 'accepted_with_paypal' })
  expect(await moneyOf(deal)).toBe('taken')
})

test('a seller whose account stops the money when it is to be reserved hears so, and nobody pays again before', async () => {
  const deal = await (await newDeal()).reach('toBePaid')
  onTestFinished(() => void Object.assign(payPal.faults, { refusals: {} }))
  payPal.faults.refusals = { authorize: 'TRANSACTION_RECEIVING_LIMIT_EXCEEDED' }
  await submitPage(await checkOut(deal))
  await expect(deal.byBuyer('buyer_pay_with_paypal')).rejects.toMatchObject({ code: 20103 })
  expect((await messagesIn(deal))[0]?.message_data?.capture_error?.issue).toBe('PAYEE_ACCOUNT_NOT_VERIFIED')
  await expect(checkOut(deal)).rejects.toMatchObject({ message: expect.stringContaining('ask them to link') })
})

test('a deal that is to end waits for its money, and until then nobody can do anything else', async () => {
  const deal = await (await newDeal()).reach('paid')
  payPal.faults.onTheWay = ['PENDING', 'PENDING', 'FAILED']
  // The seller has begun to give it back on PayPal's own site.
  const order = payPal.orders.get(`${(await orderOf(deal))?.id}`)
  order?.refunds.push({ id: 'by hand', status: 'PENDING', amount: order.amount })
  await deal.byBuyer('cancel_deal')
  for (const step of ['seller_exchanged_in_person', 'reject_cancel_deal', 'accept_cancel_deal'] as const)
    await expect(deal.bySeller(step)).rejects.toMatchObject({ message: 'unexpected_topic_state' })
  await backend.services.backgroundDone()
  expect(await chatOf(deal)).toMatchObject({ sold: true, has_paypal_order: false })
  Object.assign(order?.refunds[0] ?? {}, { status: 'FAILED' })
  for (const hidesBy of [0, 404, 0, 0]) {
    payPal.faults.hidesBy = hidesBy
    await lookAgain()
  }
  expect(await chatOf(deal)).toMatchObject({ state: 'state_listing', sold: false })
  expect(await moneyOf(deal)).toBe('refunded')
  expect((await typesIn(deal)).slice(0, 2)).toEqual(['normal', 'system:cancel_deal'])
})

test('money that has come back in two parts is back, whatever the pence', async () => {
  const deal = await (await newDeal()).reach('payPalOffered')
  const id = `${(await orderOf(deal))?.id}`
  const amount = (value: string) => ({ currency_code: 'GBP', value })
  Object.assign(payPal.orders.get(id) ?? {}, { amount: amount('49.99') })
  await deal.bySeller('sellerAcceptOffer_v2')
  payPal.orders.get(id)?.refunds.push({ id: 'by hand', status: 'COMPLETED', amount: amount('20.00') })
  await deal.byBuyer('cancel_deal')
  await backend.services.backgroundDone()
  expect(await chatOf(deal)).toMatchObject({ state: 'state_listing', sold: false })
})

test('a refund counts only for what it brings, whatever a seller has begun to give back by hand', async () => {
  const deal = await (await newDeal()).reach('paid')
  const order = payPal.orders.get(`${(await orderOf(deal))?.id}`)
  const byHand = { id: 'by hand', status: 'PENDING', amount: { currency_code: 'GBP', value: '29.00' } }
  order?.refunds.push(byHand)
  await deal.byBuyer('cancel_deal')
  await backend.services.backgroundDone()
  expect(await chatOf(deal)).toMatchObject({ sold: true, has_paypal_order: false })
  // It was drawn on an empty bank account.
  byHand.status = 'FAILED'
  await lookAgain()
  expect(await chatOf(deal)).toMatchObject({ state: 'state_listing', sold: false })
  expect(order?.refunds.map(({ amount }) => amount.value)).toEqual(['29.00', '1.00', '29.00'])
})

test('an answer of PayPal that comes late does nothing to the next offer', async () => {
  const deal = await (await newDeal()).reach('paid')
  payPal.faults.onTheWay = ['PENDING', 'PENDING']
  await deal.byBuyer('cancel_deal')
  await backend.services.backgroundDone()
  payPal.duringNextLook(async () => {
    await lookAgain()
    await deal.approveOrder({ price: 1 })
    await deal.byBuyer('buyer_propose_paypal_offer', { price: 1 })
  })
  await lookAgain()
  expect(await chatOf(deal)).toMatchObject({ state: 'buyer_offering_paypal', sold: false })
  expect(await moneyOf(deal)).toBe('reserved')
})

/** Lets the time pass after which a deal ends by itself. */
const waitInVain = ({ topicId }: TestDeal) =>
  backend.services.database.query(sql`update deal_clock set due_at = now() where topic_id = ${topicId}`)

const REFUSED = { refusals: { refund: 'REFUND_FAILED_INSUFFICIENT_FUNDS' } }

test.each<[Stage, StepName[], Partial<typeof payPal.faults>]>([
  ['paid', ['cancel_deal'], REFUSED],
  ['paid', ['cancel_deal'], { onTheWay: Array(5).fill('FAILED') }],
  ['paid', [], REFUSED],
  // The seller has withdrawn the marketplace's permission.
  ['paidForShipping', [], { ...REFUSED, hidesBy: 403 }],
  ['paidForShipping', ['request_cancel_deal', 'accept_cancel_deal'], REFUSED],
  ['paidAndReceived', ['cancel_deal', 'accept_cancel_deal'], REFUSED],
])(
  'at "%s" after %j a deal ends even if PayPal does not give the money back, which is asked for daily',
  async (stage, steps, faults) => {
    const deal = await (await newDeal()).reach(stage)
    const told = operatorsLog(deal)
    onTestFinished(() => void Object.assign(payPal.faults, { hidesBy: 0 }))
    Object.assign(payPal.faults, faults)
    for (const [index, step] of steps.entries()) await (index ? deal.bySeller : deal.byBuyer)(step)
    if (steps.length === 0) await waitInVain(deal)
    for (let minute = 0; minute < 4; minute++) await lookAgain()
    expect(await chatOf(deal)).toMatchObject({ state: 'state_listing', sold: false })
    expect(await moneyOf(deal)).toMatch(/^taken/)
    expect(told()).toEqual([expect.stringMatching(/open a case there\. It is asked again every day/)])
    expect((await typesIn(deal))[0]).toBe('normal')

    Object.assign(payPal.faults, { refusals: {}, hidesBy: 0 })
    await lookAgain()
    expect(await moneyOf(deal)).toBe('refunded')
    expect((await messagesIn(deal))[0]?.content).toContain('has given it back to the buyer')
  },
)

test('what a swindler who is gone does not give back is asked for daily, and each buyer is told once', async () => {
  const first = await (await newDeal()).reach('paidForShipping')
  const { seller } = first
  const second = new TestDeal(await listingOn(backend, seller), seller, await personOn(backend))
  const deals = [first, await second.reach('paidForShipping')]
  const told = deals.map(operatorsLog)
  payPal.faults.refusals = { refund: 'REFUND_FAILED_INSUFFICIENT_FUNDS' }
  await seller.call('tolvane:confirm_close_account')
  for (let day = 0; day < 4; day++) await lookAgain()
  for (const deal of deals) {
    expect((await typesIn(deal)).slice(0, 3)).toEqual([
      'normal',
      'system:auto_settlement',
      'system:seller_pay_with_paypal_shipping',
    ])
    expect(await chatOf(deal)).toMatchObject({ sold: false })
  }
  expect(told.map((lines) => lines().length)).toEqual([1, 1])

  payPal.faults.refusals = {}
  await lookAgain()
  for (const deal of deals) {
    expect((await messagesIn(deal))[0]?.content).toContain('has given it back to the buyer')
    expect(await moneyOf(deal)).toBe('refunded')
  }
})

test('money that PayPal refuses to give back on the last day is asked for daily from then on', async () => {
  const deal = await (await newDeal()).reach('paid')
  operatorsLog(deal)
  payPal.faults.refusals = { refund: 'REFUND_FAILED_INSUFFICIENT_FUNDS' }
  const sold_at = new Date(Date.now() - 27 * 86_400_000)
  await backend.services.transaction(async ({ records }) =>
    records.update({ recordType: 'topic', _id: `${deal.topicId}` }, { sold_at }),
  )
  await backend.services.database.query(
    sql`update paypal_order set created_at = ${sold_at} where product_id = ${deal.listing._id}`,
  )
  await deal.bySeller('seller_exchanged_in_person')
  for (let day = 0; day < 3; day++) await lookAgain()
  expect(await chatOf(deal)).toMatchObject({ state: 'state_listing', sold: false })
  payPal.faults.refusals = {}
  await lookAgain()
  expect(await moneyOf(deal)).toBe('refunded')
})

test('what a buyer approves just after their order has ended is given back', async () => {
  const deal = await newDeal()
  await linkPayPal(deal.seller)
  const { approve_url = '' } = await deal.buyer.call('tolvane:buyer_create_paypal_order', {
    product_typeless_id: deal.listing._id,
    counter_value: PRICE,
    transaction_method: 'face_to_face',
  })
  payPal.duringNextLook(async () => {
    await deal.removeListing()
    await expect.poll(async () => (await orderOf(deal))?.due_at).toBeNull()
    await submitPage(approve_url)
  })
  await deal.buyer.call('tolvane:verify_order_by_url', { paypal_order_url: approve_url })
  await settlePayments(backend.services)
  await expect.poll(() => moneyOf(deal)).toBe('with the buyer')
})

test('what PayPal reserves too late to answer, for an order that has ended meanwhile, is let go', async () => {
  const deal = await newDeal()
  await linkPayPal(deal.seller)
  const paypal_order_url = await deal.approveOrder()
  onTestFinished(() => void Object.assign(payPal.faults, { lostAnswers: 0 }))
  payPal.faults.lostAnswers = 1
  const coming = deal.buyer.call('tolvane:verify_order_by_url', { paypal_order_url })
  await expect(coming).rejects.toThrow('does not answer')
  payPal.faults.lostAnswers = 0
  const order = payPal.orders.get(`${(await orderOf(deal))?.id}`)
  Object.assign(order ?? {}, { place: 'with the buyer' })
  await deal.removeListing()
  await backend.services.backgroundDone()
  Object.assign(order ?? {}, { place: 'reserved' })
  await lookAgain()
  expect(await moneyOf(deal)).toBe('with the buyer')
})

test('amounts have the decimals of their currency, and one that PayPal does not take is told at once', async () => {
  const inYen = await (await newDeal({ currency: 'JPY', name: '自転車'.repeat(50) })).reach('paid')
  const [chat] = await inYen.buyer.query('topic', { _id: inYen.topicId ?? '' })
  expect(chat?.paypal_order_status?.payment).toMatchObject({
    total: { currency_code: 'JPY', value: '30' },
    platform_fee: { value: '3' },
  })
  const refusals = [
    ['VND', 30, 'PayPal does not take VND'],
    ['HUF', 30.5, 'PayPal cannot take exactly 30.5 HUF'],
  ] as const
  for (const [currency, price, sentence] of refusals) {
    const deal = await newDeal({ currency })
    await linkPayPal(deal.seller)
    await expect(deal.approveOrder({ price })).rejects.toMatchObject({
      message: expect.stringContaining(sentence),
    })
  }
})

test('while PayPal takes the money, nobody ends what it is for, and whatever a seller does, the buyer hears that it is sold', async () => {
  const deal = await (await newDeal()).reach('payPalOffered')
  const { seller, buyer, listing } = deal
  const phone = await buyer.subscribe()
  await buyer.post('client', { operation: 'register_device', token: 'events:1', platform: 'ios' })
  const other = await new TestDeal(listing, seller, await personOn(backend)).reach('offered')
  payPal.faults.captureStatus = 'PENDING'
  const accept_system_message_id = randomUUID()
  const meanwhile = async () => {
    payPal.faults.captureStatus = 'COMPLETED'
    await writingAbout(listing, other.buyer.id)(seller, 'Hi', accept_system_message_id)
    await seller.call('tolvane:paypal_disconnect')
    await seller.call('tolvane:block_user', { tolvane_user_typed_id: buyer.reference.id })
    return Promise.allSettled([
      deal.bySeller('seller_reject_paypal_offer'),
      deal.byBuyer('buyerCancelOffer_v2'),
      other.bySeller('sellerAcceptOffer_v2'),
      deal.removeListing(),
    ])
  }
  const outcomes = new Promise((resolve) => {
    payPal.duringNextLook(async () => resolve(await meanwhile()))
  })
  const request = stepRequest('sellerAcceptOffer_v2', listing._id, deal.topicId)
  await seller.post('fn', {
    name: 'tolvane:sellerAcceptOffer_v2',
    args: [{ ...request, accept_system_message_id }],
  })
  const refused = { reason: { message: expect.stringContaining('has yet to confirm a payment') } }
  expect(await outcomes).toMatchObject([refused, refused, refused, refused])
  expect(await chatOf(deal)).toMatchObject({ sold: true, state: 'accepted_with_paypal' })
  expect(await moneyOf(deal)).toBe('taken')
  await expect
    .poll(() => phone.notifications.map(({ alert }) => alert))
    .toContainEqual(expect.stringContaining('PayPal holds the money'))
  await phone.close()
})
