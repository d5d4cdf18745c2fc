import type { USER_COUNTERS } from '../../../contract/people/peopleRecords'
import type { TypedId } from '../../../contract/values'
import type { AsyncThunk, Thunk } from '../../store/action'
import { getMyTypedId } from '../../store/currentUser'
import { updateEntities } from '../../store/entities/entityActions'
import { getEntity } from '../../store/entities/entitySelectors'
import { type MyRecords, updateWithAttributes } from './ownRecords'

/** Corrects a counter on the device only, until the server next sends the record. */
export const changeTolvaneUserCount =
  (
    userTypedId: TypedId<'tolvane_user'> | null,
    counter: (typeof USER_COUNTERS)[number],
    delta: number,
    absolute?: number,
  ): Thunk =>
  (dispatch, getState) => {
    const user = getEntity(getState(), 'tolvane_user', userTypedId)
    if (!user) return
    const count = Math.max(0, absolute ?? (user[counter] ?? 0) + delta)
    dispatch(updateEntities([{ ...user, [counter]: count }], { unconditional: true }))
  }

export const incrementProductSoldCount = (): Thunk => (dispatch, getState) =>
  dispatch(changeTolvaneUserCount(getMyTypedId(getState()), 'product_sold_count', 1))

export const incrementRatingDialogDisplayedCount = (): AsyncThunk<MyRecords> => (dispatch, getState) => {
  const rating_dialog_displayed_count = getState().privUser.rating_dialog_displayed_count + 1
  return dispatch(updateWithAttributes({ rating_dialog_displayed_count }))
}
