import { deviceInformation } from '../../../device/phone/platform'
import { OrientationModule } from '../../../device/screen/orientation'
import { fulfilled } from '../action'
import { ActionTypes } from '../actionTypes'
import { createSlice, type Slice } from '../createSlice'

declare module '../action' {
  interface Actions {
    [ActionTypes.DEVICE_ORIENTATION_CHANGED]: { payload: { orientation: string } }
  }
}

export interface DeviceState {
  orientation: string
  /** The window's size in the current orientation. */
  width: number
  height: number
  isPortrait: boolean
  isLandscape: boolean
}

function turn(_state: DeviceState, { orientation }: { orientation: string }): DeviceState {
  const isPortrait = orientation === OrientationModule.PORTRAIT
  return { orientation, ...deviceInformation.getWindow(orientation), isPortrait, isLandscape: !isPortrait }
}

const unmeasured: DeviceState = {
  orientation: 'Unknown',
  width: 0,
  height: 0,
  isPortrait: true,
  isLandscape: false,
}

const reduce = createSlice(unmeasured, {
  [ActionTypes.DEVICE_ORIENTATION_CHANGED]: turn,
  [fulfilled(ActionTypes.LOAD_APP_OPTIONS_SETTINGS)]: turn,
})

/** The window is measured when a store is made, not when this file loads. */
export const device: Slice<DeviceState> = (state, action) =>
  reduce(state ?? { ...unmeasured, ...deviceInformation.getWindow() }, action)
