import { createSlice } from '../store/createSlice'

export interface SearchAlertState {
  onGoingRemoveSearchAlertRequests: Record<string, true>
  fetchedSearchAlertTypedIds: string[]
  removedSearchAlertTypedIds: string[]
  searchAlertLoginShown: boolean
}

const initialState: SearchAlertState = {
  onGoingRemoveSearchAlertRequests: {},
  fetchedSearchAlertTypedIds: [],
  removedSearchAlertTypedIds: [],
  searchAlertLoginShown: false,
}

/** My saved searches. */
export const searchAlert = createSlice(initialState, {})
