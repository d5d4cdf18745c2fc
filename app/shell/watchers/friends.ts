import { typed } from '../../../contract/values'
import { type PushMessage, TolvanePushNotificationModule } from '../../../device/notifications/push'
import { addressBookReader } from '../../people/contacts/addressBookReader'
import { followedBySomeone, followTolvaneUser } from '../../people/following/following'
import { fetchNearbyUsers } from '../../people/peopleLists'
import { fetchTolvaneUser } from '../../people/profileAction'
import type { AsyncThunk } from '../../store/action'
import { getMyTypelessId, isLoggedIn } from '../../store/currentUser'
import { inBackground } from '../../store/inBackground'
import { observe, stopAll, type Watcher } from './watcher'

const onPush =
  ({ data }: PushMessage): AsyncThunk =>
  async (dispatch) => {
    if (!data.tolvane_tolvane_user_id) return
    const person = typed('tolvane_user', String(data.tolvane_tolvane_user_id))
    if (data.tolvane_notification_type === 'new_friend') await dispatch(followedBySomeone(person))
    if (data.tolvane_notification_type === 'new_user_from_contact_book') {
      await dispatch(fetchTolvaneUser(person))
      await dispatch(followTolvaneUser(person))
    }
  }

/** Takes note of new followers, follows contacts who join, and starts afresh for the next person. */
export const watchFriends: Watcher = (store) => {
  let wasLoggedIn = false
  return stopAll(
    TolvanePushNotificationModule.addListener('received', (push) =>
      inBackground(() => store.dispatch(onPush(push))),
    ),
    observe(store, getMyTypelessId, (id) => {
      addressBookReader.forget()
      if (!id) return
      const hasLoggedOut = wasLoggedIn && !isLoggedIn(store.getState())
      wasLoggedIn = isLoggedIn(store.getState())
      if (hasLoggedOut) void store.dispatch(fetchNearbyUsers({ refresh: true }))
    }),
  )
}
