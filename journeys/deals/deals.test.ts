import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { STATUS_ACTIVE, STATUS_SOLD } from '../../contract/listings/listingRecords'
import { emailPerson } from '../../testing/accounts'
import { records } from '../../testing/backstage'
import { goOffline, goOnline, holdCalls } from '../../testing/network'
import { confirmAlert, field, giveName, logInByEmail } from '../people/signInSteps'
import { button, tab } from '../phone/phone'
import { messageList, say } from './chatSteps'
import {
  chooseInMenu,
  counterOffer,
  dealBar,
  expectButtons,
  firstOffer,
  offerFromListing,
  openChatWith,
  openStall,
  pressInAlert,
  pressInBar,
  pressInSheet,
  rateHappy,
  sees,
  textOn,
} from './dealSteps'

const EXCHANGE = 'Tap here after successful exchange'
const CASH_ANSWERS = ['Reject', 'Request via PayPal', 'Accept']

/**
 * Begins on a page above a tab's root. Finds the rating by `rater` on the person's trust list, and below it the one
 * given in return.
 */
async function findOnTrustList(page: Page, rater: string, got: string | RegExp, gave: string | RegExp) {
  await button(page, 'Back').tap()
  await tab(page, 'My Shop').tap()
  await page.getByRole('tab', { name: /^Trust/ }).tap()
  await page.getByRole('link', { name: rater }).waitFor()
  await sees(page, got)
  await button(page, 'Show the feedback given in return').tap()
  await sees(page, gave)
}

test('two people haggle, agree on cash, hand over and rate, and a third learns that it is gone', async () => {
  const stall = await openStall()
  const [sam, bea, tom] = await Promise.all([stall.sam(), stall.visitor('Bea'), stall.visitor('Tom')])

  await offerFromListing(tom, 10)
  await offerFromListing(bea, 20)
  await expectButtons(bea, 'Offered £20')
  await openChatWith(sam, 'Bea')
  await sees(sam, 'The buyer offered you £20 cash')
  await expectButtons(sam, ...CASH_ANSWERS)

  await counterOffer(sam, 35)
  await sees(bea, 'Sam offered to sell for £35 cash in person')
  await expectButtons(bea, 'Reject', 'Accept £35')
  await counterOffer(bea, 28)
  await sees(sam, 'The buyer offered you £28 cash')
  await pressInBar(bea, 'Offered £28')
  await field(bea, 'Your offer').fill('0')
  await pressInSheet(bea, 'Update offer')
  await confirmAlert(bea, 'Please offer a valid price')
  await field(bea, 'Your offer').fill('30')
  await pressInSheet(bea, 'Update offer')
  await sees(sam, 'The buyer offered you £30 cash')

  // The second tap lands where the next step's button has appeared.
  await dealBar(sam).getByRole('button', { name: 'Accept' }).dblclick({ delay: 80 })
  await sees(bea, 'Congrats! Sam accepted your £30 cash in person offer')
  await Promise.all([expectButtons(sam, EXCHANGE), expectButtons(bea, EXCHANGE)])
  await Promise.all([sees(sam, 'You have sold'), sees(bea, 'You have bought'), sees(tom, 'You missed out')])
  await sees(tom, 'Sorry, someone else just bought this item')
  await expectButtons(tom, "See Sam's other items")
  expect(await stall.stored()).toMatchObject({ product_status: STATUS_SOLD, acceptedCounterOffer: 30 })
  await button(tom, 'Back').tap()
  await button(tom, 'Back').tap()
  await button(tom, new RegExp(`^${stall.listing.name},.*Sold`, 'i')).waitFor()

  await pressInBar(bea, EXCHANGE)
  await rateHappy(bea, 'Just as described')
  await sees(bea, 'Waiting for the other side to confirm exchange')
  await pressInBar(sam, 'Confirm exchange')
  await sees(bea, 'Your Tolvane exchange is now complete')
  await sees(sam, 'Just as described')

  await pressInBar(sam, 'Unhappy')
  await field(sam, 'Your comment').fill('Came late')
  await pressInSheet(sam, 'Done')
  await confirmAlert(sam, 'only 41 more characters to go')
  await field(sam, 'Your comment').and(sam.locator(':focus')).waitFor()
  await field(sam, 'Your comment').fill('Came an hour late and did not write, but paid what we had agreed.')
  await pressInSheet(sam, 'Done')
  await sees(bea, 'Sam gave you a suggestion')
  await Promise.all([expectButtons(sam), expectButtons(bea)])
  expect(await textOn(bea, 'You offered £20 cash in person').count()).toBe(1)
  expect(await records.get('tolvane_user', stall.seller.id)).toMatchObject({ thumbsUpCount: 1 })

  await button(bea, 'Back').tap()
  await Promise.all([
    findOnTrustList(sam, 'Bea T.', 'Just as described', /^Came an hour late/),
    findOnTrustList(bea, 'Sam T.', /^Came an hour late/, 'Just as described'),
  ])
})

