import { describe, expect, test } from 'vitest'
import { deriveTopicState } from '../../../contract/deals/topicStates'
import { type Product, STATUS_SOLD } from '../../../contract/listings/listingRecords'
import { startAppWithSession } from '../../../testing/app/appSession'
import { records } from '../../../testing/backstage'
import { linkPayPal, submitPage } from '../../../testing/deals'
import { openMarket, referenceTo } from '../../../testing/market'
import type { Person } from '../../../testing/people'
import { fetchItemChat } from '../../data/functions/chatFunctions'
import { getMessageItems } from '../../data/records/messageSync'
import { errorMessageOf } from '../../data/road/requestFailure'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { optionsUpdate } from '../../store/appLevel/options'
import { getMyTypedId } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import {
  getEntity,
  getOptimisticEntity,
  getOptimisticTopicByCompositeKey,
} from '../../store/entities/entitySelectors'
import {
  checkOutWithPaypal,
  ensurePaypalLinked,
  offerWithPaypal,
  takeOnceLinked,
} from '../payPal/payPalRoads'
import type { DealArgs, Side } from './deal'
import * as does from './dealOperations'
import { computeTempChatId } from './derivedTopicState'

type Operation = (args: DealArgs) => AsyncThunk<unknown>
type Script = Parameters<typeof startAppWithSession>[0]

const FORM = {
  email: 'shop@example.com',
  name: 'Bea',
  street: '1 High St',
  town: 'Leeds',
  postcode: 'LS1',
  approve: '',
}

/** Somebody who fills in PayPal's page, and whom it leads back. */
const fillsIn = (more = {}): Script => ({
  visit: async (url) => `tolvane:/${(await submitPage(url, { ...FORM, ...more })).leadsTo}`,
})

/** A listing at 50, and the means to open its chat on either side's phone. */
async function openStall(listing: Partial<Product> = {}) {
  const { post, seller, reader } = await openMarket()
  const product = await post('lamp', { price: 50, ...listing })
  const people: Record<Side, Person> = { owner: seller, buyer: reader }
  const storedTopic = async () => (await records.find('topic', { product: referenceTo(product) }))[0]

  async function open(side: Side, script = fillsIn()) {
    const app = await startAppWithSession({ ...script, as: people[side] })
    app.dispatch(optionsUpdate({ paypalCommission: '10' }))
    const request = {
      productTypelessId: product._id,
      topicTypelessId: (await storedTopic())?._id,
      skipEnsureTopic: true,
    }
    const chat = await app.dispatch(fetchItemChat(request))
    app.dispatch(updateEntities([chat.product, chat.topic]))
    const tempChatTypedId = computeTempChatId(product.id, reader.reference.id, seller.reference.id)
    const args = { productTypedId: product.id, topicTypedId: chat.topic?.id, tempChatTypedId }

    /** What the chat shows now. */
    function view() {
      const state = app.getState()
      const listing = getOptimisticEntity(state, 'product', product.id).entity
      const parties = { productTypedId: product.id, buyerTypedId: reader.reference.id }
      const topic =
        getOptimisticTopicByCompositeKey(state, parties).entity ??
        getOptimisticEntity(state, 'topic', tempChatTypedId).entity
      const { selling_count, preexchange_product_count, thumbsUpCount } =
        getEntity(state, 'tolvane_user', seller.id) ?? {}
      return {
        state: deriveTopicState({ meTypedId: getMyTypedId(state), product: listing, topic }),
        listing: {
          status: listing?.product_status,
          disabled: listing?.disabled,
          inventory: listing?.inventory,
        },
        counts: [selling_count, preexchange_product_count, thumbsUpCount],
        messages: getMessageItems(state, chat.topic?.id ?? tempChatTypedId).flatMap(
          ({ id }) => getEntity(state, 'message', id) ?? [],
        ),
      }
    }
    return { ...app, args, view, run: (operation: Operation) => app.dispatch(operation(args)) }
  }

  await records.update(seller.login.tolvane_user, { selling_count: 1 })
  return { ...people, product, storedTopic, open }
}

