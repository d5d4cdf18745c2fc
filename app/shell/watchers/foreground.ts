import { AppState } from '../../../device/appState'
import { onAppStateChange } from '../../account/session'
import { actionSheetAction } from '../../store/actionSheetAction'
import { reloadAppOptionsAndSettings } from '../../store/appAction'
import { inBackground } from '../../store/inBackground'
import { stopAll, type Watcher } from './watcher'

/** Reads the settings again on every return to the app, and leaves no list of choices open behind. */
export const watchForeground: Watcher = ({ dispatch }) =>
  stopAll(
    AppState.addListener('change', (state) => {
      if (state === 'active') inBackground(() => dispatch(reloadAppOptionsAndSettings()))
      if (state === 'background') dispatch(actionSheetAction.dismiss())
      inBackground(() => dispatch(onAppStateChange(state)))
    }),
  )
