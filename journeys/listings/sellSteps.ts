import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { field } from '../people/signInSteps'
import { button, heading, tab } from '../phone/phone'

export const choice = (page: Page, name: string | RegExp) => page.getByRole('radio', { name, exact: true })

export async function chooseFiles(page: Page, ...sizes: ([width: number, height: number] | 'broken')[]) {
  const files = sizes.map(async (size, index) => ({
    name: `${index}.png`,
    mimeType: 'image/png',
    buffer:
      size === 'broken'
        ? Buffer.from('no picture')
        : await sharp({
            create: {
              width: size[0],
              height: size[1],
              channels: 3,
              background: ['teal', 'orange'][index % 2] ?? '',
            },
          })
            .png()
            .toBuffer(),
  }))
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button(page, 'Choose photos').tap()])
  await chooser.setFiles(await Promise.all(files))
}

export async function describeItem(page: Page, name: string, price: string, category = 'Bicycles') {
  await field(page, 'Name of item').fill(name)
  await page.getByRole('textbox', { name: /^Price/ }).fill(price)
  await choice(page, category).tap()
}

export async function finishListing(page: Page) {
  await button(page, 'Done').tap()
  await heading(page, 'Now share to help sell').waitFor()
}

/** Posts a listing from a tab's root, on a phone that does not allow the camera. */
export async function postListing(page: Page, name: string, price: string, category?: string) {
  await tab(page, 'List').tap()
  await chooseFiles(page, [400, 300])
  await describeItem(page, name, price, category)
  await finishListing(page)
  await button(page, 'Close').tap()
}
