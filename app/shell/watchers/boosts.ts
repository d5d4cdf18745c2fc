import { ignore } from '../../../device/core/settling'
import { BoostSharePrompt } from '../../promotion/BoostSharePrompt'
import { remindOfBoosts } from '../../promotion/boostReminder'
import { getMeIsInBoostProductEnabledAreas } from '../../promotion/productPromotion'
import { getShouldShowRateAtStoreDialog } from '../../prompts/rateAtStoreDialog'
import type { RootState } from '../../store/currentStore'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { observe, stopAll, type Watcher } from './watcher'

const isPastSplash = (state: RootState) => state.app.splashScreenDismissed

/** Suggests a boost after the splash, reminds of one that was declined, and reports a start where boosts are sold. */
export const watchBoosts: Watcher = (store) => {
  let wasInArea = false
  const isInArea = (state: RootState) => {
    wasInArea ||= getMeIsInBoostProductEnabledAreas(state)
    return wasInArea
  }
  // Whether the card that asks for a rating is due: it goes first. Noted while the splash is up, since the state no
  // longer tells once the card shows.
  let isRateCardDue = false
  const followSplash = (state: RootState) => {
    if (!isPastSplash(state)) isRateCardDue = getShouldShowRateAtStoreDialog(state)
    return isPastSplash(state)
  }
  return stopAll(
    observe(
      store,
      isInArea,
      (isIn) => isIn && store.dispatch(tagEvent(TRACKING_EVENTS.EVENT_AD_LAUNCHED_APP_IN_AD_ENABLED_AREA)),
    ),
    observe(
      store,
      followSplash,
      (hasClosed) => hasClosed && !isRateCardDue && BoostSharePrompt.show().catch(ignore),
    ),
    ...remindOfBoosts(store.getState),
  )
}
