import { fulfilled } from '../action'
import { ActionTypes } from '../actionTypes'
import { createSlice } from '../createSlice'
import type { AbCases } from '../vocabulary/abCases'

declare module '../action' {
  interface Actions {
    [ActionTypes.LOAD_AB_TEST]: { result: AbCases }
  }
}

export interface AbTestState {
  abTestBoostPlanPageDesign: string
  abTestDynamicBoost: string
  abTestHiButton: AbCases['abTestHiButton'] | null
  abTestRadar: AbCases['abTestRadar'] | null
}

const initialState: AbTestState = {
  abTestBoostPlanPageDesign: 'c',
  abTestDynamicBoost: 'dynamic_price',
  abTestHiButton: null,
  abTestRadar: null,
}

/** The A/B cases that are drawn on the device. */
export const abTest = createSlice(initialState, {
  [fulfilled(ActionTypes.LOAD_AB_TEST)]: (state, cases) => ({ ...state, ...cases }),
})
