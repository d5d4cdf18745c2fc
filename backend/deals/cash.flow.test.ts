import { randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import { CATEGORY_IDS } from '../../contract/listings/listingRecords'
import { reference } from '../../contract/values'
import { chatFeedChannel } from '../../contract/wire/channels'
import { backstage, records } from '../../testing/backstage'
import { dealAt, type Stage, stepRequest, TestDeal } from '../../testing/deals'
import { anonymousPerson, outboxOf, type Person, refusal, registeredPerson } from '../../testing/people'
import { sellerWithForm } from '../../testing/selling'
import { storedTopic } from '../../testing/storedRecords'
import type { StepName } from './transitions'

const rivalOf = async ({ listing, seller }: TestDeal) =>
  new TestDeal(listing, seller, await registeredPerson())
const profileOf = ({ id }: Person) => records.require('tolvane_user', id)
const ratingsOf = ({ listing }: TestDeal) =>
  records.find('rating', { product: reference('product', listing._id) })
const wrongState = { message: 'unexpected_topic_state' }

test('from the first offer to both ratings', async () => {
  const deal = await dealAt('offered')
  const { buyer, seller } = deal
  await deal.byBuyer('buyerProposeOffer_v2', { price: 32.5 })
  await deal.bySeller('sellerRejectAndOffer_v2', { price: 40 })
  const { topics, products } = await deal.byBuyer('buyerAcceptOffer_v2', { price: 40 })
  expect(topics).toMatchObject([{ state: 'state_seller_counter_offering', sold: true, counterValue: 40 }])
  expect(products).toMatchObject([
    { product_status: 2, buyer: buyer.reference, acceptedCounterOffer: 40, offer_count: 2 },
  ])
  expect(products?.[0]?.$transient?.owner).toMatchObject({ selling_count: 0, preexchange_product_count: 1 })

  await deal.byBuyer('buyerConfirmItemExchanged_v3')
  await deal.byBuyer('buyerRate_v3')
  expect(await profileOf(seller)).toMatchObject({ thumbsUpCount: 0 })
  await deal.bySeller('sellerConfirmItemExchanged_v3')
  await deal.bySeller('sellerRate_v3', { comment: 'Late' })

  expect(await deal.story()).toEqual([
    'buyer offer 30',
    'buyer offer 32.5',
    'seller reject 32.5',
    'seller offer 40',
    'buyer accept 40',
    'buyer confirm_exchange',
    'buyer thanks_using_tolvane thumb',
    'seller exchanged',
    'buyer rated thumb',
    'seller rated comment',
    'seller thanks_using_tolvane comment',
  ])
  const offers = (await deal.messages()).filter(({ type }) => type === 'system:offer')
  expect(offers.map((offer) => offer.counter_offer_count)).toEqual([1, 2, undefined])
  const { state, timeline = [] } = await deal.storedChat()
  expect(state).toBe('state_ended')
  expect(timeline.slice(1, 3).map(({ type }) => type)).toEqual(['system:rated:unhappy', 'system:rated:happy'])
  expect(await deal.storedListing()).toMatchObject({ product_status: 14 })
  expect(await profileOf(seller)).toMatchObject({
    thumbsUpCount: 1,
    dealCount: 1,
    preexchange_product_count: 0,
  })
  expect(await profileOf(buyer)).toMatchObject({ thumbsUpCount: 0, dealCount: 1 })
  const [first, second] = await ratingsOf(deal)
  expect([first?.other_rating?.id, second?.other_rating?.id]).toEqual([second?.id, first?.id])
})

test('the other side hears of a step on its channels, by push, and once an hour by mail and SMS', async () => {
  const [email, username] = [`${randomUUID()}@example.com`, `44${Date.now()}`]
  const profile = { email_verified: true, mobile_verified: true }
  const seller = await registeredPerson({ account: { email, username }, profile })
  const { listing } = await dealAt(undefined, { by: seller })
  await records.update(listing, { name: 'Dr.Martens boots' })
  const buyer = await registeredPerson({ profile })
  const deal = new TestDeal(listing, seller, buyer)
  const listener = await buyer.subscribe(buyer.channel, chatFeedChannel(buyer.id))
  await deal.reach('sellerOffered')
  await deal.byBuyer('buyerAcceptOffer_v2')

  const heard = (action: string) => listener.payloads.filter((it) => 'action' in it && it.action === action)
  await expect
    .poll(() => [heard('action_add_message').length, heard('action_chat_feed_update').length])
    .toEqual([4, 4])
  expect(await outboxOf(seller.id)).toMatchObject([
    { subject: 'item_sold', text: 'Robin T. agreed on £30 in cash for “Dr.Martens boots”' },
    { subject: 'offer', text: 'Robin T. offered £30 for “Dr.Martens boots”' },
  ])
  // What looks like an address leads no stranger anywhere.
  expect(await outboxOf(buyer.id)).toMatchObject([
    { subject: 'offer', text: 'Robin T. asks £30 for “something”' },
    { subject: 'offer_answer' },
  ])
  for (const address of [email, username])
    expect(await outboxOf(address)).toMatchObject([
      { text: expect.stringContaining(`open/topic/${deal.topicId}`) },
    ])
  await listener.close()
})

test('an acceptance holds only for the offer that was seen', async () => {
  const deal = await dealAt('offered')
  await deal.byBuyer('buyerProposeOffer_v2', { price: 1 })
  await expect(deal.bySeller('sellerAcceptOffer_v2', { price: 30 })).rejects.toMatchObject(wrongState)
  const sameInPrice = {
    ...stepRequest('sellerAcceptOffer_v2', deal.listing._id, deal.topicId),
    offer_count: 1,
  }
  const press = deal.seller.post('fn', { name: 'tolvane:sellerAcceptOffer_v2', args: [sameInPrice] })
  await expect(press).rejects.toMatchObject(wrongState)
  expect(await deal.storedChat()).toMatchObject({ sold: false })
})

test('a step whose message is stored changes nothing; its id is of no use in another chat', async () => {
  const deal = await dealAt('offered', { inventory_state: 'quantity', inventory: 5 })
  const rival = await (await rivalOf(deal)).reach('offered')
  const request = stepRequest('sellerAcceptOffer_v2', deal.listing._id, deal.topicId)
  const accept = (topic_id?: string) =>
    deal.seller.post('fn', { name: 'tolvane:sellerAcceptOffer_v2', args: [{ ...request, topic_id }] })
  await Promise.all([accept(deal.topicId), accept(deal.topicId), accept(deal.topicId)])
  expect(await deal.story()).toEqual(['buyer offer 30', 'seller accept 30'])
  await expect(accept(rival.topicId)).rejects.toMatchObject(refusal('Malformed'))
  expect(await deal.storedListing()).toMatchObject({ inventory: 4, product_status: 1 })
})

test('a sale closes the other chats, and relisting opens them and undoes the deal', async () => {
  const deal = await dealAt('offered')
  const rival = await (await rivalOf(deal)).reach('offered')
  const silent = await storedTopic(deal.listing, await registeredPerson())
  await deal.bySeller('sellerAcceptOffer_v2')
  expect(await rival.storedChat()).toMatchObject({ state: 'state_item_sold_to_other', counterValue: 0 })
  expect(await records.get('topic', silent._id)).toMatchObject({ state: 'state_item_sold_to_other' })
  await expect(rival.byBuyer('buyerProposeOffer_v2', { price: 99 })).rejects.toMatchObject({
    message: 'product_sold',
  })
  await deal.byBuyer('buyerConfirmItemExchanged_v3')
  await deal.byBuyer('buyerRate_v3')

  const { topic_ids, products } = await deal.relist({ fromChat: false })
  expect(topic_ids.sort()).toEqual([deal.topicId, rival.topicId].sort())
  expect(await records.get('topic', silent._id)).toMatchObject({ state: 'state_listing' })
  expect(products?.[0]).toMatchObject({ product_status: 1 })
  expect(products?.[0]).not.toHaveProperty('buyer')
  expect(await deal.storedChat()).toMatchObject({
    state: 'state_listing',
    sold: false,
    buyer_rated: false,
    timeline: [],
  })
  expect(await ratingsOf(deal)).toEqual([])
  expect((await outboxOf(deal.buyer.id))[0]?.text).toContain('has been cancelled')
  expect(await rival.story()).toEqual(['buyer offer 30', 'seller item_sold Robin T.', 'seller relist'])
  expect(await records.count('message', { topic: reference('topic', silent._id) })).toBe(0)
})

test('removing a gift does not tell its owner who has looked at it, nor take longer for them', async () => {
  async function giftSeenBy(count: number) {
    const deal = await dealAt(undefined, { price: 0 })
    for (let seen = 0; seen < count; seen++)
      await (await anonymousPerson()).call('tolvane:fetch_item_chat', { product_id: deal.listing._id })
    return deal
  }
  expect((await (await giftSeenBy(1)).removeListing()).topics).toEqual([])
  const statements = async (count: number) =>
    backstage.countStatementsOfRemoving((await giftSeenBy(count)).listing)
  expect(await statements(4)).toBe(await statements(1))
})

test('relisting leaves a deal that both have confirmed as it is', async () => {
  const deal = await dealAt('ended')
  await deal.relist()
  expect(await deal.storedChat()).toMatchObject({ state: 'state_ended', sold: true })
  expect(await ratingsOf(deal)).toHaveLength(2)
  await (await rivalOf(deal)).reach('agreed')
})

test('what was sold out returns to sale with a unit, though its last deal stays', async () => {
  const deal = await dealAt('ended', { inventory_state: 'quantity', inventory: 1 })
  await deal.relist()
  expect(await deal.storedListing()).toMatchObject({ inventory: 1, product_status: 1 })
})

test('stock goes down with each deal, and comes back with one that is called off', async () => {
  const first = await dealAt(undefined, { price: 0, inventory_state: 'quantity', inventory: 2 })
  const [second, third] = [await rivalOf(first), await rivalOf(first)]
  for (const deal of [first, second, third]) {
    deal.topicId = (await storedTopic(deal.listing, deal.buyer))._id
    await deal.byBuyer('request_pick_up')
  }
  await first.bySeller('accept_pick_up')
  expect(await first.storedListing()).toMatchObject({ inventory: 1, product_status: 1 })
  await expect(first.bySeller('sellerQuickBuy_v2')).rejects.toMatchObject(refusal('TellThePerson'))
  await second.bySeller('accept_pick_up')
  expect(await first.storedListing()).toMatchObject({ inventory: 0, product_status: 2 })
  expect(await third.storedChat()).toMatchObject({ state: 'state_item_sold_to_other' })

  await first.byBuyer('request_cancel_deal')
  await expect(first.byBuyer('accept_cancel_deal')).rejects.toMatchObject(wrongState)
  await first.bySeller('reject_cancel_deal')
  expect(await first.storedChat()).toMatchObject({ state: 'accepted_pick_up', sold: true })
  await first.bySeller('request_cancel_deal')
  await first.byBuyer('accept_cancel_deal')
  expect(await first.storedListing()).toMatchObject({ inventory: 1, product_status: 1 })
  expect(await Promise.all([first, second, third].map((deal) => deal.storedChat()))).toMatchObject([
    { state: 'state_listing', sold: false },
    { state: 'accepted_pick_up', sold: true },
    { state: 'state_listing' },
  ])
})

test('a gift that gets a price can no longer be picked up for nothing', async () => {
  const { sell, edit, seller, reader } = await sellerWithForm()
  const { product } = await sell({ item_price: 0 })
  const deal = new TestDeal(product, seller, reader)
  deal.topicId = (await storedTopic(product, reader))._id
  await deal.byBuyer('request_pick_up')
  await edit(product._id, { item_price: 0, item_name: 'Better bicycle' })
  expect(await deal.storedChat()).toMatchObject({ state: 'requested_for_pick_up' })

  await edit(product._id, { item_price: 5 })
  await expect(deal.bySeller('accept_pick_up')).rejects.toMatchObject(wrongState)
  expect((await deal.story()).at(-1)).toBe('seller edit_increase_price £0 → £5')
  expect((await outboxOf(reader.id)).at(-1)?.text).toContain('the request that stood here has ended')
  await deal.byBuyer('buyerQuickBuy_v2')
})

test('an offer ends when the listing becomes free', async () => {
  const { sell, edit, seller, reader } = await sellerWithForm()
  const { product } = await sell({ item_price: 50 })
  const deal = await new TestDeal(product, seller, reader).reach('offered')
  await edit(product._id, { item_price: 0 })
  expect((await deal.story()).at(-1)).toBe('seller edit_price £50 → £0')
  await deal.byBuyer('request_pick_up')
})

const JOB = { price: 0, category: reference('category', CATEGORY_IDS.jobs) }

test.each([{ price: 0 }, JOB])('%o is marked as sold without a word of cash', async (offer) => {
  const deal = await dealAt('open', offer)
  await deal.bySeller('sellerQuickBuy_v2')
  expect((await deal.story()).at(-1)).toBe('seller deal 0')
})

test.each([{ price: 5 }, JOB])('only a gift can be picked up, not %o', async (offer) => {
  const deal = await dealAt('open', offer)
  await expect(deal.byBuyer('request_pick_up')).rejects.toMatchObject(wrongState)
})

test('removing ends the offers and lets agreed deals run on', async () => {
  const agreed = await dealAt('agreed', { inventory_state: 'ever_green' })
  const waiting = await (await rivalOf(agreed)).reach('offered')
  await agreed.removeListing()
  await agreed.seller.call('tolvane:unlistMyProduct')
  await agreed.removeListing()
  expect(await waiting.story()).toEqual(['buyer offer 30', 'seller item_removed'])
  await expect(waiting.bySeller('sellerAcceptOffer_v2')).rejects.toMatchObject({
    message: 'product_disabled',
  })
  await agreed.byBuyer('buyerConfirmItemExchanged_v3')

  await waiting.relist()
  expect(await agreed.storedChat()).toMatchObject({ sold: true })
  expect(await waiting.storedChat()).toMatchObject({ state: 'state_listing', counterValue: 0 })
  await agreed.seller.call('tolvane:unlistMyProduct')
  expect(await waiting.storedChat()).toMatchObject({ state: 'state_product_removed' })
})

test.each<[StepName, Stage, string[], number | undefined]>([
  ['sellerQuickBuy_v2', 'open', ['seller offer 50', 'buyer accept 50'], 50],
  ['sellerQuickBuy_v2', 'sellerOfferedPayPal', ['seller offer 50', 'buyer accept 50'], 50],
  ['sellerOfferAndBuyerAccept_v2', 'sellerOfferedPayPal', ['seller offer 0', 'buyer accept 0'], 0],
  ['sellerMakeBuyerAccept_v2', 'sellerOffered', ['buyer accept 30'], 30],
  ['sellerRejectAndQuickBuy_v2', 'offered', ['seller reject 30', 'seller offer 50', 'buyer accept 50'], 50],
  [
    'sellerRejectAndOfferAndBuyerAccept_v2',
    'offered',
    ['seller reject 30', 'seller offer 0', 'buyer accept 0'],
    0,
  ],
])(
  '%s marks the listing as sold with all of its stock, which returns with it',
  async (name, stage, told, acceptedPrice) => {
    const deal = await dealAt(stage, { inventory_state: 'quantity', inventory: 3 })
    await deal.bySeller(name, { price: 0 })
    expect((await deal.story()).slice(-told.length)).toEqual(told)
    const listing = await deal.storedListing()
    expect(listing).toMatchObject({ product_status: 2, buyer: deal.buyer.reference, inventory: 0 })
    expect(listing.acceptedCounterOffer).toBe(acceptedPrice)
    const chat = await deal.storedChat()
    expect(chat).toMatchObject({ sold: true, has_paypal_order: false })
    expect(chat.auto_settlement_date).toBeUndefined()
    await deal.byBuyer('buyerConfirmItemExchanged_v3')
    await deal.relist()
    expect(await deal.storedListing()).toMatchObject({ product_status: 1, inventory: 3 })
  },
)

test.each<Stage>(['payPalOffered', 'toBePaid'])(
  'what a buyer wants to pay by PayPal cannot be marked as sold, which would make it a cash deal: %s',
  async (stage) => {
    const deal = await dealAt(stage)
    for (const step of ['sellerQuickBuy_v2', 'sellerOfferAndBuyerAccept_v2'] as const)
      await expect(deal.bySeller(step, { price: 30 })).rejects.toThrow('PayPal')
  },
)

test('a hand-over can be taken back until somebody has rated', async () => {
  const deal = await dealAt('exchanged')
  await deal.byBuyer('buyerCancelItemExchanged_v3')
  expect(await deal.storedListing()).toMatchObject({ product_status: 2 })
  expect(await profileOf(deal.seller)).toMatchObject({ dealCount: 0, preexchange_product_count: 1 })
  const rated = await dealAt('sellerRated')
  await expect(rated.byBuyer('buyerCancelItemExchanged_v3')).rejects.toMatchObject(wrongState)
})

test('somebody without an account can buy, but not rate', async () => {
  const { listing, seller } = await dealAt()
  const deal = await new TestDeal(listing, seller, await anonymousPerson()).reach('exchanged')
  await expect(deal.byBuyer('buyerRate_v3')).rejects.toMatchObject(refusal('NotAllowed'))
})

test('a counter-offer answers only the offer that was on the screen', async () => {
  const deal = await dealAt('sellerOffered')
  await deal.bySeller('sellerProposeOffer_v2', { price: 45 })
  const counter = (offerCount: number) => deal.byBuyer('buyer_reject_and_offer', { price: 20, offerCount })
  await expect(counter(1)).rejects.toThrow('unexpected_topic_state')
  await counter(2)
  expect(await deal.storedChat()).toMatchObject({ state: 'state_counter_offering', counterValue: 20 })
})
