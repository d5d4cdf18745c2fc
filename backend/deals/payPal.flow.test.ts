import { expect, test } from 'vitest'
import { reference } from '../../contract/values'
import {
  emailPerson,
  linkSentTo,
  logInByEmail,
  ownAddress,
  ownNumber,
  PASSWORD,
} from '../../testing/accounts'
import { records, runSql } from '../../testing/backstage'
import {
  dealAt,
  linkPayPal,
  merchantIn,
  SHIPPING_FORM,
  type Stage,
  type StepTerms,
  stepRequest,
  submitPage,
  TestDeal,
} from '../../testing/deals'
import { minutesAgo } from '../../testing/market'
import { anonymousPerson, outboxOf, Person, refusal, registeredPerson } from '../../testing/people'
import { sellerWithForm, uploadPhoto } from '../../testing/selling'

const ordersOf = async ({ listing }: TestDeal) =>
  (
    await runSql<{
      state: string
    }>`select state from paypal_order where product_id = ${listing._id} order by created_at`
  ).map(({ state }) => state)

const checkOut = async ({ buyer, topicId = '' }: TestDeal) =>
  (await buyer.call('tolvane:buyer_retrieve_paypal_order_url', { topic_typeless_id: topicId })).approve_url ??
  ''

const isApproved = async ({ buyer }: TestDeal, paypal_order_url: string, as = buyer) =>
  (await as.call('tolvane:verify_order_by_url', { paypal_order_url })).approved

test('whose money is taken hears of it by mail and SMS, whatever is switched off, in no words of the seller', async () => {
  const [email, username] = [ownAddress(), ownNumber()]
  const deal = await dealAt('payPalOffered')
  const { id } = deal.buyer
  await records.update(
    { recordType: 'tolvane_user', _id: id },
    { email_verified: true, mobile_verified: true },
  )
  await records.update(
    { recordType: 'priv_user', _id: id },
    { email, username, remind_push_make_offer: false },
  )
  await deal.bySeller('sellerAcceptOffer_v2')
  const news = 'You have paid £30 by PayPal: PayPal holds the money'
  for (const address of [email, username])
    expect(await outboxOf(address)).toMatchObject([{ text: expect.stringMatching(`^${news}`) }])
})

test('an account is linked only for who began that in this session and was led back with its merchant id', async () => {
  const [seller, stranger] = await Promise.all([emailPerson(), registeredPerson()])
  const thief = new Person(await logInByEmail(seller.email))
  const { action_url } = await seller.call('tolvane:paypal_connect')
  const unfinished = {
    error: { code: 20101 },
    priv_user: expect.not.objectContaining({ paypal_email: 'a@example.com' }),
  }
  expect(await submitPage(action_url, { email: 'no address' })).toMatchObject({ status: 400 })
  expect(await seller.call('tolvane:paypal_verify_by_tracking_id')).not.toHaveProperty('error')

  const { leadsTo } = await submitPage(action_url, { email: 'a@example.com' })
  expect(await submitPage(action_url, { email: 'thief@example.com' })).toMatchObject({ status: 404 })
  const merchant = merchantIn(leadsTo)
  expect(await (await fetch(new URL(leadsTo ?? '', action_url))).text()).toContain(
    `tolvane://return_connect?merchantIdInPayPal=${merchant.merchant_id}`,
  )
  for (const other of [stranger, thief])
    expect(await other.call('tolvane:paypal_verify', merchant)).toMatchObject(unfinished)
  // Whoever has sent the page's address to somebody else learns no merchant id.
  expect(await seller.call('tolvane:paypal_verify', { merchant_id: 'M' })).toMatchObject(unfinished)
  expect(await seller.call('tolvane:paypal_verify_by_tracking_id')).toMatchObject({
    error: { code: 20101, message: expect.stringContaining('closed too early') },
    priv_user: unfinished.priv_user,
  })
  const { priv_user } = await seller.call('tolvane:paypal_verify', merchant)
  expect(priv_user).toMatchObject({ paypal_merchant_id: merchant.merchant_id, paypal_email: 'a@example.com' })

  // Each page links once, or its owner could cause a text message by every press.
  await linkPayPal(seller)
  expect(await seller.call('tolvane:paypal_verify', merchant)).toMatchObject(unfinished)

  const next = await seller.call('tolvane:paypal_connect')
  const finished = await submitPage(next.action_url, { email: 'b@example.com' })
  await seller.call('tolvane:paypal_disconnect')
  expect(await seller.call('tolvane:paypal_verify', merchantIn(finished.leadsTo))).toMatchObject(unfinished)
})

