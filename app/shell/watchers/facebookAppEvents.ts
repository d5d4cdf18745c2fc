import { FacebookModule } from '../../../device/outside/signIn'
import { AppState } from '../../../device/phone/appState'
import type { RootState } from '../../store/currentStore'
import { observe, stopAll, type Watcher } from './watcher'

const isTrackingAllowed = ({ trackEvent, privUser }: RootState) =>
  trackEvent.allEventTrackingInitialized &&
  privUser.initialized &&
  (!privUser.isInternalUser || privUser.trackFacebook)

/** Activates Facebook's app events once for each stay in the foreground. */
export const watchFacebookAppEvents: Watcher = (store) => {
  let isActivated = false
  const check = () => {
    if (!isTrackingAllowed(store.getState())) return
    if (AppState.currentState === 'background') isActivated = false
    if (AppState.currentState !== 'active' || isActivated) return
    isActivated = true
    FacebookModule.activateFacebookAppEvents()
  }
  return stopAll(AppState.addListener('change', check), observe(store, isTrackingAllowed, check))
}
