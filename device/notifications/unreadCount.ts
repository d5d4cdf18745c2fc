import { deviceState, facility } from '../core/facility'
import { queue } from '../core/settling'
import { badge } from '../storage/system/storage'
import { notifications } from './system/notifications'

export const KeyUnreadMessageCount = 'KeyUnreadMessageCount'
type Key = typeof KeyUnreadMessageCount

const inTurn = deviceState(queue)

export const TolvaneKeyValueStoreModule = facility('TolvaneKeyValueStoreModule', {
  KeyUnreadMessageCount,
  getNonnegativeInt: (_key: Key) => inTurn()(() => badge.get()),
  /** The notifications on show go with the count: who has seen the inbox needs neither. */
  setNonnegativeInt: (_key: Key, count: number) =>
    inTurn()(async () => {
      await badge.set(Math.max(0, Math.trunc(count)))
      if (count < 1) await notifications.dismissAll()
    }),
})

export const countUnreadMessage = () => inTurn()(async () => badge.set(((await badge.get()) ?? 0) + 1))
