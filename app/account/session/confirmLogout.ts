import { push } from '../../navigation/navigationAction'
import type { Thunk } from '../../store/action'
import { alertAction } from '../../store/alerts/alertAction'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'

/** Asks whether the person really wants to go, and offers fewer notifications instead. */
export const confirmLogout =
  (onConfirm: () => unknown): Thunk =>
  (dispatch) =>
    dispatch(
      alertAction.three({
        mfKeyTitle: 'page.settings.alert.logout.title',
        mfKeyContent: 'page.settings.alert.logout.body',
        cancelable: true,
        neutral: { mfKey: 'page.settings.alert.logout.button.stay_on_tolvane', isPreferred: true },
        negative: {
          mfKey: 'page.settings.alert.logout.button.mute_notification',
          callback: () => dispatch(push(PAGE_NAMES.PUSH_NOTIFICATION_SETTINGS_PAGE)),
        },
        positive: { mfKey: 'page.settings.alert.logout.button.logout', callback: onConfirm },
      }),
    )