test('with shipping: the money goes at once, with fees, and the address reaches the seller', async () => {
  const deal = await dealAt('paidForShipping')
  const address = '1 Mill Lane, Leeds LS1 1AA'
  expect(await ordersOf(deal)).toEqual(['paid'])
  expect((await deal.storedChat()).paypal_order_status).toMatchObject({
    payment: {
      total: { currency_code: 'GBP', value: '30.00' },
      paypal_fee: { value: '0.90' },
      platform_fee: { value: '3.00' },
      net_amount: { value: '26.10' },
    },
    shipping_info: { name: SHIPPING_FORM.name, address },
  })
  await expect(deal.byBuyer('cancel_deal')).rejects.toMatchObject({ message: 'unexpected_topic_state' })
  await deal.bySeller('seller_shipped')
  await deal.bySeller('seller_shipped_rate')
  await deal.byBuyer('buyer_received')
  await deal.byBuyer('buyerRate_v3')
  expect(await deal.messages()).toMatchObject([
    { type: 'system:paypal_offer_shipping', content: '30', message_data: { seller_connected: true } },
    { type: 'system:paypal_benefits', content: '10', message_data: { is_shipping: true } },
    {
      type: 'system:seller_pay_with_paypal_shipping',
      message_data: { shipping_address: `“${SHIPPING_FORM.name}, ${address}”` },
    },
    { type: 'system:seller_shipped' },
    { type: 'system:thanks_using_tolvane', content: '' },
    { type: 'system:buyer_received' },
    { type: 'system:rated', sender: deal.seller.reference },
    { type: 'system:rated', sender: deal.buyer.reference },
    { type: 'system:thanks_using_tolvane' },
  ])
  expect(await deal.storedChat()).toMatchObject({ state: 'state_ended' })
  expect(await deal.storedListing()).toMatchObject({ product_status: 14 })
})

test('in person: the money is held until the buyer confirms, and the flags wait for both', async () => {
  const deal = await dealAt('paid')
  await deal.bySeller('seller_exchanged_in_person')
  expect(await deal.storedChat()).toMatchObject({
    state: 'seller_exchanged_with_paypal',
    owner_confirm_exchanged: false,
  })
  expect(await ordersOf(deal)).toEqual(['held'])
  // What is paid already stays with its deal.
  await deal.seller.call('tolvane:paypal_disconnect')

  const request = stepRequest('buyer_exchanged_in_person', deal.listing._id, deal.topicId)
  const pressAt = (time: Date) =>
    deal.buyer.post('fn', {
      name: 'tolvane:buyer_exchanged_in_person',
      args: [{ ...request, pressed_at: time.toISOString() }],
    })
  await expect(pressAt(minutesAgo(2))).rejects.toThrow('took too long')
  await pressAt(new Date())
  // A phone that slept asks once more for the answer.
  await pressAt(minutesAgo(2))
  expect(await ordersOf(deal)).toEqual(['paid'])
  expect((await deal.messages()).slice(-2)).toMatchObject([
    { type: 'system:buyer_exchanged_in_person', message_data: { owner_confirm_exchanged: true } },
    { type: 'system:paypal_transferred', content: '30' },
  ])
  // The seller was still typing when the buyer confirmed.
  await deal.bySeller('seller_exchanged_rate')
  expect(await deal.storedChat()).toMatchObject({ state: 'both_confirm_exchanged', owner_rated: true })
  expect(await records.get('tolvane_user', deal.buyer.id)).toMatchObject({ thumbsUpCount: 1 })
})

test.each([
  ['buyer', 'buyer'],
  ['buyer', 'seller'],
  ['seller', 'buyer'],
  ['seller', 'seller'],
] as const)(
  'once the %s has confirmed, the %s cancels only with the other’s consent',
  async (first, asker) => {
    const deal = await dealAt('paid')
    const by = { buyer: deal.byBuyer, seller: deal.bySeller }
    await by[first](`${first}_exchanged_in_person`)
    const before = await ordersOf(deal)
    await by[asker]('cancel_deal')
    expect(await deal.storedChat()).toMatchObject({ state: `${asker}_requested_cancel_deal`, sold: true })
    expect(await ordersOf(deal)).toEqual(before)

    const { topics, products } = await by[asker === 'buyer' ? 'seller' : 'buyer']('accept_cancel_deal')
    expect(topics).toMatchObject([{ state: 'state_listing', sold: false, has_paypal_order: false }])
    expect(topics?.[0]).not.toHaveProperty('paypal_order_status')
    expect(products).toMatchObject([{ product_status: 1 }])
    expect(await ordersOf(deal)).toEqual(['refunded'])
    await expect.poll(async () => (await deal.messages()).at(-1)?.content).toContain('given it back')
  },
)

