import { GROUP_KINDS } from '../../../contract/groups/groupRecords'
import type { GroupKind } from '../../../contract/groups/groups'
import type { TypedId } from '../../../contract/values'
import { pubsub } from '../../data/road/pubsub'
import type { GroupFetchState, GroupState } from '../../groups/state/group'
import {
  fetchJoinedGroups,
  fetchJoinedPrivateGroups,
  fetchNearbyGroups,
  fetchPopularGroups,
} from '../../groups/state/groupLists'
import { receiveGroupNews } from '../../groups/state/groupNews'
import type { AsyncThunk } from '../../store/action'
import { getMyTypedId, isLoggedIn } from '../../store/currentUser'
import { eventBus } from '../../store/eventBus'
import { ACTION_GROUP_CHANGED, ACTION_USER_ADDED_TO_GROUP } from '../../store/eventNames'
import { getNetworkQueue } from '../../store/networkQueue'
import { observe, refresher, stopAll, type Watcher } from './watcher'

interface List {
  progress(slice: GroupState): GroupFetchState
  fetch(options: { refresh: true }): AsyncThunk<unknown>
}

const MY_LISTS: List[] = [
  { progress: (slice) => slice.joinedGroupFetchState, fetch: fetchJoinedGroups },
  { progress: (slice) => slice.joinedPrivateGroupFetchState, fetch: fetchJoinedPrivateGroups },
]

const nearby = (type: GroupKind): List => ({
  progress: (slice) => slice.nearbyGroupFetchStateByType[type],
  fetch: (options) => fetchNearbyGroups({ ...options, type }),
})

const LISTS_OF_THE_PLACE: List[] = [
  { progress: (slice) => slice.popularGroupFetchState, fetch: fetchPopularGroups },
  ...GROUP_KINDS.map(nearby),
]

/** Keeps the groups of whoever uses the app up to date, and the lists around the place where they browse. */
export const watchGroups: Watcher = (store) => {
  const { dispatch, getState } = store
  const progressOf = (list: List) => list.progress(getState().group)

  const { refresh, stop } = refresher(
    store,
    (list: List) => progressOf(list).isFetching,
    (list) => list.fetch({ refresh: true }),
  )
  const inUse = (lists: readonly List[]) =>
    lists.filter((list) => progressOf(list).didFetchOnce || progressOf(list).isFetching)

  let hadAccount = false
  function onPerson(myTypedId: TypedId<'tolvane_user'> | null) {
    if (!myTypedId) return
    const hasAccount = isLoggedIn(getState())
    const first = hasAccount ? fetchJoinedGroups() : hadAccount && fetchPopularGroups()
    // The queue waits for the splash to close, so that the first screen's own requests come first.
    if (first) getNetworkQueue().enqueue(() => dispatch(first))
    hadAccount = hasAccount
  }

  return stopAll(
    stop,
    observe(store, getMyTypedId, onPerson),
    observe(
      store,
      (state) => state.productList.customLocation,
      () => refresh(inUse(LISTS_OF_THE_PLACE)),
    ),
    eventBus.addListener(ACTION_USER_ADDED_TO_GROUP, () => refresh(MY_LISTS)),
    eventBus.addListener(
      ACTION_GROUP_CHANGED,
      (news) => dispatch(receiveGroupNews(news)) && refresh(inUse(MY_LISTS)),
    ),
    pubsub.addReconnectListener(() => refresh(inUse(MY_LISTS))),
  )
}
