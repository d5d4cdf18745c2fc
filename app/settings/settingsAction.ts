import { ImageCache } from '../../device/media/imageCache'
import { deviceInfo } from '../../device/phone/platform'
import { helpGrowTolvane } from '../account/me/volunteering'
import { gotoSupportChatPage } from '../deal/chats/supportChat'
import { push } from '../navigation/navigationAction'
import { executePushNotificationPermissionFlow } from '../prompts/pushPermissionFlow'
import type { AsyncThunk, Thunk } from '../store/action'
import { alertAction } from '../store/alerts/alertAction'
import { isLoggedIn } from '../store/currentUser'
import { inBackground } from '../store/inBackground'
import { textKey } from '../store/storage/keptTexts'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { CommentDialog } from '../ui/dialogs/CommentDialog'

/** On an iPhone the person hears of support's answer only if they have allowed notifications. */
const contactSupport = (): AsyncThunk => (dispatch) => {
  if (deviceInfo.isIOS) inBackground(() => executePushNotificationPermissionFlow({ mustShowOnce: true }))
  return dispatch(gotoSupportChatPage())
}

const gotoTellUsHowToImprovePage = (): Thunk<unknown> => (dispatch, getState) =>
  dispatch(isLoggedIn(getState()) ? push(PAGE_NAMES.TELL_US_HOW_TO_IMPROVE_PAGE) : gotoSupportChatPage())

const askHowToHelp = (): Thunk => (dispatch) =>
  void CommentDialog.show({
    mfKeyTitle: 'page.settings.label.help_grow_tolvane',
    mfKeyTextInputPlaceholder: 'page.settings.dialog.help_grow_tolvane.placeholder',
    mfKeyPositive: 'verb.send',
    mfKeyNegative: 'verb.cancel',
    mandatoryComment: true,
    keptAs: textKey('volunteering'),
    onPressPositiveButton: (text) => dispatch(helpGrowTolvane(text)),
  })

const clearCaches = (): AsyncThunk => async (dispatch) => {
  await ImageCache.clearCaches()
  dispatch(alertAction.ok({ mfKeyContent: 'page.data_usage_settings.label.caches_cleared' }))
}

/** What rows of the settings pages do besides opening a page. */
export const settingsAction = { contactSupport, gotoTellUsHowToImprovePage, askHowToHelp, clearCaches }
