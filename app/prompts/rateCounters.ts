import { queue } from '../../device/core/settling'
import { type AsyncThunk, action } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { storage } from '../store/storage/storage'

/** Each step reads and then writes, so two messages sent at once would otherwise count as one. */
const inTurn = queue()

const setMessageSentCount = (messageSentCount: number) =>
  action(ActionTypes.SET_MESSAGE_SENT_COUNT_FOR_RATE_AT_STORE_DIALOG, { messageSentCount })

export const incrementNumberOfAppSessions = (): AsyncThunk => (dispatch) =>
  inTurn(async () => {
    const numberOfAppSessions = (await storage.getNumberOfSellItemPageSeenForRateAtStoreDialog()) + 1
    await storage.setNumberOfAppSessionsForRateAtStoreDialog(numberOfAppSessions)
    dispatch(action(ActionTypes.SET_NUMBER_OF_APP_SESSION_FOR_RATE_AT_STORE_DIALOG, { numberOfAppSessions }))
  })

export const loadMessageSentCount = (): AsyncThunk => (dispatch) =>
  inTurn(async () => {
    dispatch(setMessageSentCount(await storage.getMessageSentCountForRateAtStoreDialog()))
  })

export const incrementMessageSentCount = (): AsyncThunk => (dispatch) =>
  inTurn(async () => {
    const count = (await storage.getMessageSentCountForRateAtStoreDialog()) + 1
    await storage.setMessageSentCountForRateAtStoreDialog(count)
    dispatch(setMessageSentCount(count))
  })

export const resetCount = (): AsyncThunk => (dispatch) =>
  inTurn(async () => {
    await storage.setNumberOfAppSessionsForRateAtStoreDialog(0)
    await storage.setMessageSentCountForRateAtStoreDialog(0)
    dispatch(action(ActionTypes.RATE_AT_STORE_DIALOG_RESET_COUNT))
  })
