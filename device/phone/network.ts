import { deviceEvents, facility } from '../core/facility'
import { platform } from './platform'
import { type Connection, signals } from './system/signals'

const ANDROID_NAMES = { wifi: 'WIFI', cell: 'MOBILE', none: 'NONE', unknown: 'UNKNOWN' } as const

/** Each platform has its own names. */
export type ConnectionType = Connection | (typeof ANDROID_NAMES)[Connection]

const nameOf = (connection: Connection): ConnectionType =>
  platform.OS === 'ios' ? connection : ANDROID_NAMES[connection]

const events = deviceEvents<{ change: [type: ConnectionType] }>(({ emit }) => {
  let last: Connection | undefined
  signals.watchConnection((connection) => {
    if (connection === last) return
    last = connection
    emit('change', nameOf(connection))
  })
})

export const NetInfo = facility('NetInfo', {
  fetch: async () => nameOf(await signals.connection()),
  addListener: events.addListener,
})
