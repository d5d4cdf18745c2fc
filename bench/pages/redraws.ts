import type { Page } from 'playwright-core'

/** Runs in the page. React keeps the props of an element on its node and replaces them whenever it draws it again. */
const propsOf = (selector: string) =>
  [...document.querySelectorAll(selector)].map((node) => ({
    node,
    props: Object.entries(node).find(([key]) => key.startsWith('__reactProps'))?.[1] as unknown,
  }))

/** The elements of this kind that React has drawn, for the first time or again, during `act`. */
export async function redrawnBy(page: Page, selector: string, act: () => Promise<unknown>) {
  const before = await page.evaluateHandle(propsOf, selector)
  await act()
  const after = await page.evaluateHandle(propsOf, selector)
  return after.evaluateHandle((now, earlier) => {
    const unchanged = new Set(earlier.map(({ props }) => props))
    return now.filter(({ props }) => !unchanged.has(props)).map(({ node }) => node)
  }, before)
}
