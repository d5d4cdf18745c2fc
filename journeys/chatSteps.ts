import type { Page } from 'playwright-core'
import { registeredPerson } from '../testing/people'
import { button, tab } from './phone'
import { field } from './signInSteps'

export const personCalled = (name: string) =>
  registeredPerson({ profile: { display_full_name: name, display_first_name: name.split(' ')[0] } })

export const inboxRow = (page: Page, text: string) =>
  page.getByRole('button').filter({ has: page.getByTestId('inbox-row'), hasText: text })

export const messageList = (page: Page) => page.getByRole('region', { name: 'Messages' })

export const message = (page: Page, text: string) => messageList(page).getByText(text, { exact: true })

export const inputBox = (page: Page) => field(page, 'Type a message')

/** From any tab. */
export async function openChat(page: Page, rowText: string) {
  await tab(page, 'Chats')
    .or(page.getByRole('tab', { name: /^\S+ Chats$|^Chats \S+$/ }))
    .tap()
  await inboxRow(page, rowText).tap()
  await messageList(page).hover()
}

export async function say(page: Page, text: string) {
  await inputBox(page).fill(text)
  await button(page, 'Send').tap()
}
