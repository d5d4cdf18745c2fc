import { IntercomModule, NativeEventTrackingModule } from '../../../device/reports/tracking'
import { type AsyncThunk, action, type Thunk } from '../action'
import { ActionTypes } from '../actionTypes'
import type { RootState } from '../currentStore'
import { getMe } from '../currentUser'
import { inBackground } from '../inBackground'
import { storage } from '../storage/storage'
import {
  EventTracking,
  known,
  type TrackedUserInfo,
  type TrackingAttributes,
  targetAll,
  targetBranchIO,
  targetSkygear,
} from './eventTracking'
import type { TrackedEvent } from './trackEvent'

const isReady = ({ privUser, trackEvent, app }: RootState) =>
  privUser.initialized && trackEvent.allEventTrackingInitialized && app.fetchedGeoByGPS && app.fetchedGeoByIp

function send(state: RootState, tracked: TrackedEvent): void {
  const { app, privUser } = state
  if (privUser.isInternalUser) return
  // The deep-link service has no opt-in, so it gets none of these.
  const target = tracked.target & ~targetBranchIO
  const attributes = {
    ...tracked.attributes,
    tln_country: app.countryCode || app.countryCodeByGPS,
    tln_city: app.city,
    ...known({ facebookCampaign: privUser.facebookCampaign, facebookChannel: privUser.facebookChannel }),
  }
  if (tracked.kind === 'screen') EventTracking.tagScreen(tracked.event, target)
  else if (tracked.kind === 'abTestCase') EventTracking.tagABTestCase(tracked.event, attributes, target)
  else EventTracking.tagEvent(tracked.event, attributes, target)
}

const flush: Thunk = (dispatch, getState) => {
  const state = getState()
  if (!isReady(state) || state.privUser.isInternalUser || state.trackEvent.events.length === 0) return
  dispatch(action(ActionTypes.CLEAR_ALL_PEDNING_TRACK_EVENTS))
  for (const waiting of state.trackEvent.events) send(state, waiting)
}

const track =
  (eventData: TrackedEvent): Thunk =>
  (dispatch, getState) => {
    if (isReady(getState())) send(getState(), eventData)
    else dispatch(action(ActionTypes.QUEUE_TRACK_EVENT, { eventData }))
    dispatch(flush)
  }

export const tagEvent =
  (event: string, attributes: TrackingAttributes = {}, target: number = targetAll): Thunk =>
  (dispatch) => {
    dispatch(track({ kind: 'event', event, attributes, target }))
    inBackground(async () => {
      for (const recorded of await NativeEventTrackingModule.popAllPendingEvents()) {
        dispatch(tagEvent(recorded.eventName, recorded.attributes, recorded.target))
      }
    })
  }

export const tagScreen = (screen: string, target: number = targetAll): Thunk =>
  track({ kind: 'screen', event: screen, attributes: {}, target })

export const tagABTestCase = (
  event: string,
  attributes: TrackingAttributes = {},
  target: number = targetSkygear,
): Thunk => track({ kind: 'abTestCase', event, attributes, target })

/** For reports of a start that got stuck, which would otherwise wait for that very start. */
export const bypassCheckingTagEvent =
  (event: string, attributes?: TrackingAttributes, target?: number): Thunk =>
  () =>
    EventTracking.tagEvent(event, attributes, target)

function userInfoOf(state: RootState): TrackedUserInfo {
  const { loggedIn, fullName, username, email } = state.privUser
  if (!loggedIn) return {}
  const [firstName, lastName] = fullName?.split(' ') ?? []
  const me = getMe(state)
  return known({
    name: fullName,
    ...(lastName !== undefined && { firstName, lastName }),
    username,
    email,
    campaign: me?.campaign,
    channel: me?.channel,
    campaignTags: me?.campaignTags,
  })
}

export const initEventTracking = (): AsyncThunk => async (dispatch, getState) => {
  const state = getState()
  if (state.trackEvent.allEventTrackingInitialized || state.trackEvent.allEventTrackingInitializing) return
  dispatch(action(ActionTypes.INIT_ALL_EVENT_TACKING))
  if (!(await storage.getLoggedOutIntercomOnce())) {
    await storage.setLoggedOutIntercomOnce()
    if (state.privUser.loggedIn) await IntercomModule.logout()
  }
  // The state is read again: the person may have changed during the wait, and the sinks must end up with the present
  // one.
  const current = getState()
  await EventTracking.initUser({
    userId: current.privUser._id ?? current.anonymousUser._id ?? '',
    userInfo: userInfoOf(current),
  })
  dispatch(action(ActionTypes.ALL_EVENT_TACKING_INITED))
  dispatch(flush)
}

export const uninitEventTracking = () => action(ActionTypes.UNINIT_ALL_EVENT_TACKING)

export const reinitEventTracking = (): AsyncThunk => (dispatch) => {
  dispatch(uninitEventTracking())
  return dispatch(initEventTracking())
}

/** Holds events back until the person and the place are known, then sends them where the person allows. */
export const trackEventAction = {
  tagEvent,
  tagScreen,
  tagABTestCase,
  bypassCheckingTagEvent,
  initEventTracking,
  uninitEventTracking,
  reinitEventTracking,
}
