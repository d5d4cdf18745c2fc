import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { SUPPORT_ID } from '../../backend/seed/basics'
import { backstage, records } from '../../testing/backstage'
import { addToChat, begunChat, fillChat, inboxOf, messagesOf, outgoing } from '../../testing/chats'
import { dealAt } from '../../testing/deals'
import { goOffline, goOnline, holdCalls, holdQueries } from '../../testing/network'
import { storedGroup } from '../../testing/storedRecords'
import { choosePhoto, confirmAlert } from '../people/signInSteps'
import { button, heading, openPhone, passSplash, tab } from '../phone/phone'
import {
  chatsTab,
  inboxRow,
  inputBox,
  message,
  messageList,
  named,
  openChat,
  readyMessages,
  say,
  unreadChats,
} from './chatSteps'
import { chooseInMenu, dealBar, expectButtons, openStall, pressInAlert, sees } from './dealSteps'

const unsentMark = (page: Page) => button(page, /has not been sent/)

/** Bea has said "Hello" about Sam's bicycle. */
async function samAndBea() {
  const [seller, buyer] = await Promise.all([named('Sam'), named('Bea')])
  return begunChat({ seller, buyer })
}

test('a question is counted, read and answered, with a picture, until one blocks the other', async () => {
  const stall = await openStall()
  const [sam, bea] = await Promise.all([stall.sam(), stall.visitor('Bea')])

  await button(bea, 'What size is this?').tap()
  await inboxRow(sam, 'What size is this?')
    .getByRole('img', { name: /^1 unread/ })
    .waitFor()
  await unreadChats(sam).toBe('1')
  await inboxRow(sam, 'Bea T.').tap()
  await say(sam, '**Knee** high')
  await message(bea, '**Knee** high').waitFor()

  await button(bea, 'Send a picture').tap()
  await choosePhoto(bea)
  await button(bea, 'Send').tap()
  const picture = button(sam, /^Picture from Bea/).locator('img')
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0)
  for (const page of [sam, bea]) expect(await message(page, 'What size is this?').count()).toBe(1)

  await inputBox(sam).fill('Half a thought')
  await button(sam, 'Back').tap()
  await unreadChats(sam).toBeUndefined()
  await inboxRow(sam, 'sent an image').tap()
  await expect.poll(() => inputBox(sam).inputValue()).toBe('Half a thought')

  await chooseInMenu(sam, 'Block this user')
  await pressInAlert(sam, 'Confirm')
  await pressInAlert(sam, 'OK')
  await readyMessages(bea).waitFor({ state: 'hidden' })
  await say(bea, 'Hello?')
  await confirmAlert(bea, 'Blocked by user')
  await chooseInMenu(sam, 'Unblock this user')
  await pressInAlert(sam, 'Confirm')
  await pressInAlert(sam, 'OK')
  await button(bea, /^Love this/).waitFor()
  await button(bea, 'Send').tap()
  await message(sam, 'Hello?').waitFor()
})

test('who hears the chat is told what arrives and from whom; on a computer Enter sends', async () => {
  const { seller, chatId, buyer } = await samAndBea()
  const [sam, bea] = await Promise.all([openPhone({ as: seller }), openPhone({ as: buyer, os: 'computer' })])
  await Promise.all([openChat(sam, 'Hello'), chatsTab(bea).click()])
  await inboxRow(bea, 'Hello').click()
  await inputBox(bea).and(bea.locator(':focus')).waitFor()
  await bea.keyboard.type('Is it blue?')
  await inputBox(bea).press('Shift+Enter')
  await inputBox(bea).pressSequentially('Or red?')
  await inputBox(bea).press('Enter')

  const rows = messageList(sam).getByRole('listitem')
  await expect.poll(() => rows.last().innerText()).toBe('Buyer Bea T.\nIs it blue?\nOr red?')
  // A screen reader says what comes into the list, but not the history, whose rows are "off".
  await expect.poll(() => rows.evaluateAll((all) => all.map((row) => row.ariaLive))).toEqual(['off', null])

  await button(bea, /^Love this/).dblclick()
  await inputBox(bea).fill('That was all')
  await inputBox(bea).press('Enter')
  await message(sam, 'That was all').waitFor()
  const written = (await messagesOf(seller, chatId)).map(({ content = '' }) => content)
  expect(written.filter((text) => text.startsWith('Love this'))).toHaveLength(1)
})

