import { deviceEvents, facility } from '../core/facility'
import { ignore } from '../core/settling'
import { type Orientation, signals } from '../phone/system/signals'

export type { Orientation }

const events = deviceEvents<{ orientationDidChange: [{ orientation: Orientation }] }>(({ emit }) =>
  signals.watchOrientation((orientation) => emit('orientationDidChange', { orientation })),
)

export const OrientationModule = facility('OrientationModule', {
  PORTRAIT: 'PORTRAIT',
  LANDSCAPE: 'LANDSCAPE',
  EVENT_DEVICE_ORIENTATION_DID_CHANGE: 'orientationDidChange',
  getOrientation: async () => ({ orientation: await signals.orientation() }),
  // Most browsers refuse to lock.
  lockToPortrait: () => signals.lockToPortrait(true).catch(ignore),
  unlockAllOrientations: () => signals.lockToPortrait(false).catch(ignore),
  addListener: events.addListener,
})
