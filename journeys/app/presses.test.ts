import { expect, test } from 'vitest'
import { goOnline } from '../../testing/network'
import { exampleSeller, openRoute, routeSamples } from '../../testing/routeSamples'
import { openPhone } from '../phone/phone'

test('what is pressed in vain says so once, and what has moved ahead goes back', async () => {
  const me = await exampleSeller()
  const samples = await routeSamples(me)
  const page = await openPhone({ as: me })
  const alert = page.getByRole('alertdialog')
  for (const [screen, role, name] of [
    ['SettingsPage', 'button', 'Contact us'],
    ['ITEM_CHAT_PAGE', 'button', 'Accept'],
    ['GroupDetailPage', 'checkbox', /^Save /],
    ['PushNotificationSettingsPage', 'switch', 'New items for sale nearby'],
  ] as const) {
    await openRoute(page, screen, samples[screen])
    const control = page.getByRole(role, { name, exact: true }).and(page.locator(':not([inert] *)')).first()
    const before = await control.getAttribute('aria-checked')
    await page.context().setOffline(true)
    await control.tap()
    // There must be one alert only: a second one would cover the next screen's control.
    await alert.filter({ hasText: 'internet connection' }).getByRole('button', { name: 'OK' }).tap()
    await expect.poll(() => control.getAttribute('aria-checked')).toBe(before)
    await goOnline(page)
  }
  expect(await alert.count()).toBe(0)
})
