import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import type { Product } from '../../contract/listings/listingRecords'
import { linkPayPal, PRICE, type Stage, submitPage, TestDeal } from '../../testing/deals'
import { listingOn, personOn } from '../../testing/ownShop'
import { openPayPal } from '../../testing/payPalDouble'
import type { Person } from '../../testing/people'
import { startTestBackend } from '../../testing/testBackend'
import { sql } from '../database/sql'
import { attendToWaitingDeals } from '../deals/timeouts'
import type { StepName } from '../deals/transitions'
import type { Backend } from '../startBackend'
import type { Order } from './orderRows'
import { countStuckPayments, settlePayments } from './payments'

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

const moneyOf = async (deal: TestDeal) => payPal.moneyOf((await orderOf(deal))?.id ?? '')

test.each<[Stage, StepName[], string]>([
  ['payPalOffered', [], 'reserved'],
  ['payPalOffered', ['seller_reject_paypal_offer'], 'with the buyer'],
  ['paid', [], 'taken'],
  ['paid', ['cancel_deal'], 'refunded'],
  ['paidAndReceived', [], 'taken and paid out'],
  ['paidAndReceived', ['cancel_deal', 'accept_cancel_deal'], 'refunded'],
  ['paidForShipping', [], 'taken and paid out'],
])('at the stage "%s" and after %j the money is %s', async (stage, steps, place) => {
  const deal = await (await newDeal()).reach(stage)
  for (const [index, step] of steps.entries()) await (index ? deal.byBuyer : deal.bySeller)(step)
  await expect.poll(() => moneyOf(deal)).toBe(place)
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
  // As the crash of a call leaves it that had begun to take the money.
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
  const chat_typed_id = `topic/${deal.topicId}` as const
  const { messages } = await deal.seller.call('tolvane:chatFetchMessages', { chat_typed_id, limit: 1 })
  expect(messages[0]?.message_data?.capture_error?.issue).toBe('PAYEE_ACCOUNT_NOT_VERIFIED')
  // Nobody is asked to pay until the seller has seen to it.
  await expect(checkOut(deal)).rejects.toMatchObject({ message: expect.stringContaining('ask them to link') })

  payPal.account.primary_email_confirmed = false
  const { action_url } = await deal.buyer.call('tolvane:paypal_connect')
  await submitPage(action_url)
  expect(await deal.buyer.call('tolvane:paypal_verify_by_tracking_id')).toMatchObject({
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

async function lookAgain() {
  const { services } = backend
  await services.database.query(sql`
    update paypal_order set due_at = case when due_at is not null then now() end,
      awaited_at = case when awaited_at is not null then now() end`)
  await settlePayments(services)
  await attendToWaitingDeals(services)
}

/** Until the test is over PayPal may refuse things. Answers the lines about this deal. */
function operatorsLog({ topicId }: TestDeal) {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  onTestFinished(() => {
    log.mockRestore()
    payPal.faults.refusals = {}
  })
  return () =>
    log.mock.calls.map(([line]) => `${line}`).filter((line) => line.includes(`open/topic/${topicId}`))
}

const typesIn = async ({ seller, topicId }: TestDeal) => {
  const chat_typed_id = `topic/${topicId}` as const
  return (await seller.call('tolvane:chatFetchMessages', { chat_typed_id, limit: 20 })).messages.map(
    ({ type }) => type,
  )
}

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
  expect(told()).toEqual([expect.stringContaining('30.00 GBP')])
})

test.each([
  ['payPalOffered', 'COMPLETED', { state: 'accepted_with_paypal', sold: true }, 'taken'],
  ['toBePaid', 'COMPLETED', { state: 'accepted_with_paypal', sold: true }, 'taken'],
  ['toBePaid', 'DECLINED', { state: 'pay_via_paypal', sold: false }, 'with the buyer'],
] as const)(
  'at "%s" a deal waits for the payment that PayPal examines, until it is %s',
  async (stage, end, chat, place) => {
    const deal = await (await newDeal()).reach(stage)
    onTestFinished(() => void Object.assign(payPal.faults, { captureStatus: 'COMPLETED' }))
    payPal.faults.captureStatus = 'PENDING'
    const pay = async () => {
      if (stage === 'payPalOffered') return deal.bySeller('sellerAcceptOffer_v2')
      await submitPage(await checkOut(deal))
      return deal.byBuyer('buyer_pay_with_paypal')
    }
    const examined = { message: expect.stringContaining('PayPal is still examining the payment') }
    for (let press = 0; press < 2; press++) await expect(pay()).rejects.toMatchObject(examined)
    await lookAgain()
    expect(await chatOf(deal)).toMatchObject({ sold: false, has_paypal_order: true })
    payPal.faults.captureStatus = end
    await lookAgain()
    expect(await chatOf(deal)).toMatchObject({ ...chat, has_paypal_order: chat.sold })
    expect(await moneyOf(deal)).toBe(place)
    const orders = await backend.services.database.query(
      sql`select from paypal_order where product_id = ${deal.listing._id}`,
    )
    expect(orders).toHaveLength(1)
  },
)

test('a deal ends when its money is back, and until then nothing else happens to it', async () => {
  const deal = await (await newDeal()).reach('paid')
  const returning = { message: expect.stringContaining('PayPal is giving the money back') }
  payPal.faults.onTheWay = ['PENDING', 'PENDING', 'FAILED']
  await expect(deal.bySeller('cancel_deal')).rejects.toMatchObject(returning)
  await expect(deal.byBuyer('buyer_exchanged_in_person')).rejects.toMatchObject(returning)
  await lookAgain()
  expect(payPal.faults.onTheWay).toEqual([])
  expect(await chatOf(deal)).toMatchObject({ state: 'accepted_with_paypal', sold: true })
  await lookAgain()
  expect(await chatOf(deal)).toMatchObject({ state: 'state_listing', sold: false })
  expect([await moneyOf(deal), (await typesIn(deal))[0]]).toEqual(['refunded', 'system:auto_settlement'])
})

test('a refund that PayPal refuses for good leaves the deal as it is, whoever asks', async () => {
  const deal = await (await newDeal()).reach('paid')
  const told = operatorsLog(deal)
  const stands = async () => {
    const transaction_id = (await orderOf(deal))?.capture_id
    expect(await chatOf(deal)).toMatchObject({
      state: 'accepted_with_paypal',
      sold: true,
      paypal_order_status: { transaction_id },
    })
    expect(await moneyOf(deal)).toBe('taken')
  }
  payPal.faults.refusals = { refund: 'REFUND_FAILED_INSUFFICIENT_FUNDS' }
  await expect(deal.bySeller('cancel_deal')).rejects.toMatchObject({
    message: expect.stringContaining('PayPal does not give this payment back'),
  })
  await stands()

  expect(told()).toHaveLength(1)
  await backend.services.database.query(
    sql`update deal_clock set due_at = now() where topic_id = ${deal.topicId}`,
  )
  for (let minute = 0; minute < 3; minute++) await lookAgain()
  await stands()
  expect(told()).toEqual(Array(2).fill(expect.stringContaining('30.00 GBP')))

  payPal.faults.refusals = {}
  await deal.byBuyer('cancel_deal')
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
