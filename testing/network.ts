import type { Page, Request } from 'playwright-core'
import { expect } from 'vitest'
import type { FunctionName } from '../contract/functions'
import type { RecordType } from '../contract/records'
import { gate } from './gate'

/** Keeps the page's calls of one function on their way, until the function that this answers is called. */
export async function holdCalls(
  page: Page,
  name: FunctionName,
  fits: (request: Record<string, unknown>) => boolean = () => true,
) {
  const { open, opened } = gate()
  await page.route('**/api/fn', async (route) => {
    const call = route.request().postDataJSON()
    if (call.name === name && fits(call.args[0])) await opened
    await route.fallback()
  })
  return open
}

/** The same for the queries of one type of record. */
export async function holdQueries(page: Page, type: RecordType) {
  const { open, opened } = gate()
  await page.route('**/api/db', async (route) => {
    if (route.request().postDataJSON().query?.record_type === type) await opened
    await route.fallback()
  })
  return open
}

/** The next `times` sendings of one function reach the back end, but its answers get lost. Lists their call ids. */
export async function loseAnswers(page: Page, name: FunctionName, times: number) {
  const callIds: (string | undefined)[] = []
  await page.route('**/api/fn', async (route) => {
    const request = route.request()
    if (request.postDataJSON().name !== name) return route.fallback()
    if (callIds.push(request.headers()['x-call-id']) > times) return route.fallback()
    await route.fetch()
    await route.abort()
  })
  return callIds
}

/**
 * What the app sends in the background may meet the missing network too, and say so at any moment. So from here on
 * that alert is answered whenever it stands in the way. Tells how often it was.
 */
export async function goOffline(page: Page) {
  const alert = page.getByRole('alertdialog').filter({ hasText: 'internet connection' })
  let answered = 0
  await page.addLocatorHandler(
    alert,
    async () => {
      await alert.getByRole('button', { name: 'OK' }).tap()
      answered++
    },
    { noWaitAfter: true },
  )
  await page.context().setOffline(true)
  return () => answered
}

export const goOnline = (page: Page) => page.context().setOffline(false)

/**
 * Lets the back end fall silent: resolves when what is under way has been answered, and keeps every later request on
 * its way until the function that this answers is called.
 */
export async function holdEverything(page: Page) {
  const { open, opened } = gate()
  const kept = new Set<Request>()
  await page.route('**/api/**', async (route) => {
    kept.add(route.request())
    await opened
    await route.fallback()
  })
  const underWay = async () =>
    (await page.requests())
      .filter((one) => one.method() === 'POST' && !(kept.has(one) || one.existingResponse() || one.failure()))
      .map((one) => one.postData() ?? one.url())
  await expect.poll(underWay).toEqual([])
  return open
}
