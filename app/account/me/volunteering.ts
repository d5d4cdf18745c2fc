import { helpGrowTolvane as saveOffer } from '../../data/road/recordOperations'
import type { AsyncThunk } from '../../store/action'
import { alertAction } from '../../store/alerts/alertAction'
import { getMyTypedId } from '../../store/currentUser'

/** Leaves my offer to help where support finds it. */
export const helpGrowTolvane = (): AsyncThunk => async (dispatch, getState) => {
  const me = getMyTypedId(getState())
  if (!me) throw new Error('There is no session')
  await dispatch(saveOffer(me))
  dispatch(alertAction.ok({ mfKeyContent: 'page.settings.alert.content.help_grow_tolvane' }))
}
