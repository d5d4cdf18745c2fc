import type { RecordOf } from '../../contract/records'
import { queryTolvaneUserById } from '../data/appFunctions'
import { updateEntities } from '../data/entityActions'
import type { AsyncThunk } from '../store/action'

export const fetchTolvaneUser =
  (userTypedId: string): AsyncThunk<RecordOf<'tolvane_user'>> =>
  async (dispatch) => {
    const user = await dispatch(queryTolvaneUserById(userTypedId))
    dispatch(updateEntities([user]))
    return user
  }

export const profileAction = { fetchTolvaneUser }
