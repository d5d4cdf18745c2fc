import { addressBook } from './contacts/system/addressBook'
import { type DeviceCall, switchDevice } from './core/facility'
import { photos } from './media/system/photos'
import { pictureCache } from './media/system/pictureCache'
import { notifications } from './notifications/system/notifications'
import { outside } from './outside/system/outside'
import { sharing } from './outside/system/sharing'
import { dismissDialog, overlay, pressButton } from './overlays/overlayState'
import { consent } from './phone/system/consent'
import { facts } from './phone/system/facts'
import { signals } from './phone/system/signals'
import { atlas } from './places/system/atlas'
import { positioning } from './places/system/positioning'
import { saveFile } from './storage/files'
import { fileSystem } from './storage/system/files'
import { memoryStore } from './storage/system/memoryStore'
import { rowSystem } from './storage/system/rows'
import { badge, plainStore, secretStore } from './storage/system/storage'
import {
  doubleOfAddressBook,
  doubleOfFacts,
  doubleOfFiles,
  doubleOfNotifications,
  doubleOfSignals,
} from './testing/doubles'
import { doubleOfOutside } from './testing/outside'
import type { DeviceScript } from './testing/script'
import { doubleOfAtlas, doubleOfConsent, doubleOfPositioning } from './testing/whereabouts'

export type { DeviceScript }
export type TestDevice = ReturnType<typeof installTestDevice>

function topDialog() {
  const dialog = overlay().shown.dialogs.at(-1)
  if (!dialog) throw new Error('No dialog is open')
  return dialog
}

let restoreInstalled = () => {}

/**
 * Puts a scripted, empty device in the place of the real one until `restore()` or the next install. Only
 * `system/` is replaced, so the rules of the facilities hold in tests as they do on a phone.
 */
export function installTestDevice(script: DeviceScript = {}) {
  restoreInstalled()
  const calls: DeviceCall[] = []
  const undos: (() => void)[] = []

  function replace<Part extends object>(part: Part, double: Part) {
    const real = { ...part }
    Object.assign(part, double)
    undos.push(() => Object.assign(part, real))
  }

  function restore() {
    if (undos.length > 0) switchDevice()
    for (const undo of undos.splice(0)) undo()
  }

  const signalDouble = doubleOfSignals()
  const notificationDouble = doubleOfNotifications(script)
  const outsideDouble = doubleOfOutside(script)
  let unreadCount: number | null = null

  replace(facts, doubleOfFacts(script))
  replace(plainStore, memoryStore())
  replace(secretStore, memoryStore())
  replace(badge, {
    get: async () => unreadCount,
    async set(count) {
      unreadCount = count
    },
  })
  replace(fileSystem, doubleOfFiles(script))
  replace(addressBook, doubleOfAddressBook(script))
  replace(rowSystem, { createStorage: () => null })
  replace(signals, signalDouble.system)
  replace(notifications, notificationDouble.system)
  replace(consent, doubleOfConsent(script))
  replace(positioning, doubleOfPositioning(script))
  replace(atlas, doubleOfAtlas(script, { ...atlas }))
  replace(outside, outsideDouble.system)
  replace(sharing, outsideDouble.sharing)
  replace(photos, {
    ...photos,
    stillOf: async () => ({
      ...(await saveFile(script.files?.still ?? new Blob(), { name: 'photo.jpg' })),
      width: 1,
      height: 1,
    }),
    async pick({ count }) {
      const chosen = script.files?.photos ?? []
      const written = chosen.slice(0, count).map(async ({ data, ...size }) => ({
        ...(await saveFile(data, { name: 'photo.jpg' })),
        ...size,
      }))
      return { photos: await Promise.all(written), leftOut: chosen.length - written.length }
    },
  })
  replace(pictureCache, { has: async () => false, clear: async () => {} })
  switchDevice({ onCall: (call) => calls.push(call) })
  restoreInstalled = restore

  return {
    /** Every call to a facility in order, redacted. */
    calls,
    ...signalDouble.controls,
    notifications: notificationDouble.controls,
    ...outsideDouble.controls,
    /** The alerts and sheets that are open, the topmost last. */
    dialogs: () => overlay().shown.dialogs,
    toast: () => overlay().shown.toast?.text,
    /** Presses a button of the topmost dialog. */
    press(text: string) {
      const button = topDialog().buttons.find((candidate) => candidate.text === text)
      if (!button) throw new Error(`The dialog has no button "${text}"`)
      pressButton(topDialog(), button)
    },
    tapOutside: () => dismissDialog(topDialog()),
    restore,
  }
}
