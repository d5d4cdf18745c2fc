import { TolvaneApplication } from '../../../device/phone/application'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { getIsRouteNameInCurrentRoutes } from '../../navigation/navigation'
import type { AppStore } from '../../store/currentStore'
import { isLoggedIn } from '../../store/currentUser'
import { eventBus } from '../../store/eventBus'
import { ACTION_USER_LOGIN, ACTION_USER_LOGIN_CANCELLED } from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { resumeJoinChatLink } from '../links/chatInvitations'
import type { Opening } from '../links/destinations'
import { openWaitingLink, resumeLink } from '../links/inboundLinks'
import { openNotification } from '../links/notificationRouting'
import { type Stop, stopAll } from './watcher'

/** Opens the links and tapped notifications that reach the running app, and those that waited for a login. */
export function watchLinksAndTaps({ dispatch, getState }: AppStore, onOpened: () => void): Stop {
  const open = (opening: Opening) => inBackground(async () => (await dispatch(opening)) && onOpened())
  const onLink = () => {
    // A link is no way around an unfinished profile: it stays with the device until that is saved.
    if (!getIsRouteNameInCurrentRoutes(getState(), PAGE_NAMES.CREATE_PROFILE_PAGE)) open(openWaitingLink())
  }
  const app = TolvaneApplication
  return stopAll(
    app.addListener(app.EVENT_URI_OPENED, onLink),
    app.addListener(app.EVENT_DEEP_LINK_PARAMS_RECEIVED, onLink),
    app.addListener(app.EVENT_CLICKED_NOTIFICATION, (data) => open(openNotification(data))),
    eventBus.addListener(ACTION_USER_LOGIN, () => {
      // A new anonymous session is announced in the same way.
      if (!isLoggedIn(getState())) return
      for (const waiting of [resumeJoinChatLink(), resumeLink()])
        void runAfterInteractions(() => open(waiting))
    }),
    eventBus.addListener(ACTION_USER_LOGIN_CANCELLED, () =>
      inBackground(storage.resetLastOpenUriBeforeLogin),
    ),
  )
}
