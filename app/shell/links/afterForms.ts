import { runAfterInteractions } from '../../../device/screen/interactions'
import { type RootState, store } from '../../store/currentStore'
import { getMyTypelessId } from '../../store/currentUser'
import { PAGE_NAMES, type RouteName } from '../../store/vocabulary/routeNames'
import type { Opening } from './destinations'

/** One of these may not be left unfinished; in the others, leaving would throw away what was entered. */
const FORMS: readonly RouteName[] = [PAGE_NAMES.CREATE_PROFILE_PAGE, PAGE_NAMES.EDIT_PRODUCT_PAGE]

const isFormOpen = ({ navigation }: RootState) =>
  navigation.modals.some(
    ({ name, routes }) => name === 'SELL_MODAL' || routes.some(({ routeName }) => FORMS.includes(routeName)),
  )

const formsClosed = () =>
  new Promise<void>((resolve) => {
    const stop = store.subscribe(() => {
      if (isFormOpen(store.getState())) return
      stop()
      resolve()
    })
  })

/** Lets an opening wait for the forms that it would close. It is dropped if somebody else is logged in by then. */
export const afterForms =
  (opening: Opening): Opening =>
  async (dispatch, getState) => {
    const me = getMyTypelessId(getState())
    while (isFormOpen(getState())) {
      await formsClosed()
      await runAfterInteractions()
    }
    return me === getMyTypelessId(getState()) && dispatch(opening)
  }