const given =
  <Extra extends object>(
    operation: (args: DealArgs & Extra) => AsyncThunk<unknown>,
    extra: NoInfer<Extra>,
  ): Operation =>
  (args) =>
    operation({ ...args, ...extra })

const buyerOffers = (counterValue: number) => given(does.performBuyerProposeOffer, { counterValue })
const sellerOffers = (counterValue: number) => given(does.performSellerProposeOffer, { counterValue })
const markSold = (
  soldPrice: number,
  topicState: 'state_listing' | 'state_counter_offering' | 'state_seller_counter_offering',
) => given(does.performRemoveProductAsSold, { soldPrice, topicState })
const thumb = { ratingType: 'thumb' } as const
const byPayPal = (transactionMethod: 'shipping' | 'face_to_face') => ({ counterValue: 40, transactionMethod })
const linksPayPal = () => ensurePaypalLinked()

/**
 * Who does what, and the state that they see then. A step marked "waits" shows nothing before it has an answer, as each
 * one for which PayPal holds money.
 */
type Turn = [side: Side, operation: Operation, sees: string, waits?: 'waits']

const firstOffer: Turn = ['buyer', buyerOffers(30), 'state_counter_offering', 'waits']
const rejected: Turn[] = [firstOffer, ['owner', does.performSellerRejectOffer, 'state_listing']]
const linked: Turn = ['owner', linksPayPal, 'state_listing', 'waits']
const paid = (method: 'shipping' | 'face_to_face'): Turn[] => [
  linked,
  ['buyer', given(offerWithPaypal, byPayPal(method)), 'buyer_offering_paypal', 'waits'],
  ['owner', does.performSellerAcceptOffer, 'accepted_with_paypal', 'waits'],
]
const pickUpRequest: Turn = ['buyer', does.performRequestPickUp, 'requested_for_pick_up', 'waits']

