import { expect, test } from 'vitest'
import { emailPerson } from '../../testing/accounts'
import { writingAbout } from '../../testing/chats'
import { TestDeal } from '../../testing/deals'
import { confirmAlert, giveName, logInByEmail } from '../people/signInSteps'
import { button, heading, openPhone, tab } from '../phone/phone'
import { chatsTab, inboxRow, message, named, openChat, readyMessages } from './chatSteps'
import {
  chooseInMenu,
  expectButtons,
  firstOffer,
  openChatWith,
  openStall,
  pressInAlert,
  pressInBar,
  sees,
} from './dealSteps'

test('a visitor’s offer goes on in the account, which had asked about the listing before', async () => {
  const [stall, account] = await Promise.all([openStall(), emailPerson()])
  await writingAbout(stall.listing, account.id)(account, 'Is it still there?')
  const [sam, guest] = await Promise.all([stall.sam(), stall.visitor()])
  await guest.getByRole('checkbox').first().tap()
  await button(guest, /offer another price$/).tap()
  await giveName(guest, 'Gail')
  await firstOffer(guest, 32, 'Cash')
  await openChatWith(sam, 'Gail')
  await expectButtons(guest, 'Offered £32')

  await button(guest, 'Back').tap()
  await button(guest, 'Back').tap()
  await tab(guest, 'My Shop').tap()
  await logInByEmail(guest, account.email)
  await heading(guest, 'Robin T.').waitFor()
  await guest.getByRole('tab', { name: /^Saved/ }).tap()
  await button(guest, new RegExp(`^${stall.listing.name},`)).waitFor()
  await button(guest, 'Back').tap()
  await openChat(guest, stall.listing.name)
  for (const page of [guest, sam]) await message(page, 'Is it still there?').waitFor()
  await pressInBar(sam, 'Accept')
  await expectButtons(guest, 'Tap here after successful exchange')
  expect(await stall.stored()).toMatchObject({ buyer: account.reference })
})

test('a buyer gets out of an offer to somebody who blocks her, and out of a paid deal with somebody who is gone', async () => {
  const [stall, other, bea] = await Promise.all([openStall(), openStall(), named('Bea')])
  const offer = await new TestDeal(stall.listing, stall.seller, bea).reach('offered')
  const paid = await new TestDeal(other.listing, other.seller, bea).reach('paid')
  const page = await openPhone({ as: bea })
  await openChat(page, stall.listing.name)
  await readyMessages(page).waitFor()
  await stall.seller.call('tolvane:block_user', { tolvane_user_typed_id: bea.reference.id })
  await other.seller.call('tolvane:confirm_close_account')

  await readyMessages(page).waitFor({ state: 'hidden' })
  await pressInBar(page, 'Offered £30')
  await pressInAlert(page, 'Cancel offer')
  await expect.poll(offer.storedChat).toMatchObject({ state: 'state_listing', counterValue: 0 })

  await button(page, 'Back').tap()
  await chatsTab(page).tap()
  await inboxRow(page, 'Removed Listing').tap()
  await confirmAlert(page, 'no longer on Tolvane')
  await chooseInMenu(page, 'Cancel this deal')
  await pressInAlert(page, 'Yes')
  await sees(page, 'You cancelled this deal')
  await expect.poll(paid.storedChat).toMatchObject({ sold: false })
})

test('a paid deal goes its way to the end, although the buyer has blocked the seller', async () => {
  const [stall, bea] = await Promise.all([openStall(), named('Bea')])
  const deal = await new TestDeal(stall.listing, stall.seller, bea).reach('paidForShipping')
  await bea.call('tolvane:block_user', { tolvane_user_typed_id: stall.seller.reference.id })
  const [sam, page] = await Promise.all([stall.sam(), openPhone({ as: bea })])
  await openChatWith(sam, 'Bea')
  await pressInBar(sam, 'Shipped')
  await openChat(page, stall.listing.name)
  await pressInBar(page, 'Received')
  await expect.poll(deal.storedChat).toMatchObject({ buyer_confirm_exchanged: true })
})
