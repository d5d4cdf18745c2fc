import type { LoginReply } from '../../../contract/people/account'
import { IntercomModule } from '../../../device/reports/tracking'
import { KeyValueStore } from '../../../device/storage/keyValue'
import { requestDeviceToken, syncCurrentDeviceSettings } from '../../data/appLevel/deviceAction'
import { backendClient } from '../../data/road/backendClient'
import { type AsyncThunk, action, type Thunk } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { alertAction } from '../../store/alerts/alertAction'
import { inBackground } from '../../store/inBackground'
import { STORAGE_ANONYMOUST_USER_KEY } from '../../store/storage/storageKeys'
import { crashReporter } from '../../store/tracking/crashReporter'
import { reinitEventTracking, tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { meTolvaneUser } from '../me/meTolvaneUser'
import { handleUpdateUserOrUpsertUserResponse, type MyRecords } from '../me/ownRecords'

export interface LoginResult extends MyRecords {
  isNewUser: boolean
}

const REACTIVATE_CONFIRMATION_SENT = 'reactivate-confirmation-sent'

/**
 * Whether a login was refused because the account must be reactivated first, by a link that has been sent. An alert has
 * said so already, so screens treat this like a cancelled login.
 */
export const isReactivationPending = (failure: unknown): boolean =>
  failure instanceof Error && failure.message === REACTIVATE_CONFIRMATION_SENT

export const nameMeInCrashReports = () =>
  crashReporter.setExtraContext({
    user_full_name: meTolvaneUser.fields.display_full_name ?? '',
    user_id: meTolvaneUser.typelessId,
  })

const startFollowUps =
  (isNewUser: boolean): Thunk =>
  (dispatch) => {
    dispatch(action(ActionTypes.DID_LOGIN))
    inBackground(() => dispatch(requestDeviceToken()))
    inBackground(() => dispatch(syncCurrentDeviceSettings()))
    nameMeInCrashReports()
    if (!isNewUser) inBackground(IntercomModule.logout)
    inBackground(() => dispatch(reinitEventTracking()))
  }

/** Runs on every reply that opens a session, an anonymous one included. */
export const _afterLoginWithResponse =
  (reply: LoginReply): AsyncThunk<LoginResult> =>
  async (dispatch) => {
    if (reply.requested_reactivation) dispatch(tagEvent(TRACKING_EVENTS.EVENT_REACTIVATE_ACCOUNT_REQUEST))
    if (reply.reactivate_successful) dispatch(tagEvent(TRACKING_EVENTS.EVENT_REACTIVATE_ACCOUNT_SUCCESSFUL))
    if (reply.reactivate_confirmation_sent) {
      const channel = reply.reactivate_confirmation_sending_channel ?? 'email'
      dispatch(alertAction.ok({ mfKeyContent: `alert.reactivate.${channel}` }))
      throw new Error(REACTIVATE_CONFIRMATION_SENT)
    }

    if (reply.auth_response) await backendClient.setSession(reply.auth_response)
    const records = await dispatch(handleUpdateUserOrUpsertUserResponse(reply))
    dispatch(startFollowUps(reply.is_new_user))
    await KeyValueStore.removeItem(STORAGE_ANONYMOUST_USER_KEY)
    return { ...records, isNewUser: reply.is_new_user }
  }
