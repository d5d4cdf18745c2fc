// No transition blocks input for longer than its animation, also the first time that a screen is opened.
import type { Browser, Page } from 'playwright-core'
import { launchBrowser } from '../scripts/browser'
import { buildWeb, WEB_FOLDER } from '../scripts/expo'
import { startTestBackend } from '../testing/ownBackend/testBackend'
import { median } from './measuring/median'
import { PHONE } from './pages/phone'

const ROUNDS = 3
const SLIDE_MS = 250
const DRAWER_MS = 220
/** Tabs change without an animation; this long still feels like "at once". */
const AT_ONCE_MS = 100
const WATCHED_MS = 900

/**
 * One walk. `control` belongs to the screen that the tap leads to, away from the tapped spot, which is shielded
 * against a double tap. Steps without a name only lead on.
 */
const WALK: { tap: string; name?: string; control?: string; limit?: number }[] = [
  { name: 'push', tap: 'Recently viewed', control: 'Back', limit: SLIDE_MS },
  { name: 'pop', tap: 'Back', control: 'Invite Friends', limit: SLIDE_MS },
  { name: 'drawer opens', tap: 'Open menu', control: 'Help', limit: DRAWER_MS },
  { name: 'drawer closes', tap: 'Close menu', control: 'Open menu', limit: DRAWER_MS },
  { name: 'tab', tap: 'Chats', control: 'Open menu', limit: AT_ONCE_MS },
  { name: 'tab back to the feed', tap: 'Discover', control: 'Open menu', limit: AT_ONCE_MS },
  { tap: 'My Shop' },
  { name: 'modal', tap: 'Continue with Mobile', control: 'Close', limit: SLIDE_MS },
  { name: 'modal closes', tap: 'Close', control: 'Invite Friends', limit: SLIDE_MS },
]

/**
 * Watches the next tap. Tells when a finger could reach the control, and which long tasks ran meanwhile. Runs in the
 * page.
 */
async function watchTap({ control, watchedMs }: { control?: string; watchedMs: number }) {
  const tasks: PerformanceEntry[] = []
  const observer = new PerformanceObserver((list) => tasks.push(...list.getEntries()))
  observer.observe({ type: 'longtask' })
  const { timeStamp } = await new Promise<Event>((resolve) =>
    addEventListener('pointerup', resolve, { capture: true, once: true }),
  )
  const before = new Set(document.querySelectorAll('[role=button]:not([inert] *)'))
  let reachableAt = Number.POSITIVE_INFINITY
  while (performance.now() - timeStamp < watchedMs) {
    await new Promise(requestAnimationFrame)
    if (Number.isFinite(reachableAt)) continue
    for (const button of document.querySelectorAll('[role=button]:not([inert] *)')) {
      if (before.has(button) || (button.ariaLabel ?? button.textContent) !== control) continue
      const { left, top, width, height } = button.getBoundingClientRect()
      if (button.contains(document.elementFromPoint(left + width / 2, top + height / 2)))
        reachableAt = performance.now() - timeStamp
    }
  }
  observer.disconnect()
  return Math.max(reachableAt, ...tasks.map((task) => task.startTime + task.duration - timeStamp))
}

const named = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).or(page.getByRole('tab', { name, exact: true }))

async function walk(browser: Browser, url: string): Promise<number[]> {
  const page = await browser.newPage(PHONE)
  page.setDefaultTimeout(15_000)
  await page.addLocatorHandler(page.getByRole('button', { name: /^Don.t allow$/i }), (decline) =>
    decline.tap(),
  )
  await page.goto(url)
  await page.getByRole('checkbox').first().hover()
  const times = []
  for (const { tap, control } of WALK) {
    await named(page, tap).tap({ trial: true })
    await page.waitForTimeout(300)
    const [ms] = await Promise.all([
      page.evaluate(watchTap, { control, watchedMs: WATCHED_MS }),
      named(page, tap).tap(),
    ])
    times.push(ms)
  }
  await page.close()
  return times
}

export async function measure(): Promise<boolean> {
  await buildWeb()
  const backend = await startTestBackend({ webAppFolder: WEB_FOLDER, exampleData: true })
  const browser = await launchBrowser()
  try {
    const walks: number[][] = []
    while (walks.length < ROUNDS) walks.push(await walk(browser, backend.url))
    console.log(
      `  from the tap until the new screen takes input and no long task follows, median of ${ROUNDS}:`,
    )
    let holds = true
    for (const [step, { name, limit }] of WALK.entries()) {
      if (!limit) continue
      const ms = median(walks.map((one) => one[step] ?? Infinity))
      console.log(`    ${name}: ${ms.toFixed(0)} ms of ${limit}`)
      holds &&= ms <= limit
    }
    return holds
  } finally {
    await browser.close()
    await backend.stop()
  }
}
