import { type TrackingAttributes, targetAll, targetIntercom } from '../../store/tracking/eventTracking'
import { tagEvent } from '../../store/tracking/trackEventAction'

/** The support chat has no use for these. */
export const tagCameraEvent = (event: string, attributes?: TrackingAttributes) =>
  tagEvent(event, attributes, targetAll & ~targetIntercom)
