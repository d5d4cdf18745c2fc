import { expect, test } from 'vitest'
import { runSql } from '../../testing/backstage'
import { dealAt, type Stage, TestDeal } from '../../testing/deals'
import { registeredPerson } from '../../testing/people'

// The embedded database runs one call after the other; on a PostgreSQL server these truly meet.

const ROUNDS = 8

async function inRounds(round: (index: number) => Promise<void>) {
  await Promise.all(Array.from({ length: ROUNDS }, (_, index) => round(index)))
}

/** "won", or what each loser is told. */
const race = (...calls: Promise<unknown>[]) =>
  Promise.all(calls.map((call) => call.then(() => 'won').catch((error) => error.message)))

test.each<[Stage, number]>([
  ['offered', 1],
  ['payPalOffered', 1],
  ['offered', 3],
])('six buyers at "%s" are accepted at once, with %i in stock', (stage, inventory) =>
  inRounds(async () => {
    const { listing, seller } = await dealAt(undefined, { inventory_state: 'quantity', inventory })
    const deals: TestDeal[] = []
    while (deals.length < 6)
      deals.push(await new TestDeal(listing, seller, await registeredPerson()).reach(stage))

    const outcomes = await race(...deals.map((deal) => deal.bySeller('sellerAcceptOffer_v2')))
    expect([...outcomes].sort()).toEqual([
      ...Array(6 - inventory).fill('product_sold'),
      ...Array(inventory).fill('won'),
    ])
    const chats = await Promise.all(deals.map((deal) => deal.storedChat()))
    expect(chats.map(({ sold, state }) => (sold ? 'won' : state))).toEqual(
      outcomes.map((outcome) => (outcome === 'won' ? outcome : 'state_item_sold_to_other')),
    )
    expect(await deals[0]?.storedListing()).toMatchObject({ inventory: 0, product_status: 2 })
    const charged =
      await runSql`select from paypal_order where product_id = ${listing._id} and state <> 'void'`
    expect(charged).toHaveLength(stage === 'payPalOffered' ? 1 : 0)
  }),
)

test('of an acceptance and a withdrawal one wins, and the chat tells the loser which', () =>
  inRounds(async (index) => {
    const deal = await dealAt('offered')
    const steps = [() => deal.bySeller('sellerAcceptOffer_v2'), () => deal.byBuyer('buyerCancelOffer_v2')]
    const outcomes = await race(...(index % 2 ? steps.reverse() : steps).map((step) => step()))
    expect([...outcomes].sort()).toEqual(['unexpected_topic_state', 'won'])
    const isSold = outcomes[index % 2] === 'won'
    expect(await deal.story()).toEqual([
      'buyer offer 30',
      isSold ? 'seller accept 30' : 'buyer cancel_offer 30',
    ])
    expect(await deal.storedListing()).toMatchObject({ product_status: isSold ? 2 : 1 })
  }))

test('both sides confirm at once, and rate at once', () =>
  inRounds(async () => {
    const deal = await dealAt('agreed')
    await Promise.all([
      deal.byBuyer('buyerConfirmItemExchanged_v3'),
      deal.bySeller('sellerConfirmItemExchanged_v3'),
    ])
    await Promise.all([deal.byBuyer('buyerRate_v3'), deal.bySeller('sellerRate_v3')])
    const types = (await deal.messages()).map(({ type }) => type)
    expect(types.slice(2, 4)).toEqual(['system:confirm_exchange', 'system:exchanged'])
    expect(await deal.storedChat()).toMatchObject({ state: 'state_ended' })
    expect(
      await runSql`select from rating where product = ${deal.listing._id} and fields ? 'other_rating'`,
    ).toHaveLength(2)
  }))
