import { combineReducers } from 'redux'
import type { Slice } from '../store/createSlice'

const slices = {}

export type RootState = {
  [Key in keyof typeof slices]: (typeof slices)[Key] extends Slice<infer State> ? State : never
}

export const rootReducer = combineReducers(slices)
