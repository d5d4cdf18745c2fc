// The app opens in less than four times the time of an empty page of the same stack, built and served alike.
import { type Browser, type BrowserContext, devices } from 'playwright-core'
import { DEFAULT_HOME_PLACE } from '../backend/settings'
import { launchBrowser } from '../journeys/browser'
import { buildWeb, WEB_FOLDER } from '../scripts/expo'
import { startTestBackend } from '../testing/testBackend'

const GREATEST_RATIO = 4
const ROUNDS = Number(process.env.ROUNDS ?? 21)
const EMPTY_FOLDER = 'dist/bench-empty'

interface Subject {
  url: string
  /** Set when the page has put its first screen into the document. */
  mark: string
  /** What that screen shows, to keep the mark honest. */
  proof: string
}

interface Visit {
  ms: number
  /** Of the scripts that were loaded by then. */
  bytes: number
  bytesSent: number
}

/** Runs in the page. A screen is open when the frame that follows its mark has been painted. */
function watchOpening({ mark, proof }: Subject) {
  const setMark = performance.mark.bind(performance)
  performance.mark = (name, options) => {
    if (name === mark) {
      const isDrawn = document.querySelector(proof) !== null
      const scripts = performance
        .getEntriesByType('resource')
        .filter((entry): entry is PerformanceResourceTiming => entry.name.endsWith('.js'))
      const bytes = scripts.reduce((sum, script) => sum + script.decodedBodySize, 0)
      const bytesSent = scripts.reduce((sum, script) => sum + script.encodedBodySize, 0)
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = () => setMark('painted', { detail: { isDrawn, bytes, bytesSent } })
      requestAnimationFrame(() => port2.postMessage(null))
    }
    return setMark(name, options)
  }
}

async function visit(context: BrowserContext, subject: Subject): Promise<Visit> {
  const page = await context.newPage()
  await page.addInitScript(watchOpening, subject)
  await page.goto(subject.url)
  const { ms, isDrawn, ...sizes } = await page.evaluate(
    () =>
      new Promise<Visit & { isDrawn: boolean }>((resolve) =>
        new PerformanceObserver((marks) => {
          const [painted] = marks.getEntriesByName('painted') as PerformanceMark[]
          if (painted) resolve({ ms: painted.startTime, ...painted.detail })
        }).observe({ type: 'mark', buffered: true }),
      ),
  )
  if (!isDrawn) throw new Error(`${subject.mark} was set before ${subject.proof} was drawn`)
  // Time for what follows the opening: the caches fill, the back end comes to rest.
  await page.waitForTimeout(500)
  await page.close()
  return { ms, ...sizes }
}

/** A phone that has never seen the page opens it, closes it, and opens it again. */
async function visitTwice(browser: Browser, subject: Subject) {
  const context = await browser.newContext({
    ...devices['Pixel 7'],
    deviceScaleFactor: 1,
    geolocation: { latitude: DEFAULT_HOME_PLACE.lat, longitude: DEFAULT_HOME_PLACE.lng },
    permissions: ['geolocation'],
  })
  const visits = { first: await visit(context, subject), return: await visit(context, subject) }
  await context.close()
  return visits
}

function median(visits: Visit[]): Visit {
  const middle = visits.toSorted((a, b) => a.ms - b.ms)[visits.length >> 1]
  if (!middle) throw new Error('Nothing was measured')
  return middle
}

const describe = ({ ms, bytes, bytesSent }: Visit) =>
  `${ms.toFixed(0)} ms (scripts ${Math.round(bytes / 1000)} kB, ${Math.round(bytesSent / 1000)} kB packed)`

export async function measure(): Promise<boolean> {
  await buildWeb()
  await buildWeb({ entry: 'bench/pages/empty.tsx', folder: EMPTY_FOLDER })
  const appServer = await startTestBackend({ webAppFolder: WEB_FOLDER, exampleData: true })
  const emptyServer = await startTestBackend({ webAppFolder: EMPTY_FOLDER })
  const browser = await launchBrowser()
  try {
    const app = { url: appServer.url, mark: 'TolvaneAppAll#firstScreenReady', proof: '[role=tablist]' }
    const empty = { url: emptyServer.url, mark: 'EmptyPage#ready', proof: '#root [dir]' }
    // They take turns, so that whatever else the machine does slows both alike.
    const rounds = []
    while (rounds.length < ROUNDS) {
      rounds.push({ app: await visitTwice(browser, app), empty: await visitTwice(browser, empty) })
    }

    let holds = true
    for (const kind of ['first', 'return'] as const) {
      const ofApp = median(rounds.map((round) => round.app[kind]))
      const ofEmpty = median(rounds.map((round) => round.empty[kind]))
      const ratio = ofApp.ms / ofEmpty.ms
      console.log(`  ${kind} visit, median of ${ROUNDS}: ratio ${ratio.toFixed(2)}`)
      console.log(`    app ${describe(ofApp)}, empty page ${describe(ofEmpty)}`)
      holds &&= ratio < GREATEST_RATIO
    }
    return holds
  } finally {
    await browser.close()
    await Promise.all([appServer.stop(), emptyServer.stop()])
  }
}
