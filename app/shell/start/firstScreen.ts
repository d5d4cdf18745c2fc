import type { NotificationData } from '../../../device/notifications/push'
import { meTolvaneUser } from '../../account/me/meTolvaneUser'
import { loadPendingVerification } from '../../account/phone/pendingVerification'
import { returnToKeptVisit } from '../../deal/payPal/keptVisit'
import { changeTab, presentModal, presentModalStack } from '../../navigation/navigationAction'
import { addLatePhotos, returnToKeptListing } from '../../sell/item/keptListing'
import type { AsyncThunk } from '../../store/action'
import { isLoggedIn } from '../../store/currentUser'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { openOrTell, openWaitingLink } from '../links/inboundLinks'
import { openNotification } from '../links/notificationRouting'

/** Why the app opens where it does. */
export type FirstScreen =
  'notification' | 'createProfile' | 'link' | 'deal' | 'listing' | 'inbox' | 'verification' | 'feed'

interface Launch {
  /** The notification that started this run. */
  tapped: NotificationData | null
  /** The number of unread messages that came while the app was closed. */
  unreadCount?: number | null
}

const navigateToDestination =
  ({ tapped, unreadCount }: Launch): AsyncThunk<FirstScreen> =>
  async (dispatch, getState) => {
    // After a failure the app opens as if nothing had been tapped.
    if (tapped && (await dispatch(openOrTell(openNotification(tapped))))) {
      // The parameters of a shared link count all the same: they may carry an invitation or a campaign.
      await dispatch(openWaitingLink({ withAddress: false }))
      return 'notification'
    }
    if (isLoggedIn(getState()) && !meTolvaneUser.isProfileFinished()) {
      // A link stays with the device, and opens when the profile is saved.
      dispatch(presentModal(PAGE_NAMES.CREATE_PROFILE_PAGE, { shouldFocusInitially: false }))
      return 'createProfile'
    }
    if (await dispatch(openWaitingLink())) return 'link'
    if (await dispatch(returnToKeptVisit())) return 'deal'
    if (await dispatch(returnToKeptListing())) return 'listing'
    if (!unreadCount) return 'feed'
    dispatch(changeTab(PAGE_NAMES.INBOX_PAGE))
    return 'inbox'
  }

/** Navigates to where this run of the app begins. */
export const chooseFirstScreen =
  (launch: Launch): AsyncThunk<FirstScreen> =>
  async (dispatch) => {
    await dispatch(addLatePhotos())
    const destination = await dispatch(navigateToDestination(launch))
    const verification = await loadPendingVerification()
    if (!verification) return destination
    dispatch(presentModalStack(verification))
    return 'verification'
  }
