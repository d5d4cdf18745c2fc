import type { Page, Response } from 'playwright-core'
import { expect, test } from 'vitest'
import { STATUS_ACTIVE } from '../../contract/listings/listingRecords'
import { emailPerson } from '../../testing/accounts'
import { records, runSql } from '../../testing/backstage'
import { linkPayPal, TestDeal } from '../../testing/deals'
import { holdCalls, loseAnswers } from '../../testing/network'
import { confirmAlert, giveName, logInByEmail } from '../people/signInSteps'
import { button, openPhone, passSplash } from '../phone/phone'
import { chatsTab, messageList, named } from './chatSteps'
import {
  chooseInMenu,
  counterOffer,
  dealBar,
  expectButtons,
  finish,
  firstOffer,
  linkAccount,
  offerFromListing,
  openChatWith,
  openStall,
  payPalWindow,
  pressInAlert,
  pressInBar,
  rateHappy,
  sees,
} from './dealSteps'

const EXCHANGE = 'Tap here after successful exchange'

/** Returns to the app while PayPal's page is still open, until the app no longer waits for that page. */
async function glanceAt(page: Page) {
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await dealBar(page).getByRole('button').tap({ trial: true })
}

async function approveWithAddress(window: Page) {
  await window.getByLabel('Name').fill('Bea Tester')
  await window.getByLabel('Street and number').fill('7 Mill Lane')
  await window.getByLabel('Town').fill('Leeds')
  await window.getByLabel('Postcode').fill('LS1 4AB')
  await finish(window, 'Approve')
}

test('in person: the owner asks for PayPal, the deal is paid and refunded, then paid, handed over and rated', async () => {
  const stall = await openStall()
  const [sam, bea] = await Promise.all([stall.sam(), stall.visitor('Bea')])
  await offerFromListing(bea, 30)
  await openChatWith(sam, 'Bea')

  await finish(await payPalWindow(sam, () => pressInBar(sam, 'Request via PayPal')), 'Cancel')
  await linkAccount(await payPalWindow(sam, () => pressInBar(sam, 'Request via PayPal')))
  await sees(bea, 'Sam is requesting PayPal')
  await pressInBar(bea, 'Agree')
  const payment = await payPalWindow(bea, () => pressInBar(bea, 'Checkout'))
  await glanceAt(bea)
  await finish(payment, 'Approve')
  await pressInBar(bea, 'Checkout')
  await sees(bea, 'You secured the deal with your payment')
  await expectButtons(sam, EXCHANGE)

  await chooseInMenu(sam, 'Cancel this deal')
  await pressInAlert(sam, 'Yes')
  await sees(bea, 'Sam cancelled this deal')
  expect(await stall.stored()).toMatchObject({ product_status: STATUS_ACTIVE })

  await pressInBar(sam, 'Make Offer')
  await firstOffer(sam, 36, 'PayPal')
  await expectButtons(bea, 'Reject', 'Accept £36')
  await finish(await payPalWindow(bea, () => counterOffer(bea, 34)), 'Approve')
  await sees(sam, 'The buyer already authorised a £34 PayPal payment')
  await pressInBar(sam, 'Accept £34')

  await pressInBar(sam, EXCHANGE)
  await rateHappy(sam)
  await sees(sam, /stay with the item/)
  await sees(bea, 'Tapping below will release your payment to the seller')
  await pressInBar(bea, EXCHANGE)
  await pressInAlert(bea, 'Yes')
  await sees(sam, "Bea's PayPal payment has been released to you")
  await sees(sam, /^£34 paid to you by PayPal on /)
  await rateHappy(bea)
  await sees(sam, 'Bea gave you a thumbs up')
  await Promise.all([expectButtons(sam), expectButtons(bea)])
})

test('with shipping: a refused payment is made again, and the parcel is sent and received', async () => {
  const stall = await openStall()
  const [sam, bea] = await Promise.all([stall.sam(), stall.visitor('Bea')])
  const checkOut = async () => approveWithAddress(await payPalWindow(bea, () => pressInBar(bea, 'Checkout')))

  await offerFromListing(bea, 50, 'Shipping')
  await openChatWith(sam, 'Bea')
  await sees(sam, 'The buyer wants to make a secure £50 PayPal payment')
  const onboarding = await payPalWindow(sam, () => pressInBar(sam, 'Accept £50'))
  await onboarding.getByRole('checkbox').check()
  await linkAccount(onboarding)

  await checkOut()
  await sees(bea, 'PayPal was unable to process your payment')
  await sees(sam, /PayPal was unable to/)
  expect(await stall.stored()).toMatchObject({ product_status: STATUS_ACTIVE })

  await linkPayPal(stall.seller)
  await checkOut()
  await sees(sam, '7 Mill Lane')
  await pressInBar(sam, 'Shipped')
  await rateHappy(sam)
  await sees(sam, 'Waiting for the other side to confirm arrival')
  await pressInBar(bea, 'Received')
  await rateHappy(bea)
  await sees(sam, 'Bea gave you a thumbs up')

  // The details show the deal as the chat knows it when they are opened.
  await dealBar(sam).waitFor({ state: 'hidden' })
  await chooseInMenu(sam, 'Transaction Details')
  for (const text of ['Tolvane fee', '£43.50', 'Shipping address', 'LS1 4AB']) await sees(sam, text)
  const steps = sam.getByRole('listitem')
  for (const step of [/£50/, /shipped/i, /received/i]) await steps.filter({ hasText: step }).first().waitFor()
})