test('what is written without network is marked, outlives a restart, and goes out once on Try Again', async () => {
  const { seller, buyer, write, chatId } = await samAndBea()
  const bea = await openPhone({ as: buyer })
  await openChat(bea, 'Sam T.')
  await message(bea, 'Hello').waitFor()

  const offlineAlerts = await goOffline(bea)
  for (const [place, text] of ['On my way', 'Never mind'].entries()) {
    await say(bea, text)
    await unsentMark(bea).nth(place).waitFor()
  }
  await unsentMark(bea).last().tap()
  await button(bea, 'Delete Message').tap()
  expect(offlineAlerts()).toBeGreaterThanOrEqual(2)
  await write(seller, 'Where are you?')
  await goOnline(bea)
  await message(bea, 'Where are you?').waitFor()

  await bea.reload()
  await passSplash(bea)
  await openChat(bea, 'Sam T.')
  await unsentMark(bea).tap()
  await button(bea, 'Try Again').tap()
  await unsentMark(bea).waitFor({ state: 'detached' })
  expect((await messagesOf(seller, chatId)).map(({ content }) => content)).toEqual([
    'On my way',
    'Where are you?',
    'Hello',
  ])
  expect(
    await messageList(bea)
      .getByText(/On my way|Never mind/)
      .allInnerTexts(),
  ).toEqual(['On my way'])
})

test('the inbox puts the latest chat first, and an archived one comes back with its next message', async () => {
  const { seller, buyer, write } = await samAndBea()
  await begunChat({ seller, buyer: await named('Tom') })
  const sam = await openPhone({ as: seller })
  const order = () =>
    expect.poll(async () =>
      (await inboxRow(sam, 'Bicycle').allInnerTexts()).map((text) => text.match(/Bea|Tom/)?.[0]),
    )
  await chatsTab(sam).tap()
  await order().toEqual(['Tom', 'Bea'])
  await unreadChats(sam).toBe('2')
  await write(buyer, 'Still there?')
  await order().toEqual(['Bea', 'Tom'])
  await inboxRow(sam, 'Still there?')
    .getByRole('img', { name: /^2 unread/ })
    .waitFor()

  await inboxRow(sam, 'Bea T.').click({ button: 'right' })
  await button(sam, 'Archive').tap()
  await order().toEqual(['Tom'])
  await tab(sam, 'Selling').tap()
  await order().toEqual(['Tom'])
  await button(sam, /^Archived/).tap()
  await heading(sam, /^Archived/).waitFor()
  await order().toEqual(['Bea'])

  // The lists change before the back end has answered, so the test waits for that.
  await expect
    .poll(() => records.count('chat_feed', { tolvane_user: seller.reference, is_archived: true }))
    .toBe(1)
  await write(buyer, 'I would pay more')
  await order().toEqual([])
  await button(sam, 'Back').tap()
  await order().toEqual(['Bea', 'Tom'])
})

test('the place of reading stays put while ready, older and newer messages arrive', async () => {
  const { seller, buyer, write, chatId } = await samAndBea()
  await fillChat(chatId, 100)
  const sam = await openPhone({ as: seller })
  const releaseBlocks = await holdQueries(sam, 'blocked_user')
  await sam.reload()
  await passSplash(sam)
  let pages = 0
  const release = await holdCalls(sam, 'tolvane:chatFetchMessages', () => ++pages > 1)
  await openChat(sam, 'Bea T.')
  // The buttons take room from the list, so its messages keep still only once they are there.
  await expectButtons(sam, 'Make Offer')
  const read = message(sam, 'Message 82')
  await read.scrollIntoViewIfNeeded()
  const place = await read.boundingBox()

  // Ready messages appear once the app knows who has blocked whom.
  const readyMessage = button(sam, /^Thanks/)
  expect(await readyMessage.count()).toBe(0)
  releaseBlocks()
  await readyMessage.waitFor()
  expect(await read.boundingBox()).toEqual(place)

  release()
  await message(sam, 'Message 80').waitFor()
  expect(await read.boundingBox()).toEqual(place)
  await write(buyer, 'Three\nnew\nlines')
  await message(sam, 'Three new lines').waitFor()
  expect(await read.boundingBox()).toEqual(place)

  await expect
    .poll(async () => {
      await sam.mouse.wheel(0, -2000)
      return message(sam, 'Hello').count()
    })
    .toBe(1)
  const unread = async () => (await inboxOf(seller))[0]?.cached_message_count
  expect(await unread()).toBe(1)
  await say(sam, 'Back at the end')
  await message(sam, 'Back at the end').waitFor()
  const distance = () => messageList(sam).evaluate((list) => list.scrollTop)
  expect(await distance()).toBe(0)
  await expect.poll(unread).toBe(0)

  // Whoever looks a little further up still sees what arrives.
  await sam.mouse.wheel(0, -150)
  await expect.poll(distance).toBeLessThan(-100)
  await write(buyer, 'One more thing')
  await message(sam, 'One more thing').waitFor()
  await expect.poll(distance).toBe(0)
})

