import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'

/** The form was opened. `via` names the template. */
export const tagGroupStarted = (origin: { from: string; via?: string }) =>
  tagEvent(TRACKING_EVENTS.EVENT_TRIGGERED_ADD_NEW_GROUP_STEP_1, origin)

/** The page of invitations, which follows the form, was left. */
export const tagGroupFinished = (isPublic: boolean) =>
  tagEvent(TRACKING_EVENTS.EVENT_FINISH_CREATE_GROUP_STEP_2, { group_type: isPublic ? 'public' : 'private' })
