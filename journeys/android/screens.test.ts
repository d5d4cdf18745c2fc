import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { type Phone, sleep } from '../../phone/phone'
import { exampleSeller, openRoute, routeSamples } from '../../testing/routeSamples'
import { importContacts } from '../people/signInSteps'
import { button, countLoading, heading, openPhone } from '../phone/phone'
import { openAndroid } from './androidPhone'

interface TextBox {
  text: string
  left: number
  top: number
  width: number
}

/** A text without the invisible mark that makes a browser's text areas grow. */
const plain = (text: string) =>
  text
    .replace(/\u200b/g, '')
    .replace(/\s+/g, ' ')
    .trim()

/** The texts of the screen in front, including those below its lower edge. */
const textsOnPhone = ({ native, setup }: Phone): (TextBox & { isIn: boolean; isUnderBar: boolean })[] =>
  native
    .seenViews()
    .filter(({ opacity, isBehind }) => opacity > 0.05 && !isBehind)
    .map(({ view, box, window }) => ({
      ...box,
      text: plain(native.contentOf(view) || native.hintOf(view)),
      isIn: box.top + box.height > window.top && box.top < window.top + window.height,
      isUnderBar:
        Math.min(box.top + box.height, window.top + window.height) > setup.height - setup.insets.bottom,
    }))
    .filter(({ text }) => text)

const textsInBrowser = async (page: Page): Promise<TextBox[]> =>
  (
    await page.locator('[dir=auto]:not([inert] *, [dir=auto] *, input, textarea)').evaluateAll((elements) =>
      elements.map((element) => {
        const { left, top, width } = element.getBoundingClientRect()
        return { text: element.textContent ?? '', left, top, width }
      }),
    )
  )
    .map((box) => ({ ...box, text: plain(box.text) }))
    .filter(({ text, width, left, top }) => text && width > 0 && left < 390 && top >= 0 && top < 844)

const PATIENCE_MS = 20_000

const ONLY_IN_BROWSER = /^(Open in a new tab|Tap to enable your camera|Choose (a photo|photos))$/

/** The texts that the phone lacks, or shows elsewhere than the browser: shifted, squeezed or in another order. */
function differences(onPhone: ReturnType<typeof textsOnPhone>, inBrowser: TextBox[]) {
  const alone = ({ text }: TextBox, boxes: TextBox[]) => boxes.filter((box) => box.text === text).length === 1
  const lacking = inBrowser.filter(
    ({ text }) => !ONLY_IN_BROWSER.test(text) && !onPhone.some((box) => box.text === text),
  )
  const pairs = inBrowser
    .flatMap((there) => {
      const here = onPhone.find(({ text }) => text === there.text)
      return here?.isIn && alone(here, onPhone) && alone(there, inBrowser) ? [{ here, there }] : []
    })
    .sort((a, b) => a.there.top - b.there.top)
  const misplaced = pairs.flatMap(({ here, there }, index) => {
    // A text on several lines hugs them more closely on the phone, so one edge or the middle must agree.
    const left = here.left - there.left
    const right = left + here.width - there.width
    const isAside = Math.min(Math.abs(left), Math.abs(right), Math.abs(left + right) / 2) > 24
    const next = pairs[index + 1]
    const isTurned = next && next.there.top - there.top > 6 && here.top - next.here.top > 6
    return [
      ...(isAside ? [`"${here.text}" stands aside`] : []),
      ...(here.width < there.width / 2 ? [`"${here.text}" is crushed`] : []),
      ...(isTurned ? [`"${next.here.text}" stands above "${here.text}"`] : []),
    ]
  })
  const covered = onPhone.filter(({ isIn, isUnderBar }) => isIn && isUnderBar)
  return [
    ...lacking.map(({ text }) => `"${text}" is missing`),
    ...covered.map(({ text }) => `"${text}" lies under the system's bar`),
    ...misplaced,
  ]
}

/** Gives the app the same contact on both sides. Screens that need contacts would close without any. */
async function allowContacts(phone: Phone, page: Page) {
  await button(page, 'Invite Friends').tap()
  await button(page, /^My Contacts/).tap()
  await button(page, 'Allow Access').tap()
  await importContacts(page, [['Ann Other', '447700900002']])
  await heading(page, 'My Contacts').waitFor()
  await phone.press('Invite Friends')
  await phone.press('My Contacts')
  await phone.press('Allow Access')
  await phone.see(/^Contacts with a mobile number/)
}

test('every screen opens on an Android phone, with its texts where the browser has them', async () => {
  const me = await exampleSeller()
  const [phone, page, samples] = await Promise.all([
    // Without the system's two bars this is as high as the browser's window.
    openAndroid({ as: me, height: 844 + 24 + 24 }),
    openPhone({ as: me }),
    routeSamples(me),
  ])
  await phone.until(() => phone.texts.includes('Discover'), 'the feed')
  const compare = async () =>
    (await countLoading(page)) > 0
      ? ['still loads']
      : differences(textsOnPhone(phone), await textsInBrowser(page))

  await allowContacts(phone, page)

  const slipsOf = async (name: string, params: object) => {
    await Promise.all([phone.openRoute(name, params), openRoute(page, name, params)])
    // Both load at their own pace, and what comes late moves the rest. So they are compared until they agree.
    const end = Date.now() + PATIENCE_MS
    let slips = await compare()
    while (slips.length > 0 && Date.now() < end) slips = await sleep(100).then(compare)
    return slips
  }
  const found: Record<string, string[]> = {}
  for (const [name, params] of Object.entries(samples)) {
    // Another journey may have changed something after only one side had loaded it, so a difference must show twice.
    const slips = (await slipsOf(name, params)).length > 0 ? await slipsOf(name, params) : []
    if (slips.length > 0) found[name] = slips
  }
  expect(found).toEqual({})
})
