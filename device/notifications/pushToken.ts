import { EVENTS_TOKEN_PREFIX } from '../../contract/wire/channels'
import { deviceEvents, deviceState } from '../core/facility'
import { uuid } from '../core/ids'
import { ignore } from '../core/settling'
import { plainStore } from '../storage/system/storage'
import { notifications, type PushMessage } from './system/notifications'

const INSTALLATION_KEY = 'tolvane.installation'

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

/** A token that reaches a closed app, where there is one. Otherwise notifications come over the event connection. */
export const pushToken = async () =>
  (await notifications.subscription().catch(ignore)) ?? EVENTS_TOKEN_PREFIX + (await installationId())