// biome-ignore format: one turn a line
const ROADS: [name: string, turns: Turn[], listing?: Partial<Product>][] = [
  ['haggling in cash, hand-over and both ratings', [
    firstOffer,
    ['buyer', buyerOffers(32.5), 'state_counter_offering'],
    ['buyer', does.performBuyerCancelOffer, 'state_listing'],
    ['owner', sellerOffers(48), 'state_seller_counter_offering'],
    ['owner', does.performSellerCancelOffer, 'state_listing'],
    ['owner', sellerOffers(47), 'state_seller_counter_offering'],
    ['buyer', does.performBuyerRejectOffer, 'state_listing'],
    ['owner', sellerOffers(46), 'state_seller_counter_offering'],
    ['buyer', given(does.performBuyerRejectAndOffer, { counterValue: 35 }), 'state_counter_offering'],
    ['owner', given(does.performSellerRejectAndOffer, { counterValue: 42 }), 'state_seller_counter_offering'],
    ['buyer', does.performBuyerAcceptOffer, 'state_sold'],
    ['buyer', does.performExchanged, 'state_me_confirmed_exchanged'],
    ['buyer', does.performCancelExchange, 'state_sold'],
    ['owner', does.performExchanged, 'state_me_confirmed_exchanged'],
    ['owner', given(does.performRate, { ratingType: 'comment', content: 'Late, but kind.'.repeat(4) }), 'state_pending_rating'],
    ['buyer', does.performExchanged, 'state_exchanged'],
    ['buyer', given(does.performRate, thumb), 'state_ended'],
  ]],
  ['buying one of three outright', [['buyer', does.performBuyerQuickBuy, 'state_sold']], { inventory_state: 'quantity', inventory: 3 }],
  ['marking three of three as sold, and relisting', [
    firstOffer,
    ['owner', markSold(50, 'state_counter_offering'), 'state_sold'],
    ['owner', does.performRelistProduct, 'state_listing'],
  ], { inventory_state: 'quantity', inventory: 3 }],
  ['accepting and relisting', [
    firstOffer,
    ['owner', does.performSellerAcceptOffer, 'state_sold'],
    ['owner', does.performRelistProduct, 'state_listing'],
  ]],
  ['a free item, and calling it off', [
    pickUpRequest,
    ['buyer', does.performCancelPickUp, 'state_listing'],
    ['buyer', does.performRequestPickUp, 'requested_for_pick_up'],
    ['owner', does.performRejectPickUp, 'state_listing'],
    ['buyer', does.performRequestPickUp, 'requested_for_pick_up'],
    ['owner', does.performAcceptPickUp, 'accepted_pick_up'],
    ['buyer', does.performRequestCancelDeal, 'buyer_requested_cancel_deal'],
    ['owner', does.performRejectCancelDeal, 'accepted_pick_up'],
    ['owner', does.performRequestCancelDeal, 'seller_requested_cancel_deal'],
    ['buyer', does.performAcceptCancelDeal, 'state_listing'],
  ], { price: 0 }],
  ['PayPal in person, the buyer first', [
    ...paid('face_to_face'),
    ['buyer', does.performBuyerExchangedInPerson, 'buyer_exchanged_with_paypal', 'waits'],
    ['buyer', given(does.performBuyerExchangedRate, thumb), 'buyer_exchanged_with_paypal_rated', 'waits'],
    ['owner', does.performSellerExchangedInPerson, 'state_exchanged', 'waits'],
  ]],
  ['PayPal in person, the owner first', [
    ...paid('face_to_face'),
    ['owner', does.performSellerExchangedInPerson, 'seller_exchanged_with_paypal', 'waits'],
    ['owner', given(does.performSellerExchangedRate, thumb), 'seller_exchanged_with_paypal_rated', 'waits'],
    ['buyer', does.performBuyerExchangedInPerson, 'state_exchanged', 'waits'],
  ]],
  ['PayPal with shipping', [
    ...paid('shipping'),
    ['owner', does.performSellerShipped, 'seller_shipped', 'waits'],
    ['owner', given(does.performSellerShippedRate, thumb), 'seller_shipped_rated', 'waits'],
    ['buyer', does.performBuyerReceived, 'state_exchanged', 'waits'],
  ]],
  ['haggling by PayPal, and a refund', [
    linked,
    firstOffer,
    ['owner', does.performSellerRequestPaypal, 'seller_requested_paypal', 'waits'],
    ['buyer', does.performBuyerDisagreePaypal, 'state_counter_offering', 'waits'],
    ['owner', does.performSellerRejectOffer, 'state_listing'],
    ['buyer', given(does.performBuyerProposePaypalOffer, byPayPal('shipping')), 'buyer_offering_paypal', 'waits'],
    ['buyer', given(offerWithPaypal, { counterValue: 41 }), 'buyer_offering_paypal', 'waits'],
    ['owner', does.performSellerRejectPaypalOffer, 'state_listing', 'waits'],
    ['owner', given(does.performSellerProposePaypalOffer, byPayPal('face_to_face')), 'seller_offering_paypal', 'waits'],
    ['buyer', given(offerWithPaypal, { counterValue: 36 }), 'buyer_offering_paypal', 'waits'],
    ['owner', given(does.performSellerRejectAndOffer, { counterValue: 38 }), 'seller_offering_paypal', 'waits'],
    ['buyer', given(does.performBuyerAcceptOffer, { isPaypalOffer: true }), 'pay_via_paypal', 'waits'],
    ['buyer', checkOutWithPaypal, 'accepted_with_paypal', 'waits'],
    ['owner', does.performCancelDeal, 'state_listing', 'waits'],
  ]],
  ['a PayPal offer to an owner who links an account only then', [
    ['buyer', given(offerWithPaypal, byPayPal('shipping')), 'buyer_offering_paypal', 'waits'],
    ['owner', linksPayPal, 'buyer_offering_paypal', 'waits'],
    ['owner', does.performSellerAcceptOffer, 'pay_via_paypal', 'waits'],
    ['buyer', checkOutWithPaypal, 'accepted_with_paypal', 'waits'],
  ]],
  ['marked sold at the listed price', [...rejected, ['owner', markSold(50, 'state_listing'), 'state_sold']]],
  ['marked sold at another price', [...rejected, ['owner', markSold(45, 'state_listing'), 'state_sold']]],
  ['marked sold at the listed price against an offer', [firstOffer, ['owner', markSold(50, 'state_counter_offering'), 'state_sold']]],
  ['marked sold at another price against an offer', [firstOffer, ['owner', markSold(30, 'state_counter_offering'), 'state_sold']]],
  ["marked sold at the owner's offer", [
    ...rejected,
    ['owner', sellerOffers(44), 'state_seller_counter_offering'],
    ['owner', markSold(44, 'state_seller_counter_offering'), 'state_sold'],
  ]],
]

