import { readFile } from 'node:fs/promises'
import vm from 'node:vm'
import sharp from 'sharp'
import { SHIELD_MS } from '../device/input/doubleTap'
import { textOfRoute } from '../testing/showRoute'
import { buildNativeSide, readApp } from './bundle'
import { openDatabase } from './machine/database'
import { readExpoModules } from './machine/expoSources'
import { readFont } from './machine/font'
import { machineFor } from './machine/machine'
import type { Setup } from './native/machine'
import type * as NativeSide from './native/main'

type Native = typeof NativeSide
type Wanted = string | RegExp

export const sleep = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

const SLIDE_MS = 400

/** Only an app that hangs meets this limit: a busy machine may need long for the start alone. */
const PATIENCE_MS = 60_000

/** What every phone has; it is read once for all. */
const sameForAll = (async () => ({
  script: await buildNativeSide(),
  expo: readExpoModules(),
  font: readFont(),
  film: await readFile('app/img/clips/everything_local.mp4'),
  photo: await sharp({ create: { width: 300, height: 400, channels: 3, background: '#88aacc' } })
    .jpeg()
    .toBuffer(),
}))()

/** Starts the app on a phone that reaches the back end at `origin`. */
export async function startPhone(origin: string, given: Partial<Setup> = {}): Promise<Phone> {
  const { script, ...same } = await sameForAll
  const setup: Setup = {
    width: 390,
    height: 844,
    pixelRatio: 2.75,
    fontScale: 1,
    insets: { top: 24, right: 0, bottom: 24, left: 0 },
    position: { latitude: 51.520261, longitude: -0.02934 },
    hasLocationAccuracy: true,
    permissions: {},
    refuses: [],
    pushToken: null,
    launchUrl: null,
    tapped: null,
    hasPickedLate: false,
    stored: new Map(),
    secrets: new Map(),
    files: new Map(),
    database: openDatabase(),
    ...same,
    ...given,
  }
  const complaints: string[] = []
  const { machine, stop } = machineFor(setup, {
    complain: (kind, text) => void complaints.push(`${kind}: ${text}`),
    // Warnings and errors of the app itself.
    log: (text, level) => void (level >= 2 && complaints.push(text)),
  })
  const scope = vm.createContext(Object.assign(Object.create(null), { machineOfPhone: machine }))
  vm.runInContext(script, scope, { filename: 'phone/native' })
  vm.runInContext(await readApp(origin), scope, { filename: 'app.js' })
  scope.nativeSide.start()
  return new Phone(setup, scope.nativeSide, complaints, stop)
}

/** A phone in somebody's hand: they find things by the text or label that they see. */
export class Phone {
  constructor(
    /** What the phone is and holds. Given to `startPhone`, it makes the same phone again after the app has ended. */
    readonly setup: Setup,
    readonly native: Native,
    /** Whatever would have gone wrong on a phone, and what React and the app complain of. */
    readonly complaints: string[],
    readonly stop: () => void,
  ) {}

  /** The texts on the screen, from the lowest view to the highest. */
  get texts(): string[] {
    const { alert } = this.native.outside
    if (alert) return [alert.title ?? '', alert.message ?? '', ...alert.buttons.map(({ text }) => text)]
    return this.native.seenViews().flatMap(({ view, box, window, opacity }) => {
      const isIn =
        opacity > 0.05 &&
        box.top < window.top + window.height &&
        box.top + box.height > window.top &&
        box.left < window.left + window.width &&
        box.left + box.width > window.left
      return isIn ? this.native.contentOf(view) || [] : []
    })
  }

  async until<Found>(check: () => Found, what: unknown): Promise<NonNullable<Found>> {
    for (const end = Date.now() + PATIENCE_MS; Date.now() < end; await sleep(50)) {
      const found = check()
      if (found) return found
      const end = this.complaints.find((complaint) => complaint.startsWith('crash'))
      if (end) throw new Error(`Waited for ${what}, but the app has ended: ${end}`)
    }
    throw new Error(`Waited in vain for ${what}. On the screen: ${this.texts.join(' | ')}`)
  }

  /** Waits until a finger would reach something with this text or label. */
  see(wanted: Wanted) {
    return this.until(() => this.native.findReachable(wanted)[0], wanted)
  }

  /** Presses what has this text or label, after a screen has slid in and slowly enough not to make a double tap. */
  async press(wanted: Wanted, ms?: number) {
    await this.see(wanted)
    await sleep(SLIDE_MS + SHIELD_MS)
    const found = await this.see(wanted)
    await found.press(ms)
  }

  async fill(field: Wanted, text: string) {
    await this.press(field)
    this.native.typeText(text)
  }

  openRoute(name: string, params: object) {
    return this.native.openRoute(name, textOfRoute(params))
  }
}
