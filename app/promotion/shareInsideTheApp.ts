import { isTypedId, type TypedId, typeless } from '../../contract/values'
import { showLogin } from '../account/gates/authGate'
import { sendProductToTolvaneUsers } from '../deal/chats/chatLife'
import { presentModal } from '../navigation/navigationAction'
import type { AsyncThunk, Thunk } from '../store/action'
import { toastAction } from '../store/alerts/toastAction'
import { getMyTypedId, isLoggedIn } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { addItemToGroups } from './addItemToGroups'

const sendTo =
  (productTypedId: TypedId<'product'>, chosen: readonly TypedId<'tolvane_user' | 'group'>[]): AsyncThunk =>
  async (dispatch) => {
    const groupTypedIds = chosen.filter((id) => isTypedId('group', id))
    const recipientTypelessIds = chosen
      .filter((id) => isTypedId('tolvane_user', id))
      .map((id) => typeless(id))
    const message = { productTypelessId: typeless(productTypedId), recipientTypelessIds }
    await Promise.all([
      groupTypedIds.length > 0 && dispatch(addItemToGroups({ groupTypedIds, productTypedId })),
      recipientTypelessIds.length > 0 && dispatch(sendProductToTolvaneUsers(message)),
    ])
    dispatch(toastAction.show({ mfKey: 'interface.shared' }))
  }

/** Lets the person choose followers and groups, and sends them the listing. */
export const shareInsideTheApp =
  (productTypedId: TypedId<'product'>): Thunk =>
  (dispatch, getState) => {
    const state = getState()
    void TolvaneDialog.dismiss()
    if (!isLoggedIn(state)) return dispatch(showLogin({}, 'share_dialog:direct_chat'))
    dispatch(
      presentModal(PAGE_NAMES.CHOOSE_FOLLOWER_PAGE, {
        isMyProduct: getEntity(state, 'product', productTypedId)?.owner.id === getMyTypedId(state),
        onEntitySelected: ({ checkedEntityTypedIds }) =>
          dispatch(sendTo(productTypedId, checkedEntityTypedIds)),
      }),
    )
  }