describe('each step shows at once what the back end then confirms, and leaves no trace when it fails', () => {
  test.each(ROADS)('%s', async (_name, turns, listing = {}) => {
    const { open } = await openStall(listing)
    for (const [number, [side, operation, sees, waits]] of turns.entries()) {
      const { dispatch, run, view } = await open(side)
      const turn = `turn ${number}`
      const connect = (connectivityType: 'none' | 'wifi') =>
        dispatch(action(ActionTypes.APP_SYNC_NET_INFO, { connectivityType }))
      const before = view()
      connect('none')
      await expect(run(operation), turn).rejects.toThrow('No connection')
      expect(view(), turn).toEqual(before)

      connect('wifi')
      const running = run(operation)
      const guessed = view()
      await running
      expect(view().state, turn).toBe(sees)
      if (waits) {
        expect(guessed.state, turn).toBe(before.state)
      } else {
        expect(guessed.state, turn).toBe(sees)
        expect(guessed.messages, turn).not.toEqual([])
      }
      for (const { id, type, content, sender } of view().messages) {
        expect(await records.get('message', id), turn).toMatchObject({ type, content, sender })
      }
    }
  })
})

test('an offer that was lowered a moment before the press is not accepted, and the chat then shows it', async () => {
  const { open, buyer, product, storedTopic } = await openStall()
  await (await open('buyer')).run(buyerOffers(30))
  const { run, view, getState, args } = await open('owner')
  const before = view()
  const offer_system_message_id = crypto.randomUUID()
  await buyer.call('tolvane:buyerProposeOffer_v2', {
    product_id: product._id,
    counter_value: 1,
    offer_system_message_id,
  })

  const accepting = run(does.performSellerAcceptOffer)
  expect(view()).toMatchObject({ state: 'state_sold', listing: { status: 2 }, counts: [0, 1, 0] })
  expect(await accepting.catch(errorMessageOf)).toBe('unexpected_topic_state')
  expect(view()).toEqual(before)
  expect(await storedTopic()).toMatchObject({ sold: false, counterValue: 1 })
  await expect.poll(() => view().messages.map(({ _id }) => _id)).toContain(offer_system_message_id)
  expect(getEntity(getState(), 'topic', args.topicTypedId)?.counterValue).toBe(1)
})

test('what the chat cannot tell of a refused step is said', async () => {
  const { open } = await openStall()
  const { run, device } = await open('buyer')
  await expect(run(buyerOffers(-1))).rejects.toThrow()
  expect(device.dialogs()).toHaveLength(1)
})

test('a refused step takes back no count that has come from the back end meanwhile', async () => {
  const { open, owner, product } = await openStall()
  const { run, view, dispatch } = await open('buyer')
  await records.update(product, { product_status: STATUS_SOLD })
  const buying = run(does.performBuyerQuickBuy).catch(errorMessageOf)
  dispatch(updateEntities([await records.update(owner.login.tolvane_user, { selling_count: 0 })]))
  expect(await buying).toBe('product_sold')
  expect(view().counts[0]).toBe(0)
})

test('a removal shows at once, and a refused one brings the listing back', async () => {
  const { open, product } = await openStall()
  const remove = () => does.performRemoveProduct({ productTypedId: product.id, reason: 'keep' })
  for (const [side, stays] of [
    ['buyer', 'state_listing'],
    ['owner', 'state_product_removed'],
  ] as const) {
    const { run, view } = await open(side)
    const removing = run(remove).catch(errorMessageOf)
    expect(view()).toMatchObject({ state: 'state_product_removed', counts: [0, 0, 0] })
    await removing
    expect(view()).toMatchObject({ state: stays, counts: [side === 'buyer' ? 1 : 0, 0, 0] })
  }
})

