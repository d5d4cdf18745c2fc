import { BackButton } from '../../../device/backButton'
import { onBackPress } from '../backPress'
import { stopAll, type Watcher } from './watcher'

export const watchBackButton: Watcher = ({ dispatch }) =>
  stopAll(BackButton.addListener(() => dispatch(onBackPress())))
