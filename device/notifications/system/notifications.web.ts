import { settings } from '../../core/settings'
import { ignore } from '../../core/settling'
import { launchAddress } from '../../outside/system/launchAddress'
import { whenSplashIsGone } from '../../overlays/splashState'
import type { LocalNotification, Notifications, PushMessage } from './notifications'

const timers = new Map<string, ReturnType<typeof setTimeout>>()

const isAllowed = () => 'Notification' in window && Notification.permission === 'granted'

/** There is no service worker on an insecure address, nor in some private windows. */
async function worker() {
  const registration = await navigator.serviceWorker?.register('/device-worker.js').catch(ignore)
  return registration && navigator.serviceWorker.ready
}

async function show({ id, title = 'Tolvane', body, data }: LocalNotification) {
  if (isAllowed()) await (await worker())?.showNotification(title, { body, data, tag: id })
}

function listenToWorker(type: 'tap' | 'push', handler: (message: PushMessage) => void) {
  navigator.serviceWorker?.addEventListener('message', ({ data, ports }) => {
    if (data.type === type) handler(data.message)
    if (data.type === 'greeting') ports[0]?.postMessage(type)
  })
  navigator.serviceWorker?.startMessages()
}

export const notifications: Notifications = {
  async subscription() {
    if (!isAllowed()) return null
    const { pushPublicKey, call } = settings()
    const applicationServerKey = pushPublicKey || String(await call('push-key', { method: 'GET' }))
    const subscription = await (await worker())?.pushManager?.subscribe({
      userVisibleOnly: true,
      applicationServerKey,
    })
    return subscription ? JSON.stringify(subscription) : null
  },
  async launchTap() {
    try {
      const data = JSON.parse(
        new URLSearchParams(launchAddress().hash.slice(1)).get('notification') ?? 'null',
      )
      return typeof data === 'object' ? data : null
    } catch {
      return null
    }
  },
  watchTaps: (onTap) => listenToWorker('tap', ({ data }) => onTap(data)),
  watchPushes: (onPush) => listenToWorker('push', onPush),
  async schedule(notification) {
    clearTimeout(timers.get(notification.id))
    if (notification.afterMs <= 0) return show(notification)
    timers.set(
      notification.id,
      setTimeout(() => show(notification).catch(ignore), notification.afterMs),
    )
  },
  cancel: async (id) => clearTimeout(timers.get(id)),
  async dismissAll() {
    const registration = await navigator.serviceWorker?.getRegistration().catch(ignore)
    for (const notification of (await registration?.getNotifications?.()) ?? []) notification.close()
  },
  async momentToAsk() {
    await whenSplashIsGone()
    await new Promise((tapped) => addEventListener('click', tapped, { once: true }))
  },
}
