import { AppState } from '../../../device/phone/appState'
import { onAppStateChange } from '../../account/session/session'
import { reloadAppOptionsAndSettings } from '../../data/appLevel/appAction'
import { actionSheetAction } from '../../store/alerts/actionSheetAction'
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
