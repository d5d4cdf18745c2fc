import { typeless } from '../../../contract/values'
import { showLogin } from '../../account/gates/authGate'
import { alertUnlessTold } from '../../data/road/telling'
import { fetchGroupByWebName } from '../../groups/state/groupDetails'
import { joinGroup } from '../../groups/state/membership'
import { isLoggedIn } from '../../store/currentUser'
import { storage } from '../../store/storage/storage'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { type Opening, openGroup, openTab } from './destinations'

export const VIA_GROUP_LINK = 'join-group-link'

/** Opens the group that was joined, whichever the link names; if the person cannot join, the one that it names. */
export const joinAndOpenGroup =
  (groupId: string, groupToken: string): Opening =>
  async (dispatch) => {
    const joinedId = await dispatch(joinGroup({ groupToken })).then(
      ({ id }) => {
        dispatch(tagEvent(TRACKING_EVENTS.EVENT_JOINED_GROUP_BY_LINK))
        return typeless(id)
      },
      (failure) => {
        dispatch(alertUnlessTold(failure, { mfKeyContent: 'page.group_detail.alert.fail_join_group' }))
      },
    )
    return dispatch(openGroup(joinedId ?? groupId))
  }

/** Opens a group by its web address and lets the person join it, unless it is private: then there is no token. */
export const openGroupByWebName =
  (webName: string): Opening =>
  async (dispatch, getState) => {
    const { _id, token } = await dispatch(fetchGroupByWebName(webName))
    if (token && isLoggedIn(getState())) return dispatch(joinAndOpenGroup(_id, token))
    await dispatch(openGroup(_id))
    if (token) {
      await storage.setJoinGroupAfterSignup(token)
      dispatch(showLogin({}, VIA_GROUP_LINK))
    }
    return true
  }

/** Follows the invitation that has waited for a login. If that fails, it waits for the next login. */
export const resumeJoinGroupLink = (): Opening => async (dispatch) => {
  const groupToken = await storage.getJoinGroupAfterSignup()
  if (!groupToken) return false
  const { id: groupTypedId } = await dispatch(joinGroup({ groupToken }))
  await storage.removeJoinGroupAfterSignup()
  dispatch(tagEvent(TRACKING_EVENTS.EVENT_JOINED_GROUP_BY_LINK))
  return dispatch(
    openTab(
      PAGE_NAMES.FEED_PAGE,
      { routeName: PAGE_NAMES.GROUP_TAB_PAGE },
      { routeName: PAGE_NAMES.GROUP_DETAIL_PAGE, routeProps: { groupTypedId } },
    ),
  )
}
