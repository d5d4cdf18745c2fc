import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { codeSentTo, PASSWORD } from '../../testing/accounts'
import { button, pressAndLeave, seeDialog, tab } from '../phone/phone'

/** All steps but `openLoginDialog` begin where it ends: at the open login dialog. */
export async function openLoginDialog(page: Page) {
  await tab(page, 'My Shop').tap()
  await seeDialog(page)
}

export const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })

/** Waits for an alert that says `text`, and presses its OK. */
export const confirmAlert = (page: Page, text: string, name = 'OK') =>
  page.getByRole('alertdialog').filter({ hasText: text }).getByRole('button', { name }).tap()

/** Chooses a photo, on the page of a camera that is not allowed. */
export async function choosePhoto(page: Page) {
  const create = { width: 300, height: 400, channels: 3, background: '#2A9D8F' } as const
  const buffer = await sharp({ create }).png().toBuffer()
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    button(page, 'Choose a photo').tap(),
  ])
  await chooser.setFiles({ name: 'me.png', mimeType: 'image/png', buffer })
}

export async function pickProfilePhoto(page: Page) {
  await button(page, 'Add your profile photo').tap()
  await choosePhoto(page)
  await button(page, 'Choose a photo').waitFor({ state: 'detached' })
  await button(page, 'Change your profile photo').waitFor()
}

/** `number` is a British one, such as `ownNumber()`. Ends on the page that asks for the code. */
export async function requestCode(page: Page, number: string) {
  await button(page, 'Continue with Mobile').tap()
  await field(page, 'Mobile Number').fill(number.replace(/^44/, '0'))
  await button(page, 'Continue').tap()
  await field(page, 'Verification code').waitFor()
}

export const enterCode = async (page: Page, number: string) =>
  field(page, 'Verification code').fill(await codeSentTo(number))

export async function logInByPhone(page: Page, number: string) {
  await requestCode(page, number)
  await enterCode(page, number)
}

export async function createProfile(page: Page, fullName: string) {
  await field(page, 'My Name').fill(fullName)
  await pickProfilePhoto(page)
  await button(page, 'Continue').tap()
}

export async function submitEmailLogin(page: Page, email: string, password = PASSWORD) {
  await field(page, 'What’s your email?').fill(email)
  await field(page, 'What’s your password?').fill(password)
  await button(page, 'Log In').tap()
}

export async function logInByEmail(page: Page, email: string, password = PASSWORD) {
  await button(page, 'Continue with Email').tap()
  await tab(page, 'Log In').tap()
  await submitEmailLogin(page, email, password)
}

export async function providerWindow(page: Page, opener: string) {
  const [provider] = await Promise.all([page.waitForEvent('popup'), button(page, opener).tap()])
  return provider
}

export async function identifyAt(provider: Page, person: { name: string; email: string }) {
  await provider.getByLabel('Name').fill(person.name)
  await provider.getByLabel('E-mail address').fill(person.email)
  await pressAndLeave(button(provider, 'Continue'))
}

/** Signs in at the provider's window, which the press of the button named `opener` opens. */
export const signInAtProvider = async (page: Page, opener: string, person: { name: string; email: string }) =>
  identifyAt(await providerWindow(page, opener), person)

/** Declines the login, and goes on with a name alone. */
export async function giveName(page: Page, name: string) {
  await button(page, 'Close').tap()
  await page.getByPlaceholder('Enter your name').fill(name)
  await button(page, 'Start Chat').tap()
}

/** Android has the settings in its drawer, an iPhone on the page of my shop. */
export async function openSettings(page: Page, os: 'android' | 'ios', ...rows: string[]) {
  if (os === 'android') await button(page, 'Open menu').tap()
  for (const name of ['Settings', ...rows]) await button(page, name).tap()
}

/** Imports a contacts file, once the app has been allowed to have contacts. */
export async function importContacts(page: Page, contacts: [name: string, number: string][]) {
  const chooser = page.waitForEvent('filechooser')
  await page.getByText('Import a contacts file').tap()
  const cards = contacts.map(
    ([name, number]) => `BEGIN:VCARD\nVERSION:3.0\nFN:${name}\nTEL:+${number}\nEND:VCARD\n`,
  )
  await (await chooser).setFiles({
    name: 'contacts.vcf',
    mimeType: 'text/vcard',
    buffer: Buffer.from(cards.join('')),
  })
}
