import type { RecordOf } from '../../contract/records'
import { queryTolvaneUserById } from '../data/functions/appFunctions'
import type { AsyncThunk } from '../store/action'
import { updateEntities } from '../store/entities/entityActions'

export const fetchTolvaneUser =
  (userTypedId: string): AsyncThunk<RecordOf<'tolvane_user'>> =>
  async (dispatch) => {
    const user = await dispatch(queryTolvaneUserById(userTypedId))
    dispatch(updateEntities([user]))
    return user
  }

export const profileAction = { fetchTolvaneUser }
