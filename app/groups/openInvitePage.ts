import type { TypedId } from '../../contract/values'
import { pop, push } from '../navigation/navigationAction'
import type { Thunk } from '../store/action'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'

/** Opens the invite page of a group that exists already. It leads back to where it was opened. */
export const openInvitePage =
  (groupTypedId: TypedId<'group'>): Thunk =>
  (dispatch) =>
    dispatch(
      push(PAGE_NAMES.GROUP_INVITE_PAGE, {
        groupTypedId,
        hideDoneButton: true,
        onNavBarLeftButtonPress: () => dispatch(pop()),
      }),
    )
