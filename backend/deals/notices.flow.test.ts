import { expect, test } from 'vitest'
import { ownAddress, ownNumber } from '../../testing/accounts'
import { backstage, records, runSql } from '../../testing/backstage'
import { writingAbout } from '../../testing/chats'
import { dealAt, type Stage, TestDeal } from '../../testing/deals'
import { openMarket } from '../../testing/market'
import { outboxOf, type Person } from '../../testing/people'
import { storedTopic } from '../../testing/storedRecords'
import { SUPPORT_ID } from '../seed/basics'

async function confirm({ id }: Person, account: { email?: string; username?: string }) {
  await records.update({ recordType: 'priv_user', _id: id }, account)
  const verified = { email_verified: !!account.email, mobile_verified: !!account.username }
  await records.update({ recordType: 'tolvane_user', _id: id }, verified)
}

const block = (by: Person, other: Person) =>
  by.call('tolvane:block_user', { tolvane_user_typed_id: other.reference.id })

const relistWhenPaused = async (deal: TestDeal) => {
  await deal.buyer.call('tolvane:update_user', { remind_email_offers_received: false })
  await deal.buyer.call('tolvane:deactivate_account')
  await deal.relist()
}

const cancelTwice = async ({ byBuyer, bySeller }: TestDeal) => {
  await byBuyer('request_cancel_deal')
  await bySeller('reject_cancel_deal')
  await byBuyer('request_cancel_deal')
}

test.each<[Stage, 'buyer' | 'seller', string, number, (deal: TestDeal) => Promise<unknown>]>([
  ['paidForShipping', 'seller', 'You are asked to cancel your deal for £30 by PayPal', 2, cancelTwice],
  [
    'paid',
    'seller',
    'Your deal for £30 by PayPal has been cancelled',
    1,
    ({ byBuyer }) => byBuyer('cancel_deal'),
  ],
  ['agreed', 'buyer', 'Your deal for £30 in cash has been cancelled', 1, relistWhenPaused],
])(
  'neither a block, an earlier mail, a switch nor a pause hides from anybody how a deal ends: "%s", %s',
  async (stage, side, words, times, end) => {
    const deal = await dealAt(stage)
    const told = deal[side]
    const other = side === 'buyer' ? deal.seller : deal.buyer
    const [email, username] = [ownAddress(), ownNumber()]
    await confirm(told, { email, username })
    await writingAbout(deal.listing, deal.buyer.id)(other, 'See you on Saturday!')
    await block(told, other)
    await end(deal)
    const letters = await outboxOf(email)
    expect(letters.filter(({ subject }) => subject === words)).toHaveLength(times)
    // The SMS that told of the payment must not be the last one.
    expect(await outboxOf(username)).toHaveLength(times)
  },
)

test('whoever has refused to cancel a gift hears when it goes to somebody else within the hour', async () => {
  const deal = await dealAt(undefined, { price: 0 })
  deal.topicId = (await storedTopic(deal.listing, deal.buyer))._id
  const email = ownAddress()
  await confirm(deal.buyer, { email })
  await deal.byBuyer('request_pick_up')
  await deal.bySeller('accept_pick_up')
  // What the listing costs later does not concern whom it was promised to.
  await records.update(deal.listing, { price: 40 })
  await deal.bySeller('request_cancel_deal')
  await deal.byBuyer('reject_cancel_deal')
  await deal.relist()
  expect((await outboxOf(email)).map(({ subject }) => subject).slice(0, 2)).toEqual([
    'Your deal for a gift has been cancelled',
    'You are asked to cancel your deal for a gift',
  ])
})

test('to whom no mail reaches, each request to cancel comes by SMS, whatever is switched off or paused', async () => {
  const deal = await dealAt('paidForShipping')
  const username = ownNumber()
  await confirm(deal.seller, { username })
  await deal.seller.call('tolvane:update_user', { remind_sms_offers_received: false })
  await cancelTwice(deal)
  expect(await outboxOf(username)).toHaveLength(2)
  await deal.bySeller('reject_cancel_deal')
  await deal.seller.call('tolvane:deactivate_account')
  await deal.byBuyer('request_cancel_deal')
  expect(await outboxOf(username)).toHaveLength(3)
})

test('whoever pauses the account before a meeting still hears what the other side writes', async () => {
  const deal = await dealAt('agreed')
  const email = ownAddress()
  await confirm(deal.seller, { email })
  await deal.seller.call('tolvane:deactivate_account')
  await writingAbout(deal.listing, deal.buyer.id)(deal.buyer, 'Are you coming?')
  expect(await outboxOf(email)).toHaveLength(1)
})

test('whoever has yet to confirm a new address hears at the former one, but at both how a deal ends', async () => {
  const deal = await dealAt('agreed')
  const [email, newer] = [ownAddress(), ownAddress()]
  await confirm(deal.buyer, { email })
  await deal.buyer.call('tolvane:update_user', { email: newer })
  const write = writingAbout(deal.listing, deal.buyer.id)
  await write(deal.buyer, 'Come on Monday')
  await write(deal.seller, 'Is your husband at home?')
  await deal.relist()
  const textsTo = async (address: string) => JSON.stringify(await outboxOf(address))
  const ended = 'Your deal for £30 in cash has been cancelled'
  expect(await textsTo(email)).toMatch(new RegExp(`${ended}.*You have a new message`))
  expect(await textsTo(newer)).toContain(ended)
})

