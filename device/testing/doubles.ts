import type { AddressBook } from '../contacts/system/addressBook'
import { emitter } from '../core/emitter'
import type {
  LocalNotification,
  NotificationData,
  Notifications,
  PushMessage,
} from '../notifications/system/notifications'
import type { Facts } from '../phone/system/facts'
import type { AppStateName, Connection, Orientation, Signals } from '../phone/system/signals'
import type { FileSystem } from '../storage/system/files'
import type { DeviceScript } from './script'

export const doubleOfFacts = (script: DeviceScript): Facts => ({
  hardware: () => ({
    os: script.os ?? 'android',
    apiLevel: 34,
    systemVersion: '14.0',
    model: 'Test phone',
    isTablet: false,
    isEmulator: false,
    window: script.window ?? { width: 375, height: 667 },
    ...script.browser,
    pixelRatio: 2,
  }),
  build: () => ({ version: '1.0.0', number: '1' }),
  statusBarHeight: () => 0,
  languages: () => script.languages ?? ['en-GB'],
  region: () => script.country ?? 'GB',
  simCountry: async () => script.country ?? 'GB',
  randomBytes: (count) => crypto.getRandomValues(new Uint8Array(count)),
})

export const doubleOfAddressBook = (script: DeviceScript): AddressBook => ({
  async read() {
    if (script.contacts instanceof Error) throw script.contacts
    return (script.contacts ?? []).map((contact, index) => ({
      recordID: String(index),
      displayName: '',
      givenName: '',
      middleName: '',
      familyName: '',
      emailAddresses: [],
      phoneNumbers: [],
      ...contact,
    }))
  },
  add: async () => false,
  forget: async () => {},
})

export function doubleOfFiles(script: DeviceScript): FileSystem {
  const files = new Map<string, Blob>()
  const system: FileSystem = {
    async save(id, data) {
      files.set(`file:///${id}`, data)
      return `file:///${id}`
    },
    async download(id, url) {
      const data = await system.read(url)
      return { url: await system.save(id, data), size: data.size }
    },
    unpack: (id, picture) => system.download(id, (picture as { uri: string }).uri),
    async read(url) {
      const data = files.get(url) ?? script.files?.downloads?.[url]
      if (!data) throw new Error(`There is no file at ${url}`)
      return data
    },
    usableUrl: async (url) => url,
    clear: async () => files.clear(),
  }
  return system
}

export function doubleOfSignals() {
  const now: { appState: AppStateName; connection: Connection; orientation: Orientation } = {
    appState: 'active',
    connection: 'wifi',
    orientation: 'PORTRAIT',
  }
  const { addListener, emit } = emitter<{ change: [keyof typeof now]; keyboard: [number | null] }>()
  let onBack = () => false

  const watcher =
    <Name extends keyof typeof now>(name: Name) =>
    (onChange: (value: (typeof now)[Name]) => void) =>
      addListener('change', (changed) => changed === name && onChange(now[name]))
  const control =
    <Name extends keyof typeof now>(name: Name) =>
    (value: (typeof now)[Name]) => {
      now[name] = value
      emit('change', name)
    }

  const system: Signals = {
    appState: () => now.appState,
    watchAppState: watcher('appState'),
    connection: async () => now.connection,
    watchConnection: watcher('connection'),
    orientation: async () => now.orientation,
    watchOrientation: watcher('orientation'),
    lockToPortrait: async () => {},
    watchKeyboard: (onChange) => addListener('keyboard', onChange),
    dismissKeyboard: () => emit('keyboard', null),
    watchBackButton(onPress) {
      onBack = onPress
    },
    watchUnhandledErrors() {},
    failWith() {},
  }
  const controls = {
    appState: control('appState'),
    network: control('connection'),
    rotate: control('orientation'),
    /** 0 hides it. */
    keyboard: (height: number) => emit('keyboard', height || null),
    /** Returns whether the app consumed the press. */
    back: () => onBack(),
  }
  return { system, controls }
}

export function doubleOfNotifications(script: DeviceScript) {
  const { addListener, emit } = emitter<{ tap: [NotificationData]; push: [PushMessage] }>()
  const shown: LocalNotification[] = []
  const scheduled = new Map<string, LocalNotification>()
  const system: Notifications = {
    subscription: async () => script.notifications?.token ?? null,
    launchTap: async () => script.notifications?.initial ?? null,
    watchTaps: (onTap) => addListener('tap', onTap),
    watchPushes: (onPush) => addListener('push', onPush),
    async schedule(notification) {
      if (notification.afterMs > 0) scheduled.set(notification.id, notification)
      else shown.push(notification)
    },
    cancel: async (id) => void scheduled.delete(id),
    dismissAll: async () => void shown.splice(0),
    momentToAsk: async () => {},
  }
  const controls = {
    shown,
    scheduled,
    tap: (data: NotificationData) => emit('tap', data),
    receive: (alert: string, data: NotificationData) => emit('push', { alert, data }),
  }
  return { system, controls }
}