test('a free item is asked for, promised, called off, and picked up after all', async () => {
  const stall = await openStall({ price: 0 })
  const [sam, bea] = await Promise.all([stall.sam(), stall.visitor('Bea')])
  const requestAndAccept = async () => {
    await pressInBar(bea, 'Request pick up')
    await expectButtons(sam, 'Reject', 'Accept')
    await pressInBar(sam, 'Accept')
    await expectButtons(bea, EXCHANGE)
  }

  await button(bea, /^Hi/).last().tap()
  await pressInBar(bea, 'Request pick up')
  await openChatWith(sam, 'Bea')
  await sees(sam, 'Bea has sent a pick up request')
  await pressInBar(bea, 'Pick up requested')
  await button(bea, 'Yes').tap()
  await sees(sam, 'This request has been canceled')
  await requestAndAccept()

  await chooseInMenu(bea, 'Cancel this deal')
  await pressInAlert(bea, 'Yes')
  await sees(sam, 'The buyer requested to cancel this deal')
  await pressInBar(sam, 'Reject')
  await expectButtons(bea, EXCHANGE)
  await chooseInMenu(sam, 'Cancel this deal')
  await pressInAlert(sam, 'Yes')
  await pressInBar(bea, 'Accept')
  await sees(sam, 'Bea agreed to cancel this deal')
  expect(await stall.stored()).toMatchObject({ product_status: STATUS_ACTIVE })

  await requestAndAccept()
  await pressInBar(sam, /exchange$/)
  await pressInBar(bea, 'Confirm exchange')
  await Promise.all([sam, bea].map((page) => sees(page, 'Your Tolvane exchange is now complete')))
  await Promise.all([rateHappy(sam), rateHappy(bea)])
  await Promise.all([sees(bea, 'Sam gave you a thumbs up'), sees(sam, 'Bea gave you a thumbs up')])
  // A message that is only for the other side leaves no empty row.
  const rows = messageList(sam).getByRole('listitem')
  expect(await rows.filter({ hasNotText: /\S/ }).count()).toBe(0)
})

test('stock sells by the unit, and a listing is removed, put back and marked as sold in another chat', async () => {
  const stall = await openStall({ inventory_state: 'quantity', inventory: 2 })
  const [sam, bea, tom] = await Promise.all([stall.sam(), stall.visitor('Bea'), stall.visitor('Tom')])
  await Promise.all([offerFromListing(bea, 40), offerFromListing(tom, 25)])

  await openChatWith(sam, 'Bea')
  await pressInBar(sam, 'Accept')
  await expectButtons(bea, EXCHANGE)
  expect(await stall.stored()).toMatchObject({ product_status: STATUS_ACTIVE, inventory: 1 })
  await expectButtons(tom, 'Offered £25')

  await button(sam, 'Back').tap()
  await openChatWith(sam, 'Tom')
  await chooseInMenu(sam, 'Remove this item')
  await button(sam, 'Other reason').tap()
  await field(sam, 'Why are you removing it?').fill('It needs paint')
  await pressInSheet(sam, 'Done')
  await sees(tom, 'Sam has removed')
  await expectButtons(tom, "See Sam's other items")
  await expectButtons(bea, EXCHANGE)

  await pressInBar(sam, 'Relist item')
  await pressInAlert(sam, 'Add item back for sale')
  await sees(tom, 'Sam has added back this item for sale')
  await expectButtons(tom, 'Make Offer')

  await button(sam, 'Back').tap()
  await openChatWith(sam, 'Bea')
  await chooseInMenu(sam, 'Remove this item')
  await button(sam, 'I sold it on Tolvane').tap()
  await sam.getByRole('radio', { name: /Tom/ }).tap()
  await button(sam, 'Next').tap()
  await sam.getByRole('textbox').fill('33')
  await button(sam, 'Continue').tap()
  await sees(sam, 'Congrats! Tom accepted your £33 cash in person offer')
  await expectButtons(tom, EXCHANGE)
  expect(await stall.stored()).toMatchObject({ product_status: STATUS_SOLD, acceptedCounterOffer: 33 })

  await chooseInMenu(sam, 'Add item back for sale')
  await pressInAlert(sam, 'Add item back for sale')
  await expectButtons(tom, 'Make Offer')
  expect(await stall.stored()).toMatchObject({ product_status: STATUS_ACTIVE, inventory: 1 })
})

