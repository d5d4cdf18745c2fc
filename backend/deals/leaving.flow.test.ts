import { expect, test } from 'vitest'
import { backstage, records, runSql } from '../../testing/backstage'
import { dealAt, type Stage, TestDeal } from '../../testing/deals'
import { outboxOf, type Person, registeredPerson } from '../../testing/people'
import { storedTopic } from '../../testing/storedRecords'
import type { Side } from './Deal'
import type { StepName } from './transitions'

const GOING = {
  closes: async (person: Person) => {
    await person.call('tolvane:confirm_close_account')
    await backstage.runChore('waitingDeals')
    await expect
      .poll(
        () => runSql`
          select from deal_clock join topic on topic_id = _id
          where ${person.id} in (product_owner, product_buyer) and due_at <= now()`,
      )
      .toEqual([])
  },
  deactivates: (person: Person) => person.call('tolvane:deactivate_account'),
  blocks: (person: Person, other: Person) =>
    person.call('tolvane:block_user', { tolvane_user_typed_id: other.reference.id }),
}

const outcomeOf = (step: Promise<unknown>) =>
  step.then(
    () => 'done',
    ({ message }) =>
      message.replace(/The seller is no longer.*|This buyer is not on Tolvane.*/, 'nobody there'),
  )

const orderOf = async ({ listing }: TestDeal) =>
  (await runSql<{ state: string }>`select state from paypal_order where product_id = ${listing._id}`)[0]
    ?.state

type Attempt = [StepName, outcome: string]

/** What the other side can still do, whether it agrees or wants out. */
// biome-ignore format: one line for each case
test.each<[Side, keyof typeof GOING, Stage, Attempt[], end: string, order?: string]>([
  ['buyer', 'closes', 'offered', [['sellerAcceptOffer_v2', 'nobody there']], 'buyer cancel_offer 30'],
  ['buyer', 'closes', 'payPalOffered', [['sellerAcceptOffer_v2', 'nobody there']], 'buyer cancel_offer 30', 'void'],
  ['buyer', 'closes', 'sellerOffered', [['sellerMakeBuyerAccept_v2', 'nobody there']], 'buyer reject 30'],
  ['buyer', 'closes', 'toBePaid', [['sellerQuickBuy_v2', 'nobody there']], 'buyer cancel_deal'],
  ['buyer', 'closes', 'agreed', [], 'seller auto_settlement'],
  ['buyer', 'closes', 'buyerConfirmed', [['sellerConfirmItemExchanged_v3', 'done']], 'seller exchanged'],
  ['buyer', 'closes', 'paid', [], 'seller auto_settlement', 'refunded'],
  ['buyer', 'closes', 'paidAndHandedOver', [['request_cancel_deal', 'done']], 'seller request_cancel_deal', 'held'],
  ['buyer', 'closes', 'paidForShipping', [['seller_shipped', 'done']], 'seller seller_shipped', 'paid'],
  ['owner', 'closes', 'offered', [['buyerProposeOffer_v2', 'product_disabled']], 'seller item_removed'],
  ['owner', 'closes', 'payPalOffered', [], 'seller item_removed', 'void'],
  ['owner', 'closes', 'agreed', [], 'seller auto_settlement'],
  ['owner', 'closes', 'sellerConfirmed', [], 'seller auto_settlement'],
  ['owner', 'closes', 'buyerConfirmed', [], 'buyer confirm_exchange'],
  ['owner', 'closes', 'paid', [], 'seller auto_settlement', 'refunded'],
  ['owner', 'closes', 'paidAndHandedOver', [], 'seller auto_settlement', 'refunded'],
  ['owner', 'closes', 'paidAndReceived', [], 'buyer paypal_transferred 30', 'paid'],
  ['owner', 'closes', 'paidForShipping', [], 'seller auto_settlement', 'refunded'],
  ['owner', 'closes', 'askedToCancel', [['request_cancel_deal', 'nobody there']], 'seller reject_cancel_deal', 'paid'],
  ['owner', 'closes', 'shipped', [['request_cancel_deal', 'nobody there'], ['buyer_received', 'done']], 'buyer buyer_received', 'paid'],

  ['buyer', 'deactivates', 'offered', [['sellerAcceptOffer_v2', 'nobody there'], ['sellerRejectOffer_v2', 'done']], 'seller reject 30'],
  ['buyer', 'deactivates', 'payPalOffered', [['sellerAcceptOffer_v2', 'nobody there'], ['seller_reject_paypal_offer', 'done']], 'seller reject 30', 'void'],
  ['owner', 'deactivates', 'sellerOffered', [['buyerAcceptOffer_v2', 'product_disabled'], ['buyerRejectOffer_v2', 'done']], 'buyer reject 30'],
  ['owner', 'deactivates', 'payPalOffered', [['buyerCancelOffer_v2', 'done']], 'buyer cancel_offer 30', 'void'],
  ['owner', 'deactivates', 'paid', [['cancel_deal', 'done']], 'buyer cancel_deal', 'refunded'],

  ['buyer', 'blocks', 'offered', [['sellerAcceptOffer_v2', 'sender_is_blocked_by_recipient'], ['sellerRejectOffer_v2', 'done']], 'seller reject 30'],
  ['owner', 'blocks', 'offered', [['buyerProposeOffer_v2', 'sender_is_blocked_by_recipient'], ['buyerCancelOffer_v2', 'done']], 'buyer cancel_offer 30'],
  ['owner', 'blocks', 'toBePaid', [['cancel_deal', 'done']], 'buyer cancel_deal'],
  ['owner', 'blocks', 'paid', [['cancel_deal', 'done']], 'buyer cancel_deal', 'refunded'],
  ['buyer', 'blocks', 'paid', [['seller_exchanged_in_person', 'done'], ['seller_exchanged_rate', 'done']], 'seller thanks_using_tolvane', 'held'],
  ['buyer', 'blocks', 'paidForShipping', [['seller_shipped', 'done']], 'seller seller_shipped', 'paid'],
  ['owner', 'blocks', 'agreed', [['buyerConfirmItemExchanged_v3', 'done']], 'buyer confirm_exchange'],
])('the %s %s at "%s"', async (goer, how, stage, attempts, end, order) => {
  const deal = await dealAt(stage)
  const [leaver, other] = goer === 'buyer' ? [deal.buyer, deal.seller] : [deal.seller, deal.buyer]
  await GOING[how](leaver, other)
  for (const [step, outcome] of attempts)
    expect([step, await outcomeOf(deal.take(other, step, { price: 30 }))]).toEqual([step, outcome])
  expect((await deal.story()).at(-1)).toBe(end)
  expect(await orderOf(deal)).toBe(order)
})

