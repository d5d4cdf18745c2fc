import { AppState } from '../../../device/appState'
import { runAfterInteractions } from '../../../device/interactions'
import { sendProductViewHistoriesToServer } from '../../feeds/historyAction'
import type { RootState } from '../../store/currentStore'
import { inBackground } from '../../store/inBackground'
import { observe, stopAll, type Watcher } from './watcher'

const PERIOD_MS = 30_000
const MOST_PENDING_VIEWS = 30

const hasManyViews = (state: RootState) => state.viewHistory.products.length >= MOST_PENDING_VIEWS

/** Sends the views of listings in batches. */
export const watchViewHistory: Watcher = (store) => {
  const flush = () => inBackground(() => store.dispatch(sendProductViewHistoriesToServer()))
  const timer = setInterval(flush, PERIOD_MS)
  return stopAll(
    runAfterInteractions(flush).cancel,
    AppState.addListener('change', flush),
    observe(store, hasManyViews, (hasMany) => hasMany && flush()),
    () => clearInterval(timer),
  )
}
