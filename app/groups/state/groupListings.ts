import type { TypedId } from '../../../contract/values'
import { askAfresh } from '../../data/cache/asker'
import * as server from '../../data/functions/groupFunctions'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { getNumberOfMyProductListingsInGroup } from './group'
import { storingGroup } from './groupDetails'

type Listings = { groupTypedId: TypedId<'group'>; productTypedIds: readonly TypedId<'product'>[] }

export const queryCountOfListingsInGroup =
  (groupTypedId: TypedId<'group'>): AsyncThunk<number> =>
  async (dispatch, getState) => {
    const count = await askAfresh(
      () => dispatch(server.queryCountOfListingsInGroup(groupTypedId)),
      () => getNumberOfMyProductListingsInGroup(getState(), groupTypedId),
    )
    dispatch(action(ActionTypes.DID_QUERY_COUNT_OF_LISTING_IN_GROUP, { count }, { groupTypedId }))
    return count
  }

export const addItemsToGroup =
  ({ groupTypedId, productTypedIds }: Listings): AsyncThunk =>
  async (dispatch) => {
    await dispatch(storingGroup(server.addItemsToGroup({ groupTypedId, productTypedIds })))
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_ADD_A_LISTING_TO_GROUP))
    dispatch(action(ActionTypes.DID_ADD_ITEMS_TO_GROUP, { productTypedIds }, { groupTypedId }))
    inBackground(() => dispatch(queryCountOfListingsInGroup(groupTypedId)))
  }

export const removeItemsFromGroup =
  ({ groupTypedId, productTypedIds }: Listings): AsyncThunk =>
  async (dispatch) => {
    await dispatch(storingGroup(server.removeItemsFromGroup({ groupTypedId, productTypedIds })))
    dispatch(action(ActionTypes.DID_REMOVE_ITEMS_FROM_GROUP, { productTypedIds }, { groupTypedId }))
    inBackground(() => dispatch(queryCountOfListingsInGroup(groupTypedId)))
  }
