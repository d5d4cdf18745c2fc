import type { Page, Request } from 'playwright-core'
import { expect } from 'vitest'
import type { FunctionName } from '../contract/functions'
import type { RecordType } from '../contract/records'
import { gate } from './gate'

/** Holds back the page's calls of one server function until the returned function is called. */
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

/** Holds back the page's queries for one type of record until the returned function is called. */
export async function holdQueries(page: Page, type: RecordType) {
  const { open, opened } = gate()
  await page.route('**/api/db', async (route) => {
    if (route.request().postDataJSON().query?.record_type === type) await opened
    await route.fallback()
  })
  return open
}

/**
 * Lets the next `times` requests for a server function reach the back end, but loses the replies. Returns the call ids
 * of all these requests.
 */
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
 * Takes the page off the network. What the app sends in the background then fails too and may raise its alert at any
 * moment, so that alert is closed whenever it is in the way. Returns a function that tells how often it was.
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
 * Makes the back end fall silent: waits until everything under way has been answered, then holds back all later
 * requests until the returned function is called.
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
