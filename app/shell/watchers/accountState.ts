import { logout } from '../../account/session/logout'
import { type AlertText, alertAction } from '../../store/alerts/alertAction'
import type { RootState } from '../../store/currentStore'
import { getMe } from '../../store/currentUser'
import { inBackground } from '../../store/inBackground'
import { observe, type Watcher } from './watcher'

const DISABLED: AlertText = { mfKeyContent: 'app.alert.content.account_suspended' }
const DEACTIVATED: AlertText = {
  mfKeyTitle: 'alert.deactivate.title',
  mfKeyContent: 'alert.deactivate.content',
}

function getFarewell(state: RootState): AlertText | null {
  const { loggedIn, isLoadedFromRemote, activeState, isDeactivating, isRequestingCloseAccount } =
    state.privUser
  // A person who is ending the account on this device is being logged out already.
  if (!loggedIn || !isLoadedFromRemote || isDeactivating || isRequestingCloseAccount) return null
  if (getMe(state)?.disabled) return DISABLED
  return activeState === 'active' ? null : DEACTIVATED
}

/** Tells the owner of a suspended or deactivated account, and logs them out. */
export const watchAccountState: Watcher = (store) =>
  observe(store, getFarewell, (farewell) => {
    if (!farewell) return
    store.dispatch(alertAction.ok(farewell))
    inBackground(() => store.dispatch(logout()))
  })
