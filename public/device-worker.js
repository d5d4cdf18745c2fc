// Shows Web Push notifications while no window of the app is visible, and leads a tap on one into the app.

const CHAT_IDS = ['topic_id', 'tolvane_group_topic_id', 'tolvane_direct_topic_id']

/** After a second some browsers open no window any more. */
const PATIENCE_MS = 300

/** Resolves to nothing for the site's other pages, such as the one that confirms an address: only the app listens. */
const ifListening = (page, type) =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = ({ data }) => data === type && resolve(page)
    setTimeout(resolve, PATIENCE_MS)
    page.postMessage({ type: 'greeting' }, [port2])
  })

/** The windows of an app that has started far enough to take a "push" or a "tap". */
async function windowsFor(type) {
  const pages = await self.clients.matchAll({ type: 'window', includeUncontrolled: true })
  return (await Promise.all(pages.map((page) => ifListening(page, type)))).filter(Boolean)
}

const resultOf = (request) =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

/** Counts in the table that device/storage/system/storage.web.ts reads. */
async function countUnreadMessage() {
  const opening = indexedDB.open('tolvane-counts', 1)
  opening.onupgradeneeded = () => opening.result.createObjectStore('values')
  const values = (await resultOf(opening)).transaction('values', 'readwrite').objectStore('values')
  const count = ((await resultOf(values.get('unread'))) ?? 0) + 1
  await resultOf(values.put(count, 'unread'))
  await navigator.setAppBadge?.(count)
}

async function receive({ alert, data }) {
  const visible = (await windowsFor('push')).find(({ visibilityState }) => visibilityState === 'visible')
  if (visible) return visible.postMessage({ type: 'push', message: { alert, data } })
  await self.registration.showNotification('Tolvane', { body: alert, data })
  if (CHAT_IDS.some((member) => data[member])) await countUnreadMessage()
}

async function open(data) {
  const [app] = await windowsFor('tap')
  // The fragment never reaches a server's log.
  if (!app) return self.clients.openWindow(`/#${new URLSearchParams({ notification: JSON.stringify(data) })}`)
  app.postMessage({ type: 'tap', message: { data } })
  await app.focus()
}

self.addEventListener('install', () => self.skipWaiting())

self.addEventListener('push', (event) => event.waitUntil(receive(event.data.json())))

self.addEventListener('notificationclick', (event) => {
  event.notification.close()
  event.waitUntil(open(event.notification.data))
})
