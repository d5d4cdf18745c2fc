import { expect, test } from 'vitest'
import { exampleSeller, openRoute, routeSamples } from '../../testing/routeSamples'
import { faultsOfOutline, namelessControls, slipsOfText, unreachableControls } from '../phone/inspection'
import { countLoading, openPhone } from '../phone/phone'

test('every screen opens and ends its loading, without a raw text or a nameless control', async () => {
  const me = await exampleSeller()
  const [page, samples] = await Promise.all([openPhone({ as: me }), routeSamples(me)])
  const inFront = page.locator(':not([inert] *)')

  // The home feed stands there from the start, when the focus is still the browser's own affair.
  await openRoute(page, 'SettingsPage', {})
  for (const [name, params] of Object.entries(samples)) {
    await openRoute(page, name, params)
    const look = async () => [await countLoading(page), ...(await faultsOfOutline(page))]
    await expect.poll(look, { message: `${name} has loaded, and says what it is` }).toEqual([0])
    expect.soft(await page.getByRole('button').and(inFront).count(), `${name} is drawn`).toBeGreaterThan(0)
    expect.soft(await slipsOfText(page), `Texts of ${name}`).toEqual([])
    expect.soft(await namelessControls(page), `Names on ${name}`).toEqual([])
    expect.soft(await unreachableControls(page), `Keys on ${name}`).toEqual([])
  }
})

test('without a network no screen loads for ever, and none has a box to tap away over what it says itself', async () => {
  const me = await exampleSeller()
  const [page, samples] = await Promise.all([openPhone({ as: me }), routeSamples(me)])
  await openRoute(page, 'SettingsPage', {})
  await page.context().setOffline(true)
  const box = page.getByRole('alertdialog').filter({ hasText: 'internet connection' })
  for (const [name, params] of Object.entries(samples)) {
    await openRoute(page, name, params)
    await expect.poll(() => countLoading(page), { message: `${name} has stopped loading` }).toBe(0)
    expect.soft(await box.count(), `Boxes over ${name}`).toBe(0)
  }
})
