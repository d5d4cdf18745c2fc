import { combineReducers } from 'redux'
import { entities } from '../data/entities'
import { messageSync } from '../data/messageSync'
import type { Slice } from '../store/createSlice'

const slices = {
  entities,
  messageSync,
}

export type RootState = {
  [Key in keyof typeof slices]: (typeof slices)[Key] extends Slice<infer State> ? State : never
}

export const rootReducer = combineReducers(slices)
