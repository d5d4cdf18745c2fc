import { AppState } from '../../../device/phone/appState'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { sendProductViewHistoriesToServer } from '../../feeds/history/historyAction'
import type { RootState } from '../../store/currentStore'
import { eventBus } from '../../store/eventBus'
import { ACTION_USER_WILL_LOGOUT } from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { observe, stopAll, type Watcher } from './watcher'

const PERIOD_MS = 30_000
const MOST_PENDING_VIEWS = 30

const hasManyViews = (state: RootState) => state.viewHistory.products.length >= MOST_PENDING_VIEWS

/** Sends the views of listings in batches. */
export const watchViewHistory: Watcher = (store) => {
  const send = () => store.dispatch(sendProductViewHistoriesToServer())
  const flush = () => inBackground(send)
  const timer = setInterval(flush, PERIOD_MS)
  return stopAll(
    runAfterInteractions(flush).cancel,
    AppState.addListener('change', flush),
    eventBus.addListener(ACTION_USER_WILL_LOGOUT, (waitFor) => waitFor(send())),
    observe(store, hasManyViews, (hasMany) => hasMany && flush()),
    () => clearInterval(timer),
  )
}
