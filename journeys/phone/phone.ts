import { type Browser, type BrowserContextOptions, devices, type Locator, type Page } from 'playwright-core'
import { afterAll, beforeAll, expect, onTestFinished } from 'vitest'
import { DEFAULT_HOME_PLACE } from '../../backend/settings'
import type { LatLng } from '../../contract/values'
import { launchBrowser } from '../../scripts/browser'
import { keptLogin, storageOf, USED_PHONE } from '../../testing/keptSession'
import { backendOrigin, type Person } from '../../testing/people'

const DEVICES = { android: 'Pixel 7', ios: 'iPhone 14', computer: 'Desktop Chrome' }
export const SCREENSHOTS = 'journeys/screenshots'

let browser: Browser
let phonesOpened = 0
beforeAll(async () => {
  // No journey lasts long enough to earn back what the browser spends on making its scripts faster.
  browser = await launchBrowser('--js-flags=--no-opt --no-maglev')
})
afterAll(() => browser.close())

interface PhoneOptions {
  /** Where the phone is; with null it keeps that to itself. Among the example listings by default. */
  place?: LatLng | null
  os?: keyof typeof DEVICES
  /** The address of a back end other than the run's own, or of a line to it that the test can disturb. */
  origin?: string
  /** The address to open, below the app's root. */
  path?: string
  /**
   * A phone that has never run the app. The app then begins with a radar and a map, three seconds that other journeys
   * need not wait.
   */
  isNew?: boolean
  /** Resolves while the splash of a new phone is still up, for a test that watches the start itself. */
  duringStart?: boolean
  /** Who logged in on this phone at an earlier visit. For journeys that are not about the ways in. */
  as?: Person
  /** How the phone answers a page that asks for the camera or the microphone. */
  camera?: 'allowed' | 'refused' | 'missing'
}

/** Makes camera and microphone fail. It runs in the browser, whose made-up ones would always work. */
function failRecorders(errorName: string) {
  if (navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', errorName))
}

/**
 * Opens the app on a phone of its own. An error that the page does not catch fails the test, and so does a file that
 * its content policy keeps out. A failed test leaves a picture of the screen.
 */
export async function openPhone({
  place = DEFAULT_HOME_PLACE,
  os = 'android',
  origin = backendOrigin(),
  path = '/',
  duringStart = false,
  isNew = duringStart,
  as: person,
  camera = 'refused',
}: PhoneOptions = {}): Promise<Page> {
  const located: BrowserContextOptions = place
    ? { geolocation: { latitude: place.lat, longitude: place.lng }, permissions: ['geolocation'] }
    : {}
  const login = person && (await keptLogin(person))
  const context = await browser.newContext({
    ...devices[DEVICES[os]],
    ...located,
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 1,
    locale: 'en-GB',
    // A browser without a graphics card pays dearly for whatever moves.
    reducedMotion: duringStart ? 'no-preference' : 'reduce',
    baseURL: origin,
    storageState: storageOf(origin, { ...(!isNew && USED_PHONE), ...login?.secrets, ...login?.stored }),
  })
  if (camera !== 'refused') await context.grantPermissions(['camera', 'microphone'])
  if (camera !== 'allowed')
    await context.addInitScript(failRecorders, camera === 'refused' ? 'NotAllowedError' : 'NotFoundError')
  context.setDefaultTimeout(60_000)
  const page = await context.newPage()
  const errors: string[] = []
  page.on('pageerror', (error) => errors.push(error.stack ?? error.message))
  page.on('console', (line) => {
    if (line.text().includes('Content Security Policy')) errors.push(line.text())
  })

  const number = ++phonesOpened
  onTestFinished(async ({ task }) => {
    if (task.result?.state === 'fail')
      await page.screenshot({ path: `${SCREENSHOTS}/${task.name.replace(/\W+/g, '-')}-${number}.png` })
    await context.close()
    expect(errors).toEqual([])
  })

  await page.goto(path)
  if (!duringStart) await passSplash(page)
  return page
}

export const splash = (page: Page) => page.getByRole('progressbar', { name: 'Tolvane', exact: true })

/** Waits for the first screen, also after a reload, and declines what the start asks for. */
export async function passSplash(page: Page): Promise<void> {
  const decline = button(page, /^Don.t allow$/i)
  const hasClosed = () => performance.getEntriesByName('SplashScreenMixin#gone').length > 0
  await expect
    .poll(
      async () => {
        // On a slow machine the splash goes first, and leaves a question standing.
        const isOver = await page.evaluate(hasClosed)
        if (!(await decline.isVisible())) return isOver
        await decline.click()
        return false
      },
      { message: 'The splash closes' },
    )
    .toBe(true)
}

/** Controls are found as assistive technology finds them: by role and name. */
export const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
export const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })
export const heading = (page: Page, name: string | RegExp) => page.getByRole('heading', { name, exact: true })

/**
 * Presses a control that closes its own window, which may be gone before the browser has reported the press as done.
 */
export const pressAndLeave = (control: Locator) =>
  control.click({ noWaitAfter: true }).catch((failure) => {
    if (!String(failure).includes('has been closed')) throw failure
  })

/** Waits until a person can see something of it. For the browser, what stands at opacity 0 is visible too. */
export async function see(shown: Locator): Promise<Locator> {
  const showsSomething = (root: Element) => {
    const isSolid = (part: Element | null): boolean =>
      !part || (Number(getComputedStyle(part).opacity) > 0.5 && isSolid(part.parentElement))
    return [root, ...root.querySelectorAll('*')].some((part) => !part.firstElementChild && isSolid(part))
  }
  await expect.poll(() => shown.evaluate(showsSomething), { message: `${shown} can be seen` }).toBe(true)
  return shown
}

export const seeDialog = (page: Page, name?: string | RegExp) => see(page.getByRole('dialog', { name }))

/** Pulls down a list that stands at its top. */
export async function pullToRefresh(page: Page) {
  await page.mouse.move(100, 400)
  await page.mouse.down()
  await page.mouse.move(100, 600, { steps: 10 })
  await page.mouse.up()
}

/**
 * Counts what is still loading on the screen in front. Closes what the app asks or offers of its own accord, which
 * would otherwise be inspected in place of the screen.
 */
export async function countLoading(page: Page): Promise<number> {
  const decline = button(page, /^Don.t allow$/i)
  if (await decline.isVisible()) await decline.click()
  else if (await page.getByRole('dialog').isVisible()) await page.keyboard.press('Escape')
  const loading = page.getByRole('progressbar', { name: 'Loading' })
  return loading.and(page.locator(':not([inert] *)')).count()
}

/** Presses "Back" after a short pause, like a person who has seen the page: the app takes two quick presses for one. */
export async function pressBack(page: Page) {
  await page.waitForTimeout(300)
  await page.goBack()
}
