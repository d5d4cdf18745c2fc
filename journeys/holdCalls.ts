import type { Page } from 'playwright-core'
import type { FunctionName } from '../contract/functions'

/** Keeps the page's calls of one function on their way, until the function that this answers is called. */
export async function holdCalls(
  page: Page,
  name: FunctionName,
  fits: (request: Record<string, unknown>) => boolean = () => true,
) {
  let release = () => {}
  const held = new Promise<void>((resolve) => {
    release = resolve
  })
  await page.route('**/api/fn', async (route) => {
    const call = route.request().postDataJSON()
    if (call.name === name && fits(call.args[0])) await held
    await route.fallback()
  })
  return release
}
