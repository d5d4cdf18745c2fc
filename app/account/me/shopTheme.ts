import type { ShopTheme } from '../../../contract/people/peopleRecords'
import { updateTheme as saveTheme } from '../../data/functions/accountFunctions'
import type { AsyncThunk } from '../../store/action'
import { getMe, isLoggedIn } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'

/** The new theme shows at once. After a failure it stays until my record is next fetched. */
export const updateTheme =
  ({ theme }: { theme: ShopTheme }): AsyncThunk =>
  async (dispatch, getState) => {
    const me = getMe(getState())
    if (!me || !isLoggedIn(getState())) throw new Error('Only an account has a shop theme')
    dispatch(updateEntities([{ ...me, theme }], { unconditional: true }))
    const { tolvane_user } = await dispatch(saveTheme(theme))
    dispatch(updateEntities([tolvane_user]))
  }
