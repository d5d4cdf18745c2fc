import { deviceState, facility } from '../core/facility'
import { queue } from '../core/settling'
import { badge } from '../storage/system/storage'

export const KeyUnreadMessageCount = 'KeyUnreadMessageCount'
type Key = typeof KeyUnreadMessageCount

const inTurn = deviceState(queue)

export const TolvaneKeyValueStoreModule = facility('TolvaneKeyValueStoreModule', {
  KeyUnreadMessageCount,
  getNonnegativeInt: (_key: Key) => inTurn()(() => badge.get()),
  setNonnegativeInt: (_key: Key, count: number) => inTurn()(() => badge.set(Math.max(0, Math.trunc(count)))),
})

export const countUnreadMessage = () => inTurn()(async () => badge.set(((await badge.get()) ?? 0) + 1))