test.each<Stage>(['paid', 'shipped', 'paidAndReceived'])(
  'whoever puts back on sale what was paid by PayPal does not give the money back: %s',
  async (stage) => {
    const deal = await dealAt(stage)
    const before = await deal.story()
    await expect(deal.relist()).rejects.toMatchObject(refusal('TellThePerson'))
    expect(await deal.story()).toEqual(before)
  },
)

test('a stock is filled up while a parcel of it is on its way', async () => {
  const deal = await dealAt('shipped', { inventory_state: 'quantity', inventory: 1 })
  const { state } = await deal.storedChat()
  await deal.relist({ fromChat: false })
  expect(await deal.storedChat()).toMatchObject({ state, sold: true })
  expect(await deal.storedListing()).toMatchObject({ product_status: 1, inventory: 1 })
})

test.each<[string, StepTerms | undefined]>([
  ['no order', undefined],
  ['an order for less', { price: 1 }],
  ['an order for another way of handing over', { method: 'shipping' }],
])('%s pays for nothing', async (_, terms) => {
  const deal = await dealAt('toBePaid')
  await checkOut(deal)
  if (terms) await deal.approveOrder(terms)
  await new TestDeal(deal.listing, deal.seller, await registeredPerson()).approveOrder()
  await expect(deal.byBuyer('buyer_pay_with_paypal')).rejects.toMatchObject({ code: 20104 })
  expect(await deal.storedChat()).toMatchObject({ state: 'pay_via_paypal', sold: false })
})

test('nobody opens a payment for a second piece, which their chat could not sell them', async () => {
  const deal = await dealAt('paid', { inventory_state: 'quantity', inventory: 3 })
  await expect(deal.approveOrder()).rejects.toThrow('already bought')
})

test('an order is its buyer’s alone, is approved once and ends with its offer', async () => {
  const deal = await dealAt('toBePaid')
  const [earlier, address] = [await checkOut(deal), await checkOut(deal)]
  expect(await ordersOf(deal)).toEqual(['created'])
  for (const wrong of [earlier, address.replace(/\?.*/, '')])
    expect(await submitPage(wrong)).toMatchObject({ status: 404 })
  expect((await fetch(address)).status).toBe(200)
  expect(await isApproved(deal, address)).toBe(false)
  await submitPage(address)
  expect([await isApproved(deal, address), await isApproved(deal, address, deal.seller)]).toEqual([
    true,
    false,
  ])
  const back = await fetch(address)
  expect(back.url).toContain('/return_create_order')
  expect(await back.text()).toContain('on your way back')

  await deal.bySeller('cancel_deal')
  expect(await submitPage(address)).toMatchObject({ status: 410 })
  expect(await isApproved(deal, address)).toBe(false)
})

test('a parcel needs an address', async () => {
  const deal = await dealAt('shippingOffered')
  const terms = {
    topic_typeless_id: deal.topicId ?? '',
    counter_value: 35,
    transaction_method: 'shipping',
  } as const
  const { approve_url } = await deal.buyer.call('tolvane:buyer_refund_and_create_paypal_order', terms)
  expect(await submitPage(approve_url, { ...SHIPPING_FORM, street: ' ' })).toMatchObject({ status: 400 })
  expect(await ordersOf(deal)).toEqual(['void', 'created'])
  // The standing offer shows that it has lost its payment, even if no changed offer ever follows.
  expect((await deal.messages())[0]?.message_data).toEqual({ seller_connected: false })
  // The standing offer has lost its order, so its acceptance takes no money.
  await deal.bySeller('sellerAcceptOffer_v2')
  expect(await deal.storedChat()).toMatchObject({ state: 'pay_via_paypal', sold: false, counterValue: 30 })
})

test('a refused payment stands in the chat, leaves the listing on sale and can be tried again', async () => {
  const deal = await dealAt('payPalOffered')
  await linkPayPal(deal.seller, { refusesPayments: true })
  await expect(deal.bySeller('sellerAcceptOffer_v2')).rejects.toMatchObject({ code: 20103 })
  expect(await deal.storedChat()).toMatchObject({
    state: 'pay_via_paypal',
    sold: false,
    has_paypal_order: false,
  })
  expect(await deal.storedListing()).toMatchObject({ product_status: 1 })

  await linkPayPal(deal.seller)
  await submitPage(await checkOut(deal))
  await deal.byBuyer('buyer_pay_with_paypal')
  expect((await deal.story()).slice(2)).toEqual([
    'seller paypal_capture_failed 30',
    'seller seller_pay_with_paypal 30',
  ])
  expect(await ordersOf(deal)).toEqual(['void', 'held'])
})

