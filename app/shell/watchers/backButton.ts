import { BackButton } from '../../../device/screen/backButton'
import { onBackPress } from '../frame/backPress'
import { stopAll, type Watcher } from './watcher'

export const watchBackButton: Watcher = ({ dispatch }) =>
  stopAll(BackButton.addListener(() => dispatch(onBackPress())))