test('whoever links an account to accept an offer accepts none that has taken its place meanwhile', async () => {
  const stall = await openStall()
  const deal = new TestDeal(stall.listing, stall.seller, await named('Bea'))
  await deal.byBuyer('buyer_propose_paypal_offer', { price: 30 })
  const sam = await stall.sam()
  await openChatWith(sam, 'Bea')
  const page = await payPalWindow(sam, () => pressInBar(sam, 'Accept £30'))
  await deal.byBuyer('buyerCancelOffer_v2')
  await deal.byBuyer('buyerProposeOffer_v2', { price: 30 })
  const isAnswer = (reply: Response) => !!reply.request().postData()?.includes('sellerAcceptOffer')
  await Promise.all([sam.waitForResponse(isAnswer), linkAccount(page)])
  expect(await deal.storedChat()).toMatchObject({ sold: false, state: 'state_counter_offering' })
})

test("the buyer's Yes releases the payment also if the seller has confirmed while the question stood there", async () => {
  const stall = await openStall()
  const buyer = await named('Bea')
  const deal = await new TestDeal(stall.listing, stall.seller, buyer).reach('paid')
  const bea = await openPhone({ as: buyer })
  await chatsTab(bea).tap()
  await openChatWith(bea, 'Sam')
  await pressInBar(bea, EXCHANGE)
  await deal.bySeller('seller_exchanged_in_person')
  await sees(bea, 'Sam marked this exchange')
  await pressInAlert(bea, 'Yes')
  await sees(bea, 'Your Tolvane exchange is now complete')
})

test('a release whose answer is lost is told as open until the chat is known again', async () => {
  const stall = await openStall()
  const buyer = await named('Bea')
  await new TestDeal(stall.listing, stall.seller, buyer).reach('paid')
  const bea = await openPhone({ as: buyer })
  await chatsTab(bea).tap()
  await openChatWith(bea, 'Sam')
  await expectButtons(bea, EXCHANGE)
  const answerChat = await holdCalls(bea, 'tolvane:fetch_item_chat')
  const sent = await loseAnswers(bea, 'tolvane:buyer_exchanged_in_person', 3)
  await pressInBar(bea, EXCHANGE)
  await pressInAlert(bea, 'Yes')
  await expect.poll(() => sent.length).toBe(3)
  await sees(bea, /^No answer yet/)
  await expectButtons(bea)
  answerChat()
  await expectButtons(bea, 'Unhappy', 'Happy')
})

/** Gail offers £32 by PayPal, and is asked to log in. */
async function visitorAtLogin() {
  const [stall, account] = await Promise.all([openStall(), emailPerson()])
  const [guest] = await Promise.all([stall.visitor(), linkPayPal(stall.seller)])
  await button(guest, /offer another price$/).tap()
  await giveName(guest, 'Gail')
  await firstOffer(guest, 32, 'PayPal')
  return { stall, account, guest }
}

test('an offer goes nowhere if its listing changes while the visitor logs in', async () => {
  const { stall, account, guest } = await visitorAtLogin()
  // The app may tell of the change before or after the login.
  const news = guest.getByRole('alertdialog').filter({ hasText: 'Please read it again' })
  await guest.addLocatorHandler(news, (alert) => button(alert.page(), 'OK').tap())
  await records.update(stall.listing, { edited_at: new Date() })
  await logInByEmail(guest, account.email)
  await confirmAlert(guest, 'Your offer was not sent')
  expect(await runSql`select from paypal_order where product_id = ${stall.listing._id}`).toEqual([])
})

test('a visitor logs in before paying, and the offer goes on', async () => {
  const { stall, account, guest } = await visitorAtLogin()
  await finish(await payPalWindow(guest, () => logInByEmail(guest, account.email)), 'Approve')
  await expectButtons(guest, 'Offered £32')
  const [chat] = await records.find('topic', { product_id: stall.listing._id })
  expect(chat).toMatchObject({ product_buyer_id: account.id, has_paypal_order: true })
})

test('with shipping to a seller who has linked PayPal, the buyer pays with the offer, once however often it is sent', async () => {
  const stall = await openStall()
  const [sam, bea] = await Promise.all([stall.sam(), stall.visitor('Bea'), linkPayPal(stall.seller)])
  const sendings = await Promise.all([
    loseAnswers(bea, 'tolvane:buyer_create_paypal_order', 2),
    loseAnswers(bea, 'tolvane:buyer_propose_paypal_offer', 2),
  ])
  await approveWithAddress(await payPalWindow(bea, () => offerFromListing(bea, 45, 'Shipping')))
  await openChatWith(sam, 'Bea')
  await expectButtons(bea, 'Offered £45')
  // The offer shows before it is answered, so its repeats may still be on their way.
  await expect.poll(() => sendings.map((callIds) => callIds.length)).toEqual([3, 3])
  for (const callIds of sendings) expect(callIds).toEqual(Array(3).fill(callIds[0] ?? 'an id'))
  expect(await runSql`select from paypal_order where product_id = ${stall.listing._id}`).toHaveLength(1)
  for (const page of [sam, bea])
    await expect
      .poll(() =>
        messageList(page)
          .getByText(/offered .*£45/)
          .count(),
      )
      .toBe(1)

  await pressInBar(sam, 'Accept £45')
  await sees(sam, '7 Mill Lane')
  await pressInBar(sam, 'Shipped')
  await expectButtons(bea, 'Received')
})

test('an offer that was being paid when the system ended the app is sent by one press at the next start', async () => {
  const stall = await openStall()
  const [bea] = await Promise.all([stall.visitor('Bea'), linkPayPal(stall.seller)])
  const payment = await payPalWindow(bea, () => offerFromListing(bea, 35, 'PayPal'))
  await bea.goto('about:blank')
  await button(payment, 'Approve').tap()
  await payment.getByText('on your way back').waitFor()
  await bea.goto('/')
  await passSplash(bea)
  await pressInAlert(bea, 'Yes')
  await expectButtons(bea, 'Offered £35')
})