test('without an account the seller is sent offers, and must link one to take them up', async () => {
  const deal = await dealAt()
  const terms = {
    product_typeless_id: deal.listing._id,
    counter_value: 30,
    transaction_method: 'shipping',
  } as const
  expect(await deal.buyer.call('tolvane:buyer_create_paypal_order', terms)).not.toHaveProperty('approve_url')
  await deal.byBuyer('buyer_propose_paypal_offer', { price: 30, method: 'shipping' })
  for (const step of ['sellerAcceptOffer_v2', 'sellerRejectAndOffer_v2'] as const)
    await expect(deal.bySeller(step, { price: 30 })).rejects.toMatchObject(refusal('PayPal'))

  await linkPayPal(deal.seller)
  await deal.bySeller('sellerRejectAndOffer_v2', { price: 40 })
  await deal.byBuyer('buyerAcceptOffer_v2')
  await submitPage(await checkOut(deal), SHIPPING_FORM)
  await deal.byBuyer('buyer_pay_with_paypal')
  expect((await deal.story()).slice(2)).toEqual([
    'seller reject 30',
    'seller paypal_offer_shipping 40',
    'buyer accept_pay_with_paypal_shipping_no_address 40',
    'buyer pay_with_paypal_shipping 40',
  ])
})

test('a sale to somebody else ends an approved order', async () => {
  const deal = await dealAt('payPalOffered')
  await new TestDeal(deal.listing, deal.seller, await registeredPerson()).reach('agreed')
  expect(await ordersOf(deal)).toEqual(['void'])
})

test.each([
  [{ item_price: 40 }, 'buyer_offering_paypal', ['approved'], []],
  [{ item_name: 'Picture of a bicycle' }, 'state_listing', ['void'], ['the offer that stood here has ended']],
] as const)('an offer is paid only for what it was made for: %o', async (change, state, orders, pushes) => {
  const { sell, edit, seller, reader } = await sellerWithForm()
  const { product } = await sell()
  const deal = await new TestDeal(product, seller, reader).reach('payPalOffered')
  await edit(product._id, change)
  expect(await deal.storedChat()).toMatchObject({ state })
  expect(await ordersOf(deal)).toEqual(orders)
  const texts = (await outboxOf(reader.id)).map(({ text }) => text)
  expect(texts).toEqual(pushes.map((words) => expect.stringContaining(words)))
})

test('an offer outlives one more picture, but not another order of them', async () => {
  const { sell, edit, seller, reader } = await sellerWithForm()
  const [first, second, third] = [
    await uploadPhoto(seller),
    await uploadPhoto(seller),
    await uploadPhoto(seller),
  ]
  const { product } = await sell({ item_assets: [first, second] })
  const deal = await new TestDeal(product, seller, reader).reach('payPalOffered')
  await edit(product._id, { item_assets: [first, second, third] })
  expect(await ordersOf(deal)).toEqual(['approved'])
  await edit(product._id, { item_assets: [second, first, third] })
  expect(await ordersOf(deal)).toEqual(['void'])
})

test('a buyer who logs in halfway takes the payment and the rating along', async () => {
  const [{ listing, seller }, visitor, account] = await Promise.all([
    dealAt(),
    anonymousPerson(),
    emailPerson(),
  ])
  const begun = await new TestDeal(listing, seller, visitor).reach('paid')
  await begun.bySeller('seller_exchanged_in_person')
  await begun.bySeller('seller_exchanged_rate')
  await logInByEmail(account.email, PASSWORD, visitor)

  const deal = Object.assign(new TestDeal(listing, seller, account), { topicId: begun.topicId })
  await deal.byBuyer('buyer_exchanged_in_person')
  await deal.byBuyer('buyerRate_v3')
  expect(await ordersOf(deal)).toEqual(['paid'])
  expect(await records.find('rating', { product: reference('product', listing._id) })).toMatchObject([
    { owner: account.reference, ownerId: account.id, other_rating: expect.anything() },
    { sender: account.reference },
  ])
  expect(await records.get('tolvane_user', account.id)).toMatchObject({ thumbsUpCount: 1, dealCount: 1 })
})

test('whoever has forgotten the password sees for whose PayPal account money is held', async () => {
  const { listing, seller } = await dealAt('paid')
  await runSql`
    update paypal_order set payee = merchant_id from paypal_onboarding
    where product_id = ${listing._id} and person_id = ${seller.id}`
  const email = ownAddress()
  await records.update({ recordType: 'priv_user', _id: seller.id }, { email })
  await records.update({ recordType: 'tolvane_user', _id: seller.id }, { email_verified: true })
  await seller.call('tolvane:forgot_password', { email })
  expect(await (await fetch(await linkSentTo(email))).text()).toContain('payee@example.com')
})
