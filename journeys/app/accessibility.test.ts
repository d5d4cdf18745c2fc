import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { emailPerson, PASSWORD } from '../../testing/accounts'
import { field, openLoginDialog, submitEmailLogin } from '../people/signInSteps'
import { namelessControls, slipsOfText, unreachableControls } from '../phone/inspection'
import { button, heading, openPhone, passSplash, pressBack, see, tab } from '../phone/phone'

async function inspect(landmark: Locator) {
  await landmark.first().hover()
  const page = landmark.page()
  const faults = [...(await namelessControls(page)), ...(await unreachableControls(page))]
  expect.soft(faults, `Around ${landmark}`).toEqual([])
}

const listings = (page: Page) => page.getByTestId('product-cell').getByRole('button')

test('on the main screens and in their dialogs every control has a role and a name', async () => {
  const page = await openPhone()
  const dialog = page.getByRole('dialog')
  const visit = async (opener: Locator, landmark: Locator) => {
    await opener.first().tap()
    if (landmark === dialog) await see(dialog)
    await inspect(landmark)
  }
  const visitAndReturn = async (opener: Locator, landmark: Locator) => {
    await visit(opener, landmark)
    await pressBack(page)
    await landmark.first().waitFor({ state: 'hidden' })
  }

  await inspect(listings(page))
  await visitAndReturn(listings(page), button(page, /^Picture 1 of/))
  await visitAndReturn(button(page, /^Sorted by/), dialog)
  await visitAndReturn(button(page, 'Category'), button(page, /^(Back|Close)$/))
  await visitAndReturn(button(page, 'Recently viewed'), button(page, 'Back'))

  await visit(tab(page, 'My Shop'), dialog)
  await visit(button(page, 'Continue with Mobile'), field(page, 'Mobile Number'))
  await visitAndReturn(button(page, /\+44/), page.getByRole('searchbox'))
  await button(page, 'Close').tap()

  await openLoginDialog(page)
  await visit(button(page, 'Continue with Email'), tab(page, 'Log In'))
  await visit(tab(page, 'Log In'), button(page, 'Log In'))
  const { email } = await emailPerson()
  await submitEmailLogin(page, email, 'a wrong guess')
  await inspect(page.getByRole('alertdialog'))
  await button(page, 'OK').tap()
  await submitEmailLogin(page, email)
  await inspect(heading(page, 'Robin T.'))
  await visitAndReturn(button(page, 'Edit My Shop'), field(page, 'My Name'))
  await visit(button(page, 'Shop colours'), button(page, 'Shop Header'))
  await visitAndReturn(button(page, 'Shop Header'), page.getByRole('slider'))
  await visitAndReturn(button(page, /^Share/), dialog)

  await visit(button(page, 'Open menu'), dialog)
  await visit(button(page, 'Settings'), heading(page, 'Settings'))
  await visitAndReturn(button(page, 'Notification Settings'), page.getByRole('switch'))
  await visitAndReturn(button(page, 'Tell us how to improve'), field(page, 'Tell us how to improve'))
  await visit(button(page, 'Account Settings'), heading(page, 'Account Settings'))
  await visitAndReturn(button(page, 'Change Password'), field(page, 'New Password'))
  await visitAndReturn(button(page, 'Close Account'), dialog)
})

test('the inspection finds a control without a name, one without a role, one out of reach and raw texts', async () => {
  const page = await openPhone()
  await page.setContent(
    '<title>t</title><button></button><div tabindex="0">a</div><div role="button">b</div>' +
      '<p>page.sell.title, £undefined</p>',
  )
  expect(await namelessControls(page)).toHaveLength(2)
  expect(await unreachableControls(page)).toHaveLength(1)
  expect(await slipsOfText(page)).toEqual(['page.sell', 'undefined'])
})

const hasFocus = (control: Locator) => control.and(control.page().locator(':focus')).isVisible()

async function tabTo(control: Locator, mostPresses = 60) {
  await control.waitFor()
  for (let presses = 0; !(await hasFocus(control)); presses++) {
    expect(presses, `Tab leads to ${control}`).toBeLessThan(mostPresses)
    await control.page().keyboard.press('Tab')
  }
}

async function press(control: Locator) {
  await tabTo(control)
  await control.page().keyboard.press('Enter')
}

test('with the keyboard alone somebody browses, comes back to where they were, and logs in', async () => {
  const [page, { email }] = await Promise.all([openPhone(), emailPerson()])
  const { keyboard } = page

  // Tab visits each listing in its turn, also beyond those that the grid draws at first.
  await tabTo(listings(page).first(), 12)
  const names = new Set<string | null>()
  for (let presses = 0; names.size < 30; presses++) {
    expect(presses, 'Tab leads from listing to listing').toBeLessThan(100)
    await keyboard.press('Tab', { delay: 30 })
    const focused = listings(page).and(page.locator(':focus'))
    if (await focused.count()) names.add(await focused.getAttribute('aria-label'))
  }
  const listing = button(page, [...names].at(-1) ?? '').first()
  await keyboard.press('Enter')
  // The listing's page has slid in. Its own buttons come before the similar listings below.
  await expect.poll(() => hasFocus(page.getByRole('heading').first())).toBe(true)
  await tabTo(button(page, 'Hi'), 20)
  await keyboard.press('Escape')
  await expect.poll(() => hasFocus(listing)).toBe(true)

  await page.reload()
  await passSplash(page)
  await press(button(page, 'Open menu'))
  await button(page, 'Help').waitFor()
  await keyboard.press('Escape')
  await expect.poll(() => hasFocus(button(page, 'Open menu'))).toBe(true)

  await keyboard.press('Enter')
  await press(button(page, 'Profile'))
  await press(button(page, 'Continue with Email'))
  await tabTo(tab(page, 'Sign Up'))
  await keyboard.press('ArrowRight')
  await press(tab(page, 'Log In'))
  await tabTo(field(page, 'What’s your email?'))
  await keyboard.type(email)
  await tabTo(field(page, 'What’s your password?'))
  await keyboard.type(`${PASSWORD}\n`)
  await heading(page, 'Robin T.').waitFor()
})
