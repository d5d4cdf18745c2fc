import type { Page } from 'playwright-core'

const NO_ROLE = ['generic', 'none', 'image']

/** Controls that can have the focus, but for which a screen reader would have no role or no name. */
export async function namelessControls(page: Page): Promise<string[]> {
  const tools = await page.context().newCDPSession(page)
  const { nodes } = await tools.send('Accessibility.getFullAXTree')
  const nameless: string[] = []
  for (const { ignored, role, name, properties, backendDOMNodeId: backendNodeId } of nodes) {
    const isFocusable = properties?.some((property) => property.name === 'focusable' && property.value.value)
    if (ignored || !isFocusable || (name?.value.trim() && !NO_ROLE.includes(role?.value))) continue
    const { outerHTML } = await tools.send('DOM.getOuterHTML', { backendNodeId })
    // No key leads to these: they only widen the area for a finger.
    if (!/^<[^>]*tabindex="-1"/.test(outerHTML)) nameless.push(outerHTML.slice(0, 400))
  }
  await tools.detach()
  return nameless
}

/** Controls that take a tap, but that no key leads to. */
export const unreachableControls = (page: Page) =>
  page
    .locator(
      '[role=button], [role=link], [role=tab], [role=checkbox], [role=radio], [role=switch], [role=menuitem]',
    )
    .and(page.locator(':not([inert] *, [aria-disabled=true], :disabled)'))
    .evaluateAll((controls) => controls.filter((one) => one.tabIndex < 0).map((one) => one.outerHTML))

/** What a person who hears the screen would miss: where they are, and what each part of it is. */
export const faultsOfOutline = (page: Page) =>
  page.evaluate(() => {
    const inFront = (selector: string) =>
      [...document.querySelectorAll(selector)].filter((one) => !one.closest('[inert], [aria-hidden=true]'))
    const headings = inFront('h1, [role=heading]').map((heading) => heading.textContent)
    const mains = inFront('main').length
    return [
      mains !== 1 && `${mains} main parts`,
      headings.includes('') && 'an empty heading',
      !headings.some((text) => document.title === `${text} · Tolvane`) &&
        `the window’s name ${document.title}`,
      !document.activeElement?.matches('h1, input, textarea') && 'the focus is nowhere',
    ].filter((fault) => fault !== false)
  })

/** A key of the catalogue, an argument that was not filled in, a value that is none. */
const SLIP =
  /\b(?:[a-z_]+\.){2,}[a-z]+_[a-z_]+\b|\b(?:page|interface|alert|verb|noun|term)\.[a-z_]{3,}|\{[A-Z_]+\}|\bundefined\b|\bnull\b|\bNaN\b|\[object |Invalid Date/g

/** What stands on the screen, or is read out, though it was never meant for a person. */
export async function slipsOfText(page: Page): Promise<string[]> {
  const tree = await page.locator('body').ariaSnapshot()
  return tree.match(SLIP) ?? []
}
