import { TolvaneApplication } from '../../../device/phone/application'
import { runAfterInteractions } from '../../../device/screen/interactions'
import type { AppStore } from '../../store/currentStore'
import { isLoggedIn } from '../../store/currentUser'
import { eventBus } from '../../store/eventBus'
import { ACTION_USER_LOGIN, ACTION_USER_LOGIN_CANCELLED } from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'
import { afterForms } from '../links/afterForms'
import { resumeJoinChatLink } from '../links/chatInvitations'
import type { Opening } from '../links/destinations'
import { resumeJoinGroupLink } from '../links/groupInvitations'
import { openOrTell, openWaitingLink, resumeLink } from '../links/inboundLinks'
import { openNotification } from '../links/notificationRouting'
import { type Stop, stopAll } from './watcher'

/** Opens the links and tapped notifications that reach the running app, and those that waited for a login. */
export function watchLinksAndTaps({ dispatch, getState }: AppStore, onOpened: () => void): Stop {
  const open = (opening: Opening) =>
    void dispatch(openOrTell(opening)).then((isOpened) => isOpened && onOpened())
  const onLink = () => open(afterForms(openWaitingLink()))
  const app = TolvaneApplication
  return stopAll(
    app.addListener(app.EVENT_URI_OPENED, onLink),
    app.addListener(app.EVENT_DEEP_LINK_PARAMS_RECEIVED, onLink),
    app.addListener(app.EVENT_CLICKED_NOTIFICATION, (data) => open(afterForms(openNotification(data)))),
    eventBus.addListener(ACTION_USER_LOGIN, () => {
      // A new anonymous session is announced in the same way.
      if (!isLoggedIn(getState())) return
      for (const waiting of [resumeJoinChatLink(), resumeJoinGroupLink(), resumeLink()])
        void runAfterInteractions(() => open(waiting))
    }),
    eventBus.addListener(ACTION_USER_LOGIN_CANCELLED, () =>
      inBackground(storage.resetLastOpenUriBeforeLogin),
    ),
  )
}
