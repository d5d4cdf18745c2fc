import { OrientationModule } from '../../../device/screen/orientation'
import { action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { stopAll, type Watcher } from './watcher'

export const watchOrientation: Watcher = ({ dispatch }) =>
  stopAll(
    OrientationModule.addListener(OrientationModule.EVENT_DEVICE_ORIENTATION_DID_CHANGE, (turn) =>
      dispatch(action(ActionTypes.DEVICE_ORIENTATION_CHANGED, turn)),
    ),
  )
