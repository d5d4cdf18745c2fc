import { RateAtStoreDialog } from '../../prompts/RateAtStoreCard'
import { getShouldShowRateAtStoreDialog } from '../../prompts/rateAtStoreDialog'
import type { RootState } from '../../store/currentStore'
import { observe, type Watcher } from './watcher'

const isMoment = (state: RootState) =>
  state.app.splashScreenDismissed && getShouldShowRateAtStoreDialog(state)

/** Asks for a rating when the person has used the app enough, but never under the splash. */
export const watchRateMoment: Watcher = (store) =>
  observe(store, isMoment, (hasCome) => hasCome && RateAtStoreDialog.show())
