import type { GroupChange } from '../../../contract/wire/channels'
import { currentAsker } from '../../data/cache/asker'
import { markOneStale } from '../../feeds/lists/productListAction'
import { action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { getMyTypedId } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import { FEED_TYPE_GROUP } from '../../store/vocabulary/feedTypes'
import type { Group } from './group'
import { noteMyMembership, noteThatILeft } from './membership'

/** Takes in what somebody has done to one of my groups. Returns whether I am out of it now. */
export const receiveGroupNews =
  ({ group, change }: { group: Group; change: GroupChange }): Thunk<boolean> =>
  (dispatch, getState) => {
    const groupTypedId = group.id
    dispatch(updateEntities([group]))
    currentAsker().keep([group])
    if (change.of === 'listings')
      dispatch(markOneStale({ feedType: FEED_TYPE_GROUP, instanceKey: groupTypedId }))
    if (!('membership' in change)) return false

    const groupTolvaneUser = change.membership
    const isMine = groupTolvaneUser.tolvane_user.id === getMyTypedId(getState())
    if (change.of === 'role') {
      dispatch(updateEntities([groupTolvaneUser]))
      if (isMine) dispatch(noteMyMembership(groupTypedId, groupTolvaneUser))
      return false
    }
    if (isMine) dispatch(noteThatILeft(groupTypedId))
    else
      dispatch(action(ActionTypes.DID_REMOVE_USER_FROM_GROUP, undefined, { groupTypedId, groupTolvaneUser }))
    return isMine
  }