test('a buyer with only a name makes a deal, and logs in to rate it', async () => {
  const [stall, account] = await Promise.all([openStall(), emailPerson()])
  const [sam, guest] = await Promise.all([stall.sam(), stall.visitor()])

  await button(guest, /offer another price$/).tap()
  await giveName(guest, 'Gail')
  await firstOffer(guest, 32, 'Cash')
  await openChatWith(sam, 'Gail')
  await say(sam, 'Could you do a bank transfer?')
  await pressInSheet(guest, 'Understand')

  await pressInBar(sam, 'Accept')
  await pressInBar(guest, EXCHANGE)
  await pressInBar(sam, 'Confirm exchange')
  await sees(guest, 'Log in to give feedback')
  await pressInBar(guest, 'Happy')
  await logInByEmail(guest, account.email)
  await field(guest, 'Your comment').fill('Lovely horse')
  await pressInSheet(guest, 'Done')

  await sees(sam, 'Robin gave you a thumbs up')
  await sees(guest, 'You offered £32 cash in person')
  expect(await records.find('topic', { product_id: stall.listing._id })).toMatchObject([
    { product_buyer_id: account.id, buyer_rated: true },
  ])
})

test('an acceptance of a price that has just changed, and one without network, are taken back', async () => {
  const stall = await openStall()
  const [sam, bea] = await Promise.all([stall.sam(), stall.visitor('Bea')])
  const releaseOffer = await holdCalls(bea, 'tolvane:buyerProposeOffer_v2')
  await offerFromListing(bea, 38)
  await sees(bea, 'You offered £38 cash in person')
  await expectButtons(bea)
  releaseOffer()
  await openChatWith(sam, 'Bea')
  const congratulation = textOn(sam, /Congrats! You accepted/)

  const release = await holdCalls(sam, 'tolvane:sellerAcceptOffer_v2')
  await pressInBar(sam, 'Accept')
  await congratulation.waitFor()
  await sees(sam, 'You have sold')
  await pressInBar(bea, 'Offered £38')
  await field(bea, 'Your offer').fill('5')
  await pressInSheet(bea, 'Update offer')
  await expectButtons(bea, 'Offered £5')
  release()
  await congratulation.waitFor({ state: 'detached' })
  await sees(sam, 'The buyer offered you £5 cash')
  await sees(sam, "You're selling")

  const offlineAlerts = await goOffline(sam)
  await pressInBar(sam, 'Accept')
  await expect.poll(() => dealBar(sam).hover().then(offlineAlerts)).toBeGreaterThan(0)
  await expectButtons(sam, ...CASH_ANSWERS)
  await pressInBar(bea, 'Offered £5')
  await pressInSheet(bea, 'Cancel offer')
  await expectButtons(bea, 'Make Offer')
  await goOnline(sam)
  await expectButtons(sam, 'Make Offer')
  await sees(sam, 'cancelled their £5 offer')
  expect(await congratulation.count()).toBe(0)
  expect(await stall.stored()).toMatchObject({ product_status: STATUS_ACTIVE })
})
