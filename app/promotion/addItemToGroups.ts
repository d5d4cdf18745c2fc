import type { TypedId } from '../../contract/values'
import { currentAsker } from '../data/cache/asker'
import * as server from '../data/functions/groupFunctions'
import { type AsyncThunk, action } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { updateEntities } from '../store/entities/entityActions'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'

declare module '../store/action' {
  interface Actions {
    [ActionTypes.DID_ADD_ITEM_TO_GROUPS]: { payload: { groupTypedIds: readonly TypedId<'group'>[] } }
  }
}

export const addItemToGroups =
  (request: { groupTypedIds: readonly TypedId<'group'>[]; productTypedId: TypedId<'product'> }): AsyncThunk =>
  async (dispatch) => {
    const asker = currentAsker()
    const { groups } = await dispatch(server.addItemToGroups(request))
    asker.keep(groups)
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_ADD_A_LISTING_TO_GROUP))
    dispatch(updateEntities(groups))
    dispatch(action(ActionTypes.DID_ADD_ITEM_TO_GROUPS, { groupTypedIds: request.groupTypedIds }))
  }
