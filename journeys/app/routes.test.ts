import { expect, test } from 'vitest'
import { namelessControls, slipsOfText, unreachableControls } from '../phone/inspection'
import { button, openPhone } from '../phone/phone'
import { exampleSeller, openRoute, routeSamples } from './routeSamples'

test('every screen opens and ends its loading, without a raw text or a nameless control', async () => {
  const me = await exampleSeller()
  const [page, samples] = await Promise.all([openPhone({ as: me }), routeSamples(me)])
  const inFront = page.locator(':not([inert] *)')
  const loading = page.getByRole('progressbar', { name: 'Loading' }).and(inFront)
  const decline = button(page, /^Don.t allow$/i)
  async function countLoading() {
    if (await decline.isVisible()) await decline.click()
    return loading.count()
  }

  for (const [name, params] of Object.entries(samples)) {
    await openRoute(page, name, params)
    await expect.poll(countLoading, { message: `${name} has loaded` }).toBe(0)
    expect.soft(await page.getByRole('button').and(inFront).count(), `${name} is drawn`).toBeGreaterThan(0)
    expect.soft(await slipsOfText(page), `Texts of ${name}`).toEqual([])
    expect.soft(await namelessControls(page), `Names on ${name}`).toEqual([])
    expect.soft(await unreachableControls(page), `Keys on ${name}`).toEqual([])
  }
}, 400_000)
