import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { registeredPerson } from '../../testing/people'
import { field } from '../people/signInSteps'
import { button } from '../phone/phone'

export const named = (name: string) =>
  registeredPerson({
    profile: { display_first_name: name, display_full_name: `${name} T.` },
    account: { fullName: `${name} Tester` },
  })

/** The tab of the inbox. Its name holds the number of unread chats, when there are any. */
export const chatsTab = (page: Page) => page.getByRole('tab', { name: /Chats/ })

export const unreadChats = (page: Page) =>
  expect.poll(async () => (await chatsTab(page).innerText()).match(/\d+/)?.[0])

export const inboxRow = (page: Page, text: string) =>
  page.getByRole('button').filter({ has: page.getByTestId('inbox-row'), hasText: text })

export const messageList = (page: Page) => page.getByRole('log', { name: 'Messages' })

export const message = (page: Page, text: string) => messageList(page).getByText(text, { exact: true })

/** The bar of ready messages, which is gone when one side has blocked the other. */
export const readyMessages = (page: Page) => page.getByRole('toolbar', { name: 'Ready messages' })

export const inputBox = (page: Page) => field(page, 'Type a message')

/** Opens a chat from any tab. */
export async function openChat(page: Page, rowText: string) {
  await chatsTab(page).tap()
  await inboxRow(page, rowText).tap()
  await messageList(page).hover()
}

export async function say(page: Page, text: string) {
  await inputBox(page).fill(text)
  await button(page, 'Send').tap()
}