test('an unverified address stops a step with one question, but neither a cash offer nor a deal that is agreed', async () => {
  const { open } = await openStall()
  await (await open('buyer')).run(buyerOffers(30))
  const { dispatch, run, view, device } = await open('buyer')
  dispatch(action(ActionTypes.PRIV_USER_MERGE_ATTRIBUTES, { shouldBlockedForNotEmailVerified: true }))
  const before = view()
  await run(does.performBuyerCancelOffer)
  expect(await run(given(offerWithPaypal, byPayPal('shipping')))).toBe(false)
  expect([view(), device.dialogs().length]).toEqual([before, 2])
  await run(buyerOffers(31))
  expect(view().messages).toMatchObject([{ content: '31', counter_offer_count: 2 }])
  await (await open('owner')).run(does.performSellerAcceptOffer)
  const agreed = await open('buyer')
  agreed.dispatch(action(ActionTypes.PRIV_USER_MERGE_ATTRIBUTES, { shouldBlockedForNotEmailVerified: true }))
  await agreed.run(does.performExchanged)
  expect(agreed.view().state).toBe('state_me_confirmed_exchanged')
})

test('coming back from PayPal without having agreed links nothing, offers nothing and pays nothing', async () => {
  const { open, storedTopic } = await openStall()
  expect(await (await open('owner', {})).run(linksPayPal)).toBe(false)
  await (await open('owner')).run(linksPayPal)
  expect(await (await open('buyer', {})).run(given(offerWithPaypal, byPayPal('shipping')))).toBe(false)
  expect(await storedTopic()).toBeUndefined()

  const forged = { visit: 'tolvane://return_create_order' }
  await (await open('buyer', forged)).run(given(offerWithPaypal, byPayPal('shipping')))
  await (await open('owner')).run(does.performSellerAcceptOffer)
  const { run, view } = await open('buyer', forged)
  await expect(run(checkOutWithPaypal)).rejects.toThrow('not been approved')
  expect(view()).toMatchObject({ state: 'pay_via_paypal', listing: { status: 1 }, messages: [] })
})

test('an offer by PayPal is not sent for a listing that was changed since it was read', async () => {
  const { open, product, storedTopic } = await openStall()
  await (await open('owner')).run(linksPayPal)
  const { run, answerAlert } = await open('buyer')
  await records.update(product, { edited_at: new Date() })
  const offer = given(offerWithPaypal, byPayPal('shipping'))
  expect(await run(offer)).toBe(false)
  await answerAlert('has changed')
  expect(await storedTopic()).toBeUndefined()
  expect(await run(offer)).toBe(true)
})

test('an account that was linked on another device needs no second visit', async () => {
  const { open, owner } = await openStall()
  const { run } = await open('owner', {})
  await linkPayPal(owner)
  expect(await run(linksPayPal)).toBe(true)
})

test('an owner whose account cannot take the payment is told so, and keeps the listing', async () => {
  const { open } = await openStall()
  await (await open('owner', fillsIn({ unverified: 'on' }))).run(linksPayPal)
  await (await open('buyer')).run(given(offerWithPaypal, byPayPal('face_to_face')))
  const { run, view, answerAlert, getState } = await open('owner')
  await expect(run((args) => takeOnceLinked(does.performSellerAcceptOffer(args)))).rejects.toThrow()
  await answerAlert('PayPal could not take the payment')
  // The next try leads to PayPal.
  await expect.poll(() => getState().privUser.paypalMerchantId).toBeFalsy()
  expect(view()).toMatchObject({ listing: { status: 1 }, counts: [1, 0, 0] })
  // The refused step has taken its own message back.
  expect(view().messages.map(({ type }) => type)).not.toContain('system:seller_pay_with_paypal')
})
