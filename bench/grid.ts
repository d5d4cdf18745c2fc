// The grid stays as smooth with 5,000 cells as a plain page of the same pictures: it draws only what is near the
// screen, and a like redraws one cell.
import type { Browser, Page } from 'playwright-core'
import { DEFAULT_HOME_PLACE } from '../backend/settings'
import { launchBrowser } from '../scripts/browser'
import { buildWeb } from '../scripts/expo'
import { startTestBackend } from '../testing/ownBackend/testBackend'
import { median } from './measuring/median'
import { redrawnBy } from './pages/redraws'

const CELLS = 5000
const LONGEST_FRAME_MS = 50
const MOST_CELLS_DRAWN = 40
const FOLDER = 'dist/bench-grid'
const VIEWPORT = { width: 390, height: 844 }
const CELL = '[data-testid=product-cell]'
const PICTURE = `${CELL} img[src*=cs420]`

/**
 * How fast to scroll, in points a frame: the hardest fling, which loads every picture, and a drag of the scroll bar.
 */
const SPEEDS = [150, 4000]

function scrollToEnd(page: Page, step: number) {
  return page.getByTestId('product-grid').evaluate(
    async (grid, { step, cell }) => {
      const frames: number[] = []
      let mostDrawn = 0
      let blankFrames = 0
      grid.scrollTop = 0
      await new Promise((resolve) => setTimeout(resolve, 500))
      const middle = grid.getBoundingClientRect().top + grid.clientHeight / 2
      let last = await new Promise(requestAnimationFrame)
      while (grid.scrollTop + grid.clientHeight < grid.scrollHeight - 1) {
        // Looked at before the next step, so this is what the last frame left behind.
        const drawn = [...grid.querySelectorAll(cell)]
        const [first, final] = [drawn[0]?.getBoundingClientRect(), drawn.at(-1)?.getBoundingClientRect()]
        if (!first || !final || first.top > middle || final.bottom < middle) blankFrames++
        mostDrawn = Math.max(mostDrawn, drawn.length)
        grid.scrollTop += step
        const now = await new Promise(requestAnimationFrame)
        frames.push(now - last)
        last = now
      }
      return { frames, mostDrawn, blankFrames }
    },
    { step, cell: CELL },
  )
}

async function cellsRedrawnByLike(page: Page): Promise<number> {
  const redrawn = await redrawnBy(page, CELL, async () => {
    const answered = page.waitForResponse((response) =>
      /likeProduct/.test(response.request().postData() ?? ''),
    )
    await page.getByRole('checkbox').first().click()
    await answered
    await page.waitForTimeout(700)
    await page.getByRole('checkbox', { checked: true }).waitFor()
  })
  return redrawn.evaluate((cells) => cells.length)
}

/** The same pictures on a page without any script: the frames that it drops are the machine's fault. */
async function plainPageLike(grid: Page, browser: Browser): Promise<Page> {
  const height = await grid.getByTestId('product-grid').evaluate(({ scrollHeight }) => scrollHeight)
  const pictures = await grid
    .locator(PICTURE)
    .evaluateAll((images: HTMLImageElement[]) => images.map(({ src }) => src.split('?')[0]))
  const cells = Array.from(
    { length: CELLS },
    (_, at) => `<p><img loading="lazy" src="${pictures[at % pictures.length]}?plain-${at}">Listing ${at}</p>`,
  )
  const page = await browser.newPage({ viewport: VIEWPORT })
  await page.setContent(`<!doctype html><style>
    body, p { margin: 0 }
    main { height: 100vh; overflow: auto; display: grid; grid: auto-flow ${height / (CELLS / 2)}px / 1fr 1fr }
    p { contain: strict }
    img { width: 100%; aspect-ratio: 1 }
  </style><main data-testid="product-grid">${cells.join('')}</main>`)
  return page
}

const longOnes = (frames: number[]) => frames.filter((time) => time > LONGEST_FRAME_MS).length

const describe = (frames: number[]) =>
  `${frames.length} frames, median ${median(frames).toFixed(1)} ms, ${longOnes(frames)} over ` +
  `${LONGEST_FRAME_MS} ms, longest ${Math.max(...frames).toFixed(1)} ms`

export async function measure(): Promise<boolean> {
  await buildWeb({ entry: 'bench/pages/grid.tsx', folder: FOLDER })
  const backend = await startTestBackend({ webAppFolder: FOLDER, exampleData: true })
  const browser = await launchBrowser()
  try {
    const page = await browser.newPage({ viewport: VIEWPORT })
    page.on('pageerror', (error) => console.error(error))
    const { lat, lng } = DEFAULT_HOME_PLACE
    await page.goto(`${backend.url}/?cells=${CELLS}&lat=${lat}&lng=${lng}`)
    await page.locator(PICTURE).first().waitFor()

    const redrawn = await cellsRedrawnByLike(page)
    console.log(`  a like redraws ${redrawn} of ${await page.locator(CELL).count()} drawn cells`)
    let holds = redrawn === 1

    const plainPage = await plainPageLike(page, browser)
    for (const step of SPEEDS) {
      const { frames, mostDrawn, blankFrames } = await scrollToEnd(page, step)
      await page.getByText(`${CELLS}. `).waitFor()
      const plain = await scrollToEnd(plainPage, step)
      console.log(`  ${CELLS} cells at ${step} points a frame
    grid: ${describe(frames)}; ${blankFrames} blank, at most ${mostDrawn} cells drawn
    plain page: ${describe(plain.frames)}`)
      holds &&=
        longOnes(frames) <= longOnes(plain.frames) && mostDrawn <= MOST_CELLS_DRAWN && blankFrames === 0
    }
    return holds
  } finally {
    await browser.close()
    await backend.stop()
  }
}
