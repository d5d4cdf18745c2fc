import type { Thunk } from '../store/action'
import { RateAtStoreDialog } from './RateAtStoreCard'
import {
  incrementMessageSentCount,
  incrementNumberOfAppSessions,
  loadMessageSentCount,
  resetCount,
} from './rateCounters'

export const showCustomRateDialog = (): Thunk => () => void RateAtStoreDialog.show()

export const rateAtStoreDialogAction = {
  incrementNumberOfAppSessions,
  loadMessageSentCount,
  incrementMessageSentCount,
  resetCount,
  showCustomRateDialog,
}
