import { sendMessageToSupport } from '../../data/functions/chatFunctions'
import { helpGrowTolvane as saveOffer } from '../../data/road/recordOperations'
import { translate } from '../../i18n/translate'
import type { AsyncThunk } from '../../store/action'
import { alertAction } from '../../store/alerts/alertAction'
import { getMyTypedId } from '../../store/currentUser'

/** Leaves my offer to help where support finds it. */
export const helpGrowTolvane =
  (reason: string): AsyncThunk =>
  async (dispatch, getState) => {
    const me = getMyTypedId(getState())
    if (!me) throw new Error('There is no session')
    await dispatch(saveOffer(me))
    await dispatch(sendMessageToSupport(translate('message.help_grow_tolvane', { REASON: reason })))
    dispatch(alertAction.ok({ mfKeyContent: 'page.settings.alert.content.help_grow_tolvane' }))
  }
