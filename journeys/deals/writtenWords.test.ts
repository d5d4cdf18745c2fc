import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { emailPerson, ownAddress } from '../../testing/accounts'
import { writingAbout } from '../../testing/chats'
import { TestDeal } from '../../testing/deals'
import { goOffline, goOnline, holdCalls } from '../../testing/network'
import { openRoute } from '../../testing/routeSamples'
import { confirmAlert, field, logInByEmail, openLoginDialog, pickProfilePhoto } from '../people/signInSteps'
import { button, openPhone, passSplash, pressBack, tab } from '../phone/phone'
import { inputBox, message, named, openChat, say } from './chatSteps'
import {
  chooseInMenu,
  expectButtons,
  firstOffer,
  openStall,
  pressInBar,
  pressInSheet,
  sees,
} from './dealSteps'

const COMPLAINT = 'Came an hour late and did not write, but paid what we had agreed.'
const REPORT = 'Flag inappropriate user'

const holds = (page: Page, name: string, text: string) =>
  expect.poll(() => field(page, name).inputValue()).toBe(text)

const closeSheet = async (page: Page) => {
  await pressBack(page)
  await page.getByRole('dialog').waitFor({ state: 'detached' })
}

test('a complaint, a price and a report outlast Back, a dead line and a restart, until each has arrived', async () => {
  const [sold, open, bea] = await Promise.all([openStall(), openStall(), named('Bea')])
  await new TestDeal(sold.listing, sold.seller, bea).reach('exchanged')
  await new TestDeal(open.listing, open.seller, bea).reach('open')
  const page = await openPhone({ as: bea })

  await openChat(page, sold.listing.name)
  await pressInBar(page, 'Unhappy')
  await field(page, 'Your comment').fill(COMPLAINT)
  await closeSheet(page)
  await button(page, 'Back').tap()

  await openChat(page, open.listing.name)
  await pressInBar(page, 'Make Offer')
  await goOffline(page)
  await firstOffer(page, 27, 'Cash')
  await pressInBar(page, 'Make Offer')
  await holds(page, 'Your offer', '27')
  await closeSheet(page)
  await button(page, 'Back').tap()

  await openChat(page, sold.listing.name)
  await pressInBar(page, 'Unhappy')
  await holds(page, 'Your comment', COMPLAINT)
  await pressInSheet(page, 'Done')
  await expectButtons(page, 'Unhappy', 'Happy')
  await chooseInMenu(page, REPORT)
  await field(page, REPORT).fill('He shouted')
  await pressInSheet(page, 'Flag')
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  await goOnline(page)
  await page.reload()
  await passSplash(page)
  await openChat(page, sold.listing.name)
  await pressInBar(page, 'Unhappy')
  await holds(page, 'Your comment', COMPLAINT)
  await pressInSheet(page, 'Done')
  await sees(page, COMPLAINT)
  await chooseInMenu(page, REPORT)
  await holds(page, REPORT, 'He shouted')
  await pressInSheet(page, 'Flag')
  await confirmAlert(page, 'Thanks for flagging')
  await chooseInMenu(page, REPORT)
  await holds(page, REPORT, '')
  await closeSheet(page)
  await button(page, 'Back').tap()

  await openChat(page, open.listing.name)
  await pressInBar(page, 'Make Offer')
  await holds(page, 'Your offer', '27')
  await firstOffer(page, 27, 'Cash')
  await pressInBar(page, 'Offered £27')
  await holds(page, 'Your offer', '')
})

test('a message outlasts the end of its writer’s session, sent or not', async () => {
  const [{ listing }, writer] = await Promise.all([openStall(), emailPerson()])
  await writingAbout(listing, writer.id)(writer, 'Hello')
  const page = await openPhone({ as: writer })
  await openChat(page, listing.name)
  const letGo = await holdCalls(page, 'tolvane:itemchat_send_message_v2')
  await say(page, 'Is it still there?')
  await inputBox(page).fill('I could come on')
  await writer.logOut()
  letGo()
  await confirmAlert(page, 'login again')
  await button(page, 'Continue with Email').waitFor()
  // Meanwhile the writer looks for the password, and the browser drops the page.
  await page.reload()
  await passSplash(page)
  await openLoginDialog(page)
  await logInByEmail(page, writer.email)
  await button(page, 'Edit My Shop').waitFor()
  await openChat(page, listing.name)
  await message(page, 'Is it still there?').waitFor()
  await holds(page, 'Type a message', 'I could come on')
})

test('what is changed of a shop outlasts a restart and the end of a session, until it is given up', async () => {
  const writer = await emailPerson()
  const page = await openPhone({ as: writer })
  const open = () => openRoute(page, 'EditProfilePage', {})
  const seeMyShop = async () => {
    await tab(page, 'My Shop').tap()
    await button(page, 'Edit My Shop').waitFor()
  }
  await open()
  await field(page, 'Introduce yourself').fill('Half a thought')
  await page.reload()
  await passSplash(page)
  await open()
  await holds(page, 'Introduce yourself', 'Half a thought')

  await writer.logOut()
  await confirmAlert(page, 'login again')
  await logInByEmail(page, writer.email)
  await seeMyShop()
  await open()
  await holds(page, 'Introduce yourself', 'Half a thought')
  await button(page, 'Close').tap()
  await button(page, 'Confirm').tap()
  await field(page, 'Introduce yourself').waitFor({ state: 'detached' })
  await seeMyShop()
  await open()
  await holds(page, 'Introduce yourself', '')
})

test('a sign-up form is as it was left, without the password', async () => {
  const page = await openPhone()
  const address = ownAddress()
  const openForm = async () => {
    await openLoginDialog(page)
    await button(page, 'Continue with Email').tap()
  }
  await openForm()
  await pickProfilePhoto(page)
  await field(page, 'What’s your name?').fill('Ada Lovelace')
  await field(page, 'What’s your email?').fill(address)
  await field(page, 'Create a password').fill('engine number one')
  await button(page, 'Close').tap()

  await openForm()
  await holds(page, 'What’s your name?', 'Ada Lovelace')
  await holds(page, 'What’s your email?', address)
  await holds(page, 'Create a password', '')
  await button(page, 'Change your profile photo').waitFor()
})
