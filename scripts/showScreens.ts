// Draws screens as an Android phone shows them and, beside that, as a browser does. The server must be running.
//   npm run phone -- InboxPage ProfilePage --small --text=1.5
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { seller } from '../backend/seed/examplePeople'
import { readSettings } from '../backend/settings'
import { buildForPhone } from '../phone/bundle'
import { sleep, startPhone } from '../phone/phone'
import { pageOf } from '../phone/picture'
import { standInToken } from '../testing/accounts'
import { keptLogin, keptSession } from '../testing/keptSession'
import { Person, stranger } from '../testing/people'
import { openRoute, routeSamples } from '../testing/routeSamples'
import { launchBrowser } from './browser'

const FOLDER = 'dist/screens'

const { port, homePlace, publicUrl = `http://localhost:${port}` } = readSettings()
const origin = new URL(publicUrl).origin

/** Logs in as the seller among the example people, by way of the stand-in for Google, which asks no password. */
async function logIn() {
  const access_token = await standInToken('google', {
    name: seller.fullName,
    email: seller.email,
    verified: 'on',
  })
  return new Person(await stranger().call('tolvane:login_with_social', { type: 'google', access_token }))
}

await buildForPhone()
// Set only now, since the app would otherwise be built for this address.
process.env.EXPO_PUBLIC_ORIGIN = origin

const me = await logIn()
// Takes away the prompt about boosts, which would open over the first screens.
await me.call('tolvane:fetch_and_delete_boost_share')
const samples = await routeSamples(me)
const names = process.argv.slice(2).filter((name) => !name.startsWith('--'))
const unknown = names.filter((name) => !(name in samples))
if (unknown.length > 0)
  throw new Error(`There is no screen ${unknown}. There are: ${Object.keys(samples).join(', ')}`)

/** How much larger the person has set the phone's texts. A browser enlarges the whole page instead. */
const fontScale = Number(process.argv.find((name) => name.startsWith('--text='))?.slice(7) ?? 1)
const [width, height] = process.argv.includes('--small') ? [320, 568] : [390, 844]
const viewport = { width, height }
const { secrets, stored } = await keptLogin(me)
const browser = await launchBrowser()
const context = await browser.newContext({
  viewport,
  baseURL: origin,
  locale: 'en-GB',
  hasTouch: true,
  isMobile: true,
  reducedMotion: 'reduce',
  geolocation: { latitude: homePlace.lat, longitude: homePlace.lng },
  permissions: ['geolocation'],
  storageState: await keptSession(me),
})
const [page, paper, phone] = await Promise.all([
  context.newPage(),
  browser.newPage({ viewport }),
  startPhone(origin, {
    ...viewport,
    fontScale,
    permissions: { location: 'granted', notifications: 'granted' },
    secrets: new Map(Object.entries(secrets)),
    stored: new Map(Object.entries(stored)),
  }),
])
const decline = page.getByRole('button', { name: /^Don.t allow$/i })
const declineQuestions = async () => {
  if (await decline.isVisible()) await decline.click()
}
await Promise.all([page.goto('/'), phone.see('Discover')])
await page.getByRole('tab', { name: 'Discover' }).waitFor()

await mkdir(FOLDER, { recursive: true })
for (const [name, params] of Object.entries(samples)) {
  if (names.length > 0 && !names.includes(name)) continue
  await Promise.all([phone.openRoute(name, params), openRoute(page, name, params)])
  await sleep(1500)
  await declineQuestions()
  await paper.setContent(pageOf(phone), { waitUntil: 'load' })
  const [left, right] = await Promise.all([paper.screenshot(), page.screenshot()])
  const file = join(FOLDER, `${name}.png`)
  await sharp({ create: { width: 2 * width + 20, height, channels: 3, background: '#888' } })
    .composite([
      { input: left, left: 0, top: 0 },
      { input: right, left: width + 20, top: 0 },
    ])
    .toFile(file)
  console.log(file)
}
for (const complaint of phone.complaints) console.warn(complaint)

phone.stop()
await browser.close()
