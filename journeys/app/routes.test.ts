import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { exampleSeller, openRoute, routeSamples } from '../../testing/routeSamples'
import { faultsOfOutline, namelessControls, slipsOfText, unreachableControls } from '../phone/inspection'
import { countLoading, openPhone } from '../phone/phone'

/** Each of three phones visits a third of all screens: one alone would be on its way longer than any other journey. */
async function visitAll(
  visit: (page: Page, name: string) => Promise<void>,
  prepare?: (page: Page) => unknown,
) {
  const me = await exampleSeller()
  const samples = Object.entries(await routeSamples(me))
  const visitThird = async (third: number) => {
    const page = await openPhone({ as: me })
    // At the start the app leaves the focus to the browser. So another screen comes first, and the home feed is opened
    // like all others.
    await openRoute(page, 'SettingsPage', {})
    await prepare?.(page)
    for (const [name, params] of samples.filter((_, index) => index % 3 === third)) {
      await openRoute(page, name, params)
      await visit(page, name)
    }
  }
  await Promise.all([0, 1, 2].map(visitThird))
}

test('every screen opens and ends its loading, without a raw text or a nameless control', () =>
  visitAll(async (page, name) => {
    const look = async () => [await countLoading(page), ...(await faultsOfOutline(page))]
    await expect.poll(look, { message: `${name} has loaded, and says what it is` }).toEqual([0])
    const buttons = page.getByRole('button').and(page.locator(':not([inert] *)'))
    expect.soft(await buttons.count(), `${name} is drawn`).toBeGreaterThan(0)
    expect.soft(await slipsOfText(page), `Texts of ${name}`).toEqual([])
    expect.soft(await namelessControls(page), `Names on ${name}`).toEqual([])
    expect.soft(await unreachableControls(page), `Keys on ${name}`).toEqual([])
  }))

test('without a network no screen loads for ever, and none has a box to tap away over what it says itself', () =>
  visitAll(
    async (page, name) => {
      await expect.poll(() => countLoading(page), { message: `${name} has stopped loading` }).toBe(0)
      const box = page.getByRole('alertdialog').filter({ hasText: 'internet connection' })
      expect.soft(await box.count(), `Boxes over ${name}`).toBe(0)
    },
    (page) => page.context().setOffline(true),
  ))
