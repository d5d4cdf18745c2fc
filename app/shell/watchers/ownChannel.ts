import type { UserChannelPayload } from '../../../contract/wire/channels'
import type { Subscription } from '../../../device/core/emitter'
import { AppState } from '../../../device/phone/appState'
import { NetInfo } from '../../../device/phone/network'
import { handleUpdateUserOrUpsertUserResponse } from '../../account/me/ownRecords'
import { queryMyself } from '../../account/session/session'
import { pubsub } from '../../data/road/pubsub'
import type { Thunk } from '../../store/action'
import type { RootState } from '../../store/currentStore'
import { getMyTypelessId } from '../../store/currentUser'
import { eventBus } from '../../store/eventBus'
import * as names from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { observe, stopAll, type Watcher } from './watcher'

/**
 * The only actions that get from the network onto the event bus, which also carries the events of session and login.
 */
const ACTIONS: Record<UserChannelPayload['action'], 'news' | 'account'> = {
  [names.ACTION_MESSAGE_ADDED]: 'news',
  [names.ACTION_BLOCKED_BY]: 'news',
  [names.ACTION_UNBLOCKED_BY]: 'news',
  [names.ACTION_USER_ADDED_TO_GROUP]: 'news',
  [names.ACTION_GROUP_CHANGED]: 'news',
  [names.ACTION_USER_REMOVED_FROM_CHAT]: 'news',
  [names.ACTION_CHATS_JOINED]: 'news',
  [names.ACTION_USER_DEACTIVATE]: 'account',
  [names.ACTION_USER_EMAIL_VERIFIED]: 'account',
}

const onReceivePubSub =
  (payload: UserChannelPayload): Thunk =>
  (dispatch, getState) => {
    if (!Object.hasOwn(ACTIONS, payload.action)) return
    const me = getMyTypelessId(getState())
    const isMine = 'priv_user' in payload && payload.priv_user?._id === me && payload.tolvane_user?._id === me
    const isAboutAccount = ACTIONS[payload.action] === 'account'
    if (isAboutAccount && !isMine) return
    // The compiler cannot see that each name comes with its own payload.
    eventBus.emit(payload.action, payload as never)
    if (isAboutAccount && isMine) inBackground(() => dispatch(handleUpdateUserOrUpsertUserResponse(payload)))
  }

const getOwnChannel = ({ privUser }: RootState) =>
  privUser.loggedIn ? privUser.pubsub_channel : privUser._id

/** Keeps the live connection up, and listens on the channel of whoever uses the app. */
export const watchOwnChannel: Watcher = (store) => {
  let subscription: Subscription | undefined
  const follow = (channel: string | null) => {
    subscription?.remove()
    if (!channel) return
    subscription = pubsub.subscribe<UserChannelPayload>(channel, (payload) =>
      store.dispatch(onReceivePubSub(payload)),
    )
  }
  pubsub.connect()
  return stopAll(
    observe(store, getOwnChannel, follow),
    // After a change of network or a stay in the background the connection may have died unnoticed.
    NetInfo.addListener('change', (type) =>
      type.toLowerCase() === 'none' ? pubsub.suspend() : pubsub.connect(),
    ),
    AppState.addListener('change', (state) => state === 'active' && pubsub.connect()),
    pubsub.addReconnectListener(() => void store.dispatch(queryMyself())),
    () => follow(null),
    pubsub.disconnect,
  )
}
