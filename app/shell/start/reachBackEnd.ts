import { TolvaneApplication } from '../../../device/phone/application'
import { platform } from '../../../device/phone/platform'
import { userAction } from '../../account/me/userAction'
import { onUserCacheCorrupted } from '../../account/session/logout'
import { isSessionLost, offerToTryAgain } from '../../account/session/session'
import { checkCurrentVersionIsSupported, updateGeoIP } from '../../data/appLevel/appAction'
import { OptionsRecord } from '../../data/appLevel/optionsRecord'
import { CategoryQuery } from '../../data/cache/listingFetchers'
import { errorMessageOf, isConnectionFailure } from '../../data/road/requestFailure'
import type { AsyncThunk, Thunk } from '../../store/action'
import { alertAction } from '../../store/alerts/alertAction'
import { inBackground } from '../../store/inBackground'
import { storage } from '../../store/storage/storage'
import { crashReporter } from '../../store/tracking/crashReporter'
import { bypassCheckingTagEvent, tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { logLaunch } from './launchLog'

/** The alert comes back after every press, so the start never goes past this. */
const requireUpdateTolvane: AsyncThunk = async (dispatch) => {
  const mfArgs = { PLATFORM: platform.OS }
  for (;;) {
    await new Promise<void>((callback) =>
      dispatch(
        alertAction.two({
          mfKeyTitle: 'app.alert.title.update_app',
          mfKeyContent: 'app.alert.content.update_app',
          mfArgsContent: mfArgs,
          positive: { mfKey: 'app.alert.button.go_to_app_store', mfArgs, callback },
        }),
      ),
    )
    void TolvaneApplication.goToStore()
  }
}

/** The steps do not depend on each other, and none raises an alert when it fails. */
const STEPS = {
  async versionCheck(dispatch) {
    if (!(await dispatch(checkCurrentVersionIsSupported()))) await dispatch(requireUpdateTolvane)
  },
  async options() {
    await OptionsRecord.init()
    inBackground(() => storage.setIsCleanInstall(false))
  },
  categories: () => new CategoryQuery().fetchCategories(),
  initUser: userAction.init(),
} satisfies Record<string, AsyncThunk<unknown>>

type Step = keyof typeof STEPS
const ALL_STEPS = Object.keys(STEPS) as Step[]

const attempt =
  (step: Step): AsyncThunk<{ step: Step; failure: unknown }[]> =>
  async (dispatch) => {
    try {
      await dispatch<unknown>(STEPS[step])
      logLaunch(`TolvaneAppAll#${step}#resolve`)
      return []
    } catch (failure) {
      logLaunch(`TolvaneAppAll#${step}#reject`)
      return [{ step, failure }]
    }
  }

const tagStuck = (reason: string): Thunk =>
  bypassCheckingTagEvent(TRACKING_EVENTS.EVENT_STUCK_WHEN_LAUNCHING, { reason })

const wipeLostSession =
  (failure: unknown): AsyncThunk =>
  (dispatch) => {
    crashReporter.captureExceptionWithLineTag(failure, 'TolvaneAppAll#afterConfigureSkygear#initUser reject')
    dispatch(tagStuck('Data corrupted and cleared'))
    return new Promise((wiped) => dispatch(onUserCacheCorrupted(wiped)))
  }

const waitForRetry =
  (failure: unknown): AsyncThunk =>
  (dispatch) => {
    const isOffline = isConnectionFailure(failure)
    dispatch(tagStuck(isOffline ? 'No internet' : (errorMessageOf(failure) ?? 'Server down')))
    if (!isOffline) dispatch(tagEvent(TRACKING_EVENTS.EVENT_SHOWN_APP_UNDER_MAINTENANCE_POPUP))
    return new Promise((pressed) => dispatch(offerToTryAgain(failure, pressed)))
  }

/**
 * Gets, side by side, all that the first screen needs of the back end. It never fails: one alert tells of
 * whatever did, and its button runs those steps again.
 */
export const reachBackEnd =
  (steps = ALL_STEPS): AsyncThunk =>
  async (dispatch) => {
    inBackground(() => dispatch(updateGeoIP()))
    const failed = (await Promise.all(steps.map((step) => dispatch(attempt(step))))).flat()
    const [first] = failed
    if (!first) return
    const lost = failed.find(({ failure }) => isSessionLost(failure))
    await dispatch(lost ? wipeLostSession(lost.failure) : waitForRetry(first.failure))
    // A wipe also takes what the other steps had stored, so all of them run again.
    await dispatch(reachBackEnd(lost ? ALL_STEPS : failed.map(({ step }) => step)))
  }
