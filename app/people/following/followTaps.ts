import { deviceState } from '../../../device/core/facility'
import { tapsAhead } from '../../data/road/tapsAhead'

export const followTaps = deviceState(tapsAhead)
