import type { TypedId } from '../../../contract/values'
import { fulfilled, type Signal } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { createSlice } from '../../store/createSlice'

export interface SearchAlertState {
  onGoingRemoveSearchAlertRequests: Record<string, true>
  fetchedSearchAlertTypedIds: TypedId<'search_alert'>[]
  removedSearchAlertTypedIds: TypedId<'search_alert'>[]
  searchAlertLoginShown: boolean
}

type OfAlert = { searchAlertTypedId: TypedId<'search_alert'> }

declare module '../../store/action' {
  interface Actions {
    [ActionTypes.WILL_REMOVE_SEARCH_ALERT]: { payload: OfAlert }
    [ActionTypes.DID_REMOVE_SEARCH_ALERT]: { payload: OfAlert }
    [ActionTypes.DID_REJECT_REMOVE_SEARCH_ALERT]: { payload: OfAlert }
    [ActionTypes.DID_FETCH_SEARCH_ALERTS]: { payload: readonly { id: TypedId<'search_alert'> }[] }
    [ActionTypes.SHOW_SEARCH_ALERT_LOGIN]: Signal
  }
}

function endRemoval(state: SearchAlertState, { searchAlertTypedId }: OfAlert): SearchAlertState {
  const { [searchAlertTypedId]: _ended, ...onGoingRemoveSearchAlertRequests } =
    state.onGoingRemoveSearchAlertRequests
  return { ...state, onGoingRemoveSearchAlertRequests }
}

const initialState: SearchAlertState = {
  onGoingRemoveSearchAlertRequests: {},
  fetchedSearchAlertTypedIds: [],
  removedSearchAlertTypedIds: [],
  searchAlertLoginShown: false,
}

const forgetAlerts = ({ searchAlertLoginShown }: SearchAlertState) => ({
  ...initialState,
  searchAlertLoginShown,
})

const noteLoginAsked = (state: SearchAlertState) => ({ ...state, searchAlertLoginShown: true })

/** My saved searches. */
export const searchAlert = createSlice(initialState, {
  [ActionTypes.WILL_REMOVE_SEARCH_ALERT]: (state, { searchAlertTypedId }) => ({
    ...state,
    onGoingRemoveSearchAlertRequests: {
      ...state.onGoingRemoveSearchAlertRequests,
      [searchAlertTypedId]: true as const,
    },
  }),
  [ActionTypes.DID_REMOVE_SEARCH_ALERT]: (state, removed) => ({
    ...endRemoval(state, removed),
    removedSearchAlertTypedIds: [
      ...new Set([...state.removedSearchAlertTypedIds, removed.searchAlertTypedId]),
    ],
    fetchedSearchAlertTypedIds: state.fetchedSearchAlertTypedIds.filter(
      (id) => id !== removed.searchAlertTypedId,
    ),
  }),
  [ActionTypes.DID_REJECT_REMOVE_SEARCH_ALERT]: endRemoval,
  [ActionTypes.DID_FETCH_SEARCH_ALERTS]: (state, alerts) => ({
    ...state,
    fetchedSearchAlertTypedIds: alerts
      .map(({ id }) => id)
      .filter((id) => !state.removedSearchAlertTypedIds.includes(id)),
  }),
  [ActionTypes.SHOW_SEARCH_ALERT_LOGIN]: noteLoginAsked,
  // Somebody who has just declined a login for something else is not asked for one here.
  [ActionTypes.USER_LOGIN_CANCELLED]: noteLoginAsked,
  [fulfilled(ActionTypes.LOGOUT)]: forgetAlerts,
})
