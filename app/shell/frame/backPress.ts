import { getIsDrawerOpen, getIsOnAppRootTab } from '../../navigation/navigation'
import { closeDrawer, pop } from '../../navigation/navigationAction'
import type { Thunk } from '../../store/action'

/** Answers a press of the phone's or the browser's back button. False lets the person leave the app. */
export const onBackPress = (): Thunk<boolean> => (dispatch, getState) => {
  const state = getState()
  if (getIsDrawerOpen(state)) {
    dispatch(closeDrawer())
    return true
  }
  if ([...state.backButton.handlers].reverse().some((handler) => handler())) return true
  if (getIsOnAppRootTab(state)) return false
  dispatch(pop())
  return true
}