test('a deal that ends is told to an address that was never confirmed, and then by SMS too', async () => {
  const deal = await dealAt('agreed')
  const [email, username] = [ownAddress(), ownNumber()]
  await confirm(deal.buyer, { username })
  await records.update({ recordType: 'priv_user', _id: deal.buyer.id }, { email })
  await deal.relist()
  expect([await outboxOf(email), await outboxOf(username)]).toMatchObject([
    [{ text: expect.stringContaining('has been cancelled') }],
    [{ text: expect.stringContaining('has been cancelled') }],
  ])
})

test('that PayPal does not give money back reaches also those who have the app open', async () => {
  const { buyer, storedChat } = await dealAt('paid')
  const username = ownNumber()
  await confirm(buyer, { username })
  const openApp = await buyer.subscribe(buyer.channel)
  const news = { senderId: SUPPORT_ID, type: 'normal', content: 'PayPal does not give it back' } as const
  await backstage.postMessages(await storedChat(), [news], { byTimer: true, isVital: true })
  await openApp.close()
  expect(await outboxOf(username)).toMatchObject([{ text: expect.stringContaining(news.content) }])
})

test('a message about an agreed deal is mailed also to those who have the app open, and again once they have left', async () => {
  const deal = await dealAt('agreed')
  const email = ownAddress()
  await confirm(deal.buyer, { email })
  const openApp = await deal.buyer.subscribe(deal.buyer.channel)
  const write = writingAbout(deal.listing, deal.buyer.id)
  await write(deal.seller, 'At five')
  await openApp.close()
  await expect.poll(() => runSql`select from event_connection where person_id = ${deal.buyer.id}`).toEqual([])
  await write(deal.seller, 'I am ill, please do not come')
  expect(await outboxOf(email)).toHaveLength(2)
})

test('a message about an agreed deal also goes, without its words, to an address that was never confirmed', async () => {
  const deal = await dealAt('agreed')
  const email = ownAddress()
  await records.update({ recordType: 'priv_user', _id: deal.buyer.id }, { email })
  await writingAbout(deal.listing, deal.buyer.id)(deal.seller, 'I am ill, please do not come')
  expect(await outboxOf(email)).toMatchObject([{ text: expect.not.stringContaining('ill') }])
})

test('who has confirmed nothing is not named to a seller who has yet to answer', async () => {
  const deal = await dealAt('offered')
  await deal.bySeller('sellerRejectOffer_v2')
  await deal.byBuyer('buyerProposeOffer_v2', { price: 40 })
  expect((await outboxOf(deal.seller.id)).map(({ text }) => text)).toEqual([
    'Robin T. offered £40 for “Garden bench”',
    'Somebody offered £30 for “Garden bench”',
  ])
})

test('whoever has only pressed buttons is mailed what has happened, in no words of the other side', async () => {
  const deal = await dealAt('paidForShipping')
  const email = ownAddress()
  await confirm(deal.buyer, { email })
  await deal.bySeller('seller_shipped')
  const subject = expect.stringMatching(/^The seller has sent the parcel of your deal for £30/)
  expect(await outboxOf(email)).toMatchObject([{ subject }])
})

test('nothing else crosses a block', async () => {
  const deal = await dealAt('paid')
  await block(deal.buyer, deal.seller)
  await deal.bySeller('seller_exchanged_in_person')
  expect((await outboxOf(deal.buyer.id))[0]?.text).not.toContain('you now have')
})

/** A chat in which the buyer has yet to do anything. */
async function silentChat() {
  const { post, seller, reader } = await openMarket()
  const deal = new TestDeal(await post('Bench'), seller, reader)
  deal.topicId = (await storedTopic(deal.listing, reader))._id
  const email = ownAddress()
  await confirm(deal.buyer, { email })
  return { deal, subjects: async () => (await outboxOf(email)).map(({ subject }) => subject) }
}

test('whoever has not written is not made the buyer, nor asked to pay by PayPal, nor mailed words of the seller', async () => {
  const { deal, subjects } = await silentChat()
  const steps = ['sellerQuickBuy_v2', 'sellerOfferAndBuyerAccept_v2', 'seller_propose_paypal_offer'] as const
  for (const step of steps)
    await expect(deal.bySeller(step, { price: 5 })).rejects.toThrow('have not written')
  await writingAbout(deal.listing, deal.buyer.id)(deal.seller, 'Your payment has failed')
  expect(await subjects()).toEqual(['You have a new message'])
})

test('whoever has done nothing but accept hears that the deal is undone', async () => {
  const { deal, subjects } = await silentChat()
  await deal.bySeller('sellerProposeOffer_v2', { price: 5 })
  await deal.byBuyer('buyerAcceptOffer_v2', { price: 5 })
  await deal.relist()
  expect(await subjects()).toContain('Your deal for £5 in cash has been cancelled')
})
