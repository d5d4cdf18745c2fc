import { EVENTS_TOKEN_PREFIX } from '../../contract/wire/channels'
import { deviceEvents, deviceState } from '../core/facility'
import { uuid } from '../core/ids'
import { ignore } from '../core/settling'
import { plainStore } from '../storage/system/storage'
import { notifications, type PushMessage } from './system/notifications'

const INSTALLATION_KEY = 'tolvane.installation'
const PATIENCE_MS = 10_000

export const pushEvents = deviceEvents<{
  remoteNotificationsRegistered: [{ deviceToken: string }]
  register: [deviceToken: string]
  received: [PushMessage]
  notification: [PushMessage]
}>()

const installationId = deviceState(async () => {
  const id = (await plainStore.get(INSTALLATION_KEY).catch(ignore)) ?? uuid()
  await plainStore.set(INSTALLATION_KEY, id).catch(ignore)
  return id
})

/**
 * A token that reaches a closed app, where there is one. Otherwise notifications come over the event connection: some
 * networks let no push service answer. A better token that comes late follows as an event.
 */
export async function pushToken() {
  let isLate = false
  const subscribing = notifications.subscription().catch(ignore)
  const patience = new Promise<null>((resolve) => {
    const timer = setTimeout(() => {
      isLate = true
      resolve(null)
    }, PATIENCE_MS)
    subscribing.then((deviceToken) => {
      clearTimeout(timer)
      if (isLate && deviceToken) pushEvents.emit('remoteNotificationsRegistered', { deviceToken })
    })
  })
  return (await Promise.race([subscribing, patience])) ?? EVENTS_TOKEN_PREFIX + (await installationId())
}
