import { type TypedId, typeless } from '../../../contract/values'
import * as server from '../../data/functions/appFunctions'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'

export const updateTolvaneUserLastActiveDiff = (
  tolvaneUserTypedId: TypedId<'tolvane_user'>,
  lastActiveDiff: number,
) => action(ActionTypes.UPDATE_TOLVANE_USER_LAST_ACTIVE_DIFF, { tolvaneUserTypedId, lastActiveDiff })

export const queryTolvaneUserLastActiveDiff =
  (tolvaneUserTypedId: TypedId<'tolvane_user'>): AsyncThunk =>
  async (dispatch) => {
    const reply = await dispatch(server.queryTolvaneUserLastActiveDiff(typeless(tolvaneUserTypedId)))
    if (reply.message === 'OK')
      dispatch(updateTolvaneUserLastActiveDiff(tolvaneUserTypedId, reply.last_active_diff))
  }