test.each(['buyer', 'owner'] as const)(
  'when the %s of a gift closes the account, nobody travels in vain',
  async (goer) => {
    const deal = await dealAt(undefined, { price: 0 })
    const rival = new TestDeal(deal.listing, deal.seller, await registeredPerson())
    for (const one of [rival, deal]) {
      one.topicId = (await storedTopic(one.listing, one.buyer))._id
      await one.byBuyer('request_pick_up')
    }
    await deal.bySeller('accept_pick_up')
    await deal.bySeller('request_cancel_deal')
    const [leaver, other] = goer === 'buyer' ? [deal.buyer, deal.seller] : [deal.seller, deal.buyer]
    await GOING.closes(leaver)
    expect((await outboxOf(other.id))[0]?.text).toBe('Your deal for a gift has ended by itself')
    const isThere = goer === 'buyer'
    expect((await rival.story()).at(-1)).toBe(isThere ? 'seller relist' : 'seller item_sold Robin T.')
    expect(await rival.storedChat()).toMatchObject({
      state: isThere ? 'state_listing' : 'state_item_sold_to_other',
    })
    expect(await deal.storedListing()).toMatchObject({ product_status: 1, is_shutdown: !isThere })
  },
)

test.each<[Stage, outcome: string, status: number]>([
  ['agreed', 'was done, and outlasts the account', 2],
  ['paidForShipping', 'ends with the account', 1],
])('after two weeks without a word a deal at "%s" %s', async (stage, _, product_status) => {
  const deal = await dealAt(stage)
  await records.update(await deal.storedChat(), { sold_at: new Date(Date.now() - 15 * 86_400_000) })
  await GOING.closes(deal.seller)
  expect(await deal.storedListing()).toMatchObject({ product_status })
})
