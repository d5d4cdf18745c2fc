// A message is on the other screen at once, long chats and inboxes open like short ones, and little is drawn again.
import type { Browser, Locator, Page } from 'playwright-core'
import { launchBrowser } from '../scripts/browser'
import { buildWeb, WEB_FOLDER } from '../scripts/expo'
import { begunChat, fillChat, writingAbout } from '../testing/chats'
import { keptSession } from '../testing/keptSession'
import { holdCalls } from '../testing/network'
import { backendOrigin, type Person, registeredPerson } from '../testing/people'
import { startRunBackend } from '../testing/run/flowSetup'
import { storedListing } from '../testing/storedRecords'
import { median } from './measuring/median'
import { PHONE } from './pages/phone'
import { redrawnBy } from './pages/redraws'

const SENDS = 31
const DELIVERY_MS = 100
const OPENINGS = 7
const SLOWER_AT_MOST = 1.5
const MOST_DRAWN = 60
/** How long to wait until all that follows a step is over. */
const QUIET_MS = 500

const LIST = 'section[aria-label=Messages]'
const CELL = `${LIST} li`
const ROW = '[data-testid=inbox-row]'

const chatsTab = (page: Page) => page.getByRole('tab', { name: /Chats/ })
const chatRow = (page: Page) => page.locator(ROW).filter({ hasText: 'Bicycle' })
const inputBox = (page: Page) => page.getByRole('textbox', { name: 'Type a message' })
const sendButton = (page: Page) => page.getByRole('button', { name: 'Send', exact: true })

/** Runs in the page. This and the next tell the time by the machine's clock, which two pages share. */
const nextPress = () =>
  new Promise<number>((resolve) =>
    addEventListener('pointerup', ({ timeStamp }) => resolve(performance.timeOrigin + timeStamp), {
      capture: true,
      once: true,
    }),
  )

/** Runs in the page. Resolves in the frame that first draws the text. */
async function firstFrameWith({ selector, text }: { selector: string; text: string }) {
  do await new Promise(requestAnimationFrame)
  while (![...document.querySelectorAll(selector)].some((node) => node.textContent?.includes(text)))
  return performance.timeOrigin + performance.now()
}

async function timeFromTap(control: Locator, to: { page: Page; selector: string; text: string }) {
  const { page, ...sought } = to
  await control.tap({ trial: true })
  await page.waitForTimeout(QUIET_MS)
  const [pressedAt, shownAt] = await Promise.all([
    control.page().evaluate(nextPress),
    page.evaluate(firstFrameWith, sought),
    control.tap(),
  ])
  return shownAt - pressedAt
}

/** A phone that remembers nothing but the login. */
async function phonesOf(browser: Browser, person: Person) {
  const storageState = await keptSession(person)
  return async () => {
    const page = await browser.newPage({ ...PHONE, storageState })
    page.on('pageerror', (error) => console.error(error))
    await page.addLocatorHandler(page.getByRole('button', { name: /^Don.t allow$/i }), (no) => no.tap())
    return page
  }
}

async function gotoInbox(page: Page) {
  await page.goto(backendOrigin())
  await chatsTab(page).tap()
  return page
}

