import { expect, test } from 'vitest'
import { type DealBarView, type DealPress, dealBarOf } from '../../app/messaging/itemChat/dealBarTable'
import { type DealStep, wayToCancel } from '../../app/messaging/itemChat/dealSteps'
import { TopicStates } from '../../contract/deals/topicStates'
import { sampleProduct, sampleUser } from '../../testing/sampleRecords'
import type { Deal, Side } from './Deal'
import { asksToCancel } from './moves'
import { mayTake, type StepName, TRANSITIONS } from './transitions'

type Steps = [buyer: StepName, owner?: StepName]

/** The step that a press takes: the buyer's, and the owner's where it is another. */
const STEPS: Record<DealStep, Steps> & { [Press in DealPress]?: Steps } = {
  accept: ['buyerAcceptOffer_v2', 'sellerAcceptOffer_v2'],
  acceptPayPal: ['buyerAcceptOffer_v2', 'sellerAcceptOffer_v2'],
  requestPayPal: ['seller_request_paypal'],
  disagreePayPal: ['buyer_disagree_paypal'],
  checkOut: ['buyer_pay_with_paypal'],
  exchanged: ['buyerConfirmItemExchanged_v3', 'sellerConfirmItemExchanged_v3'],
  exchangedInPerson: ['buyer_exchanged_in_person', 'seller_exchanged_in_person'],
  shipped: ['seller_shipped'],
  received: ['buyer_received'],
  acceptCancelDeal: ['accept_cancel_deal'],
  rejectCancelDeal: ['reject_cancel_deal'],
  requestPickUp: ['request_pick_up'],
  cancelPickUp: ['cancel_pick_up'],
  askCancelPickUp: ['cancel_pick_up'],
  acceptPickUp: ['accept_pick_up'],
  rejectPickUp: ['reject_pick_up'],
}

const HANDED_OVER_IN_PERSON = /exchanged_with_paypal/
const situations = Object.values(TopicStates).flatMap((state) =>
  (['buyer', 'owner'] as const).flatMap((side) =>
    [false, true]
      .filter((isShipping) => !isShipping || !HANDED_OVER_IN_PERSON.test(state))
      .map((isShipping) => ({ state, side, isShipping })),
  ),
)

test.each(situations)('the back end allows what the bar offers: %j', ({ state, side, isShipping }) => {
  const listing = sampleProduct('bike', {
    price: state.includes('pick_up') || state === 'state_listing' ? 0 : 5,
  })
  const view: DealBarView = {
    product: listing,
    topic: null,
    productOwner: sampleUser('seller'),
    derivedTopicState: state,
    myRole: side === 'buyer' ? 'buyer' : 'seller',
    topicIsShipping: isShipping,
    loggedIn: true,
    payPalOffered: true,
    isPayPalLinked: true,
  }
  const rowFor = (name: StepName, by: Side = side) =>
    TRANSITIONS[name].find(
      (row) =>
        mayTake(by, row) &&
        row.from.includes(state) &&
        (row.when?.({ isShipping, listing, chat: {} } as Deal) ?? true),
    )
  const refused = dealBarOf(view).buttons.filter(({ press }) => {
    const [buyers, owners = buyers] = STEPS[press] ?? []
    const name = side === 'buyer' ? buyers : owners
    return name && !rowFor(name)
  })
  expect(refused).toEqual([])

  const [atOnce, byRequest] = [rowFor('cancel_deal'), rowFor('request_cancel_deal')]
  const asks = byRequest ?? (atOnce?.does.includes(asksToCancel) && atOnce)
  expect(wayToCancel(view)).toBe(asks ? 'byRequest' : atOnce ? 'atOnce' : null)
})
