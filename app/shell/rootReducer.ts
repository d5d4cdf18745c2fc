import { combineReducers } from 'redux'
import { entities } from '../data/entities'
import { messageSync } from '../data/messageSync'
import { navigation } from '../navigation/navigation'
import type { Slice } from '../store/createSlice'

const slices = {
  entities,
  messageSync,
  navigation,
}

export type RootState = {
  [Key in keyof typeof slices]: (typeof slices)[Key] extends Slice<infer State> ? State : never
}

export const rootReducer = combineReducers(slices)