async function talk(browser: Browser): Promise<boolean> {
  const { seller, buyer, chatId } = await begunChat()
  await fillChat(chatId, 50)
  const inChat = async (person: Person) => {
    const page = await gotoInbox(await (await phonesOf(browser, person))())
    await chatRow(page).tap()
    return page
  }
  const [writer, reader] = [await inChat(buyer), await inChat(seller)]
  const send = async (text: string) => {
    await inputBox(writer).fill(text)
    return timeFromTap(sendButton(writer), { page: reader, selector: CELL, text })
  }

  const times: number[] = []
  while (times.length < SENDS) times.push(await send(`Word ${times.length}.`))
  console.log(
    `  from Send to the other screen: median ${median(times).toFixed(0)} ms of ${DELIVERY_MS}, ` +
      `${SENDS} sends from ${Math.min(...times).toFixed(0)} to ${Math.max(...times).toFixed(0)} ms`,
  )

  await reader.waitForTimeout(QUIET_MS)
  const inCells = await redrawnBy(reader, `${CELL} *`, async () => {
    await send('One more')
    await reader.waitForTimeout(QUIET_MS)
  })
  const cells = await inCells.evaluate((nodes) => new Set(nodes.map((node) => node.closest('li'))).size)
  console.log(`  a new message draws ${cells} of ${await reader.locator(CELL).count()} cells`)

  const typed = await redrawnBy(writer, 'body *', () =>
    inputBox(writer).pressSequentially('Hello', { delay: 100 }),
  )
  const [inside = 0, outside] = await typed.evaluate((nodes) => {
    const bar = document.querySelector('[data-testid=input-bar]')
    const count = nodes.filter((node) => bar?.contains(node)).length
    return [count, nodes.length - count]
  })
  console.log(`  typing draws ${inside} elements of the input bar and ${outside} others`)
  await Promise.all([writer.close(), reader.close()])
  return median(times) < DELIVERY_MS && cells === 1 && inside > 0 && outside === 0
}

/** Opens something on a new phone. Tells how long that took, and how many of its entries are drawn. */
type Opening = () => Promise<{ ms: number; drawn: number }>

async function countDrawn(page: Page, selector: string) {
  await page.waitForTimeout(QUIET_MS)
  const drawn = await page.locator(selector).count()
  await page.close()
  return drawn
}

async function chatOf(browser: Browser, messages: number): Promise<Opening> {
  const { buyer, chatId } = await begunChat()
  await fillChat(chatId, messages)
  const newPhone = await phonesOf(browser, buyer)
  return async () => {
    const page = await gotoInbox(await newPhone())
    const ms = await timeFromTap(chatRow(page), { page, selector: CELL, text: `Message ${messages}` })
    return { ms, drawn: await countDrawn(page, CELL) }
  }
}

async function inboxOf(browser: Browser, rows: number): Promise<Opening> {
  const [seller, buyer] = await Promise.all([registeredPerson(), registeredPerson()])
  for (let row = 1; row <= rows; row++)
    await writingAbout(await storedListing(seller), buyer.id)(buyer, `Question ${row}`)
  const newPhone = await phonesOf(browser, buyer)
  return async () => {
    const page = await newPhone()
    // The app asks for the inbox when it starts. The call is held back until the tap, so that the back end's share
    // counts too.
    const release = await holdCalls(page, 'tolvane:fetch_chat_feeds')
    await page.goto(backendOrigin())
    void page.evaluate(nextPress).then(release)
    const ms = await timeFromTap(chatsTab(page), { page, selector: ROW, text: `Question ${rows}` })
    return { ms, drawn: await countDrawn(page, ROW) }
  }
}

/** Opens the short and the long one in turns, so that both meet the same load of the machine. */
async function compare(title: string, short: Opening, long: Opening): Promise<boolean> {
  const rounds = []
  while (rounds.length < OPENINGS) rounds.push({ short: await short(), long: await long() })
  const shortMs = median(rounds.map((round) => round.short.ms))
  const longMs = median(rounds.map((round) => round.long.ms))
  const drawn = Math.max(...rounds.map((round) => round.long.drawn))
  console.log(
    `  ${title}: opens in ${longMs.toFixed(0)} against ${shortMs.toFixed(0)} ms, ` +
      `${(longMs / shortMs).toFixed(2)} times of ${SLOWER_AT_MOST}; ${drawn} drawn`,
  )
  return longMs < SLOWER_AT_MOST * shortMs && drawn <= MOST_DRAWN
}

export async function measure(): Promise<boolean> {
  await buildWeb()
  const { variables, stop } = await startRunBackend({ webAppFolder: WEB_FOLDER, exampleData: true })
  Object.assign(process.env, variables)
  const browser = await launchBrowser()
  try {
    return [
      await talk(browser),
      await compare('a chat of 10,000 against 50', await chatOf(browser, 50), await chatOf(browser, 10_000)),
      await compare('an inbox of 1,000 against 20', await inboxOf(browser, 20), await inboxOf(browser, 1000)),
    ].every(Boolean)
  } finally {
    await browser.close()
    await stop()
  }
}
