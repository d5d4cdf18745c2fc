// The app opens in less than four times the time of an empty page of the same stack, built and served alike. On a slow
// line, where its size counts, the splash still closes in time.
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core'
import { launchBrowser, launchOptions } from '../scripts/browser'
import { buildWeb, WEB_FOLDER } from '../scripts/expo'
import { startTestBackend } from '../testing/ownBackend/testBackend'
import { median } from './measuring/median'
import { PHONE } from './pages/phone'

const GREATEST_RATIO = 4
const ROUNDS = 15
const EMPTY_FOLDER = 'dist/bench-empty'

/** 480 kbit/s, in bytes and milliseconds. */
const SLOW_LINE = { offline: false, latency: 150, downloadThroughput: 60_000, uploadThroughput: 60_000 }

interface Subject {
  url: string
  /** Set when the page has put its first screen into the document. */
  mark: string
  /** What that screen shows, to keep the mark honest. */
  proof: string
  /** What follows the first screen and is what the person came for. */
  content?: string
  /** The line, when it is not as fast as it can be. */
  line?: typeof SLOW_LINE
}

interface Visit {
  ms: number
  /** The size of the scripts that were loaded by then. */
  bytes: number
  bytesSent: number
  /** The time until the content was drawn and the splash had gone. */
  contentMs: number
}

/** Runs in the page. A screen is open when the frame that follows its mark has been painted. */
function watchOpening({ mark, proof, content }: Subject) {
  const setMark = performance.mark.bind(performance)
  performance.mark = (name, options) => {
    if (name === mark) {
      const isDrawn = document.querySelector(proof) !== null
      const scripts = performance
        .getEntriesByType('resource')
        .filter((entry): entry is PerformanceResourceTiming => entry.name.endsWith('.js'))
      const bytes = scripts.reduce((sum, script) => sum + script.decodedBodySize, 0)
      const bytesSent = scripts.reduce((sum, script) => sum + script.encodedBodySize, 0)
      const detail = { isDrawn, bytes, bytesSent }
      // The first task after the frame; an ordinary one would wait behind work that the frame did not wait for.
      requestAnimationFrame(() =>
        scheduler.postTask(() => setMark('painted', { detail }), { priority: 'user-blocking' }),
      )
    }
    if (name === 'SplashScreenMixin#gone') awaitContent()
    return setMark(name, options)
  }
  function awaitContent() {
    if (content && document.querySelector(content)) setMark('content')
    else requestAnimationFrame(awaitContent)
  }
}

async function timeOfContent(page: Page): Promise<number> {
  const time = await page.waitForFunction(() => performance.getEntriesByName('content')[0]?.startTime)
  return Number(await time.jsonValue())
}

async function visit(context: BrowserContext, subject: Subject): Promise<Visit> {
  const page = await context.newPage()
  if (subject.line) {
    const session = await context.newCDPSession(page)
    await session.send('Network.emulateNetworkConditions', subject.line)
  }
  await page.addInitScript(watchOpening, subject)
  await page.goto(subject.url)
  const { ms, isDrawn, ...sizes } = await page.evaluate(
    () =>
      new Promise<Omit<Visit, 'contentMs'> & { isDrawn: boolean }>((resolve, reject) => {
        setTimeout(reject, 20_000, new Error('The page did not open'))
        new PerformanceObserver((marks) => {
          const [painted] = marks.getEntriesByName('painted') as PerformanceMark[]
          if (painted) resolve({ ms: painted.startTime, ...painted.detail })
        }).observe({ type: 'mark', buffered: true })
      }),
  )
  if (!isDrawn) throw new Error(`${subject.mark} was set before ${subject.proof} was drawn`)
  const contentMs = subject.content ? await timeOfContent(page) : ms
  // Time for what follows the opening: the caches fill, the back end comes to rest.
  await page.waitForTimeout(500)
  await page.close()
  return { ms, contentMs, ...sizes }
}

async function firstVisit(browser: Browser, subject: Subject): Promise<Visit> {
  const context = await browser.newContext(PHONE)
  const measured = await visit(context, subject)
  await context.close()
  return measured
}

const typical = (visits: Visit[]): Visit => ({
  ms: median(visits.map(({ ms }) => ms)),
  contentMs: median(visits.map(({ contentMs }) => contentMs)),
  bytes: median(visits.map(({ bytes }) => bytes)),
  bytesSent: median(visits.map(({ bytesSent }) => bytesSent)),
})

const describe = ({ ms, bytes, bytesSent }: Visit) =>
  `${ms.toFixed(0)} ms (scripts ${Math.round(bytes / 1000)} kB, ${Math.round(bytesSent / 1000)} kB packed)`

export async function measure(): Promise<boolean> {
  await buildWeb()
  await buildWeb({ entry: 'bench/pages/empty.tsx', folder: EMPTY_FOLDER })
  const appServer = await startTestBackend({ webAppFolder: WEB_FOLDER, exampleData: true })
  const emptyServer = await startTestBackend({ webAppFolder: EMPTY_FOLDER })
  const browser = await launchBrowser()
  // With a profile on disk, as a person's browser has. An empty name asks for a temporary one.
  const usedPhone = await chromium.launchPersistentContext('', { ...(await launchOptions()), ...PHONE })
  try {
    // Half of all phones are drawn to play the radar at every start, for two seconds more.
    await usedPhone.addInitScript(() =>
      localStorage.setItem('tolvane:STORAGE_AB_TEST_RADAR_WITH_FIRST_INSTALL', 'no-radar'),
    )
    const app = {
      url: appServer.url,
      mark: 'TolvaneAppAll#firstScreenReady',
      proof: '[role=tablist]',
      content: '[data-testid=product-cell]',
    }
    const empty = { url: emptyServer.url, mark: 'EmptyPage#ready', proof: '#root [dir]' }
    // A browser keeps a script's compiled form only once it has met the script again.
    for (const subject of [app, empty, app, empty]) await visit(usedPhone, subject)
    const visits = [
      { kind: 'first', longestSplashMs: 8500, open: (subject: Subject) => firstVisit(browser, subject) },
      { kind: 'return', longestSplashMs: 4000, open: (subject: Subject) => visit(usedPhone, subject) },
    ]

    let holds = true
    for (const { kind, longestSplashMs, open } of visits) {
      // They take turns, so that whatever else the machine does slows both alike.
      const rounds = []
      while (rounds.length < ROUNDS) rounds.push({ app: await open(app), empty: await open(empty) })
      const ofApp = typical(rounds.map((round) => round.app))
      const ofEmpty = typical(rounds.map((round) => round.empty))
      const ratio = ofApp.ms / ofEmpty.ms
      console.log(`  ${kind} visit, median of ${ROUNDS}: ratio ${ratio.toFixed(2)}`)
      console.log(`    app ${describe(ofApp)}, empty page ${describe(ofEmpty)}`)
      console.log(`    the first listings show after ${ofApp.contentMs.toFixed(0)} ms`)
      // The first screen stands below the splash, so it is seen as soon as that has gone.
      const { contentMs: splashMs } = await open({ ...app, content: app.proof, line: SLOW_LINE })
      console.log(`    on a slow line the splash has gone after ${splashMs.toFixed(0)} ms`)
      holds &&= ratio < GREATEST_RATIO && splashMs < longestSplashMs
    }
    return holds
  } finally {
    await Promise.all([browser.close(), usedPhone.close()])
    await Promise.all([appServer.stop(), emptyServer.stop()])
  }
}
