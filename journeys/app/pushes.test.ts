import { expect, test } from 'vitest'
import { openPhone, passSplash } from '../phone/phone'

interface WorkerScope {
  registration: { showNotification: (title: string, options: { body: string }) => Promise<void> }
  receive: (push: { alert: string; data: object }) => Promise<void>
}

test('a push is shown unless the app itself is in front, which other pages of the site are not', async () => {
  const page = await openPhone()
  const started = page.context().waitForEvent('serviceworker')
  await page.evaluate(() => navigator.serviceWorker.register('/device-worker.js'))
  const worker = await started
  const receive = () =>
    worker.evaluate(async () => {
      const shown: string[] = []
      const scope = globalThis as unknown as WorkerScope
      scope.registration.showNotification = async (_title, { body }) => void shown.push(body)
      await scope.receive({ alert: 'Your deal has ended', data: {} })
      return shown
    })
  // The app may be too busy to answer the first time.
  await expect.poll(receive).toEqual([])
  await page.goto('/uk/support/')
  expect(await receive()).toEqual(['Your deal has ended'])
  await page.goto('/')
  await passSplash(page)
  await expect.poll(receive).toEqual([])
})