test('a person who is added to a chat joins in, and their page closes when they are removed', async () => {
  const [{ seller, buyer, chatId }, friend] = await Promise.all([samAndBea(), named('Mia')])
  await addToChat(buyer, chatId, friend)
  const [sam, mia] = await Promise.all([openPhone({ as: seller }), openPhone({ as: friend })])
  await Promise.all([openChat(sam, 'Bea T.'), openChat(mia, 'Bicycle')])
  await say(mia, 'Does it have lights?')
  await message(sam, 'Does it have lights?').waitFor()
  await message(sam, 'Guest Mia T.').waitFor()
  expect(await dealBar(mia).count()).toBe(0)

  await button(sam, 'Add People to Chat').tap()
  await tab(sam, 'People in Chat').tap()
  await button(sam, /^Remove/).tap()
  await pressInAlert(sam, 'Yes')
  await confirmAlert(mia, 'removed')
  await messageList(mia).waitFor({ state: 'detached' })
  await inboxRow(mia, 'Bicycle').waitFor({ state: 'detached' })
})

test('somebody without an account writes to support, and gets the answer', async () => {
  const guest = await openPhone()
  const question = `How do I pay? ${crypto.randomUUID()}`
  await button(guest, 'Open menu').tap()
  await button(guest, 'Help').tap()
  await say(guest, question)

  const asked = () => records.find('message', { content: question })
  await expect.poll(asked).toHaveLength(1)
  const chat = await records.require('direct_topic', (await asked())[0]?.direct_topic?.id ?? '')
  await backstage.postMessages(chat, [{ senderId: SUPPORT_ID, type: 'direct:normal', content: 'In cash' }])
  await message(guest, 'In cash').waitFor()
  expect(await message(guest, question).count()).toBe(1)
})

test('two people write to each other directly and in their group', async () => {
  const [ann, ben] = await Promise.all([named('Ann'), named('Ben')])
  const { chat } = await storedGroup([ann, ben])
  await Promise.all([
    ann.call('tolvane:directchat_send_message_v1', {
      ...outgoing('direct:normal', 'Tea?'),
      recipient_id: ben.id,
    }),
    ann.call('tolvane:groupchat_send_message_v2', {
      ...outgoing('group_normal', 'Spare seeds'),
      group_topic_id: chat._id,
    }),
  ])
  const [annsPhone, bensPhone] = await Promise.all([openPhone({ as: ann }), openPhone({ as: ben })])

  for (const row of ['Tea?', 'Ann T.: Spare seeds']) {
    await Promise.all([openChat(annsPhone, row), openChat(bensPhone, row)])
    await say(bensPhone, 'Yes please')
    await message(annsPhone, 'Yes please').waitFor()
    await Promise.all([annsPhone, bensPhone].map((page) => button(page, 'Back').tap()))
  }
  await sees(annsPhone, 'Ben T.: Yes please')
})

test('a buyer is told in the chat to read an edited listing again, until that is done', async () => {
  const { buyer, listing } = await dealAt('open')
  await records.update(listing, { edited_at: new Date() })
  const bea = await openPhone({ as: buyer })
  await openChat(bea, listing.name)
  await sees(bea, /^Listing changed on/)
  await button(bea, new RegExp(listing.name)).tap()
  await button(bea, 'Back').tap()
  await expect.poll(() => dealBar(bea).innerText()).toBe('Make Offer')
})
