import {
  type PermissionKind,
  PermissionModule,
  type PermissionState,
} from '../../../device/phone/permissions'
import { ActionTypes } from '../actionTypes'
import { createSlice } from '../createSlice'

/** A kind is absent until a check or a request first reports it. */
export type PermissionStates = Partial<Record<PermissionKind, PermissionState>>

declare module '../action' {
  interface Actions {
    [ActionTypes.PERMISSIONS_CHECKED]: { payload: PermissionStates }
    [ActionTypes.PERMISSIONS_CHANGED]: { payload: PermissionStates }
  }
}

const notAsked = PermissionModule.PERMISSION_NOT_KNOW
const merge = (state: PermissionStates, reported: PermissionStates) => ({ ...state, ...reported })

export const permission = createSlice<PermissionStates>(
  { camera: notAsked, contact: notAsked, gallery: notAsked, location: notAsked },
  { [ActionTypes.PERMISSIONS_CHECKED]: merge, [ActionTypes.PERMISSIONS_CHANGED]: merge },
  { resets: true },
)
