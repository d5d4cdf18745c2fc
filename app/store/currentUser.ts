import type { RecordOf } from '../../contract/records'
import type { TypedId } from '../../contract/values'
import { type RootState, store } from './currentStore'
import { getEntity } from './entities/entitySelectors'

// Who is using the app. The slices belong to the account area; every layer may ask these questions.

/** A real account is signed in. Everybody else holds an anonymous one. */
export const isLoggedIn = (state: RootState): boolean => state.privUser.loggedIn

/** Also set for an anonymous account; null only until the session has started. */
export const getMyTypelessId = (state: RootState): string | null => state.privUser._id

export const getMyTypedId = (state: RootState): TypedId<'tolvane_user'> | null =>
  state.privUser.meTolvaneUserTypedId

/** My public record. */
export const getMe = (state: RootState): RecordOf<'tolvane_user'> | null =>
  getEntity(state, 'tolvane_user', getMyTypedId(state))

export const selectUserType = (state: RootState) => (isLoggedIn(state) ? 'logged_in' : 'anonymous')

/** The user that a screen was opened for, else me. */
export const selectUserTypedId = (
  state: RootState,
  { userTypedId }: { userTypedId?: TypedId<'tolvane_user'> } = {},
): TypedId<'tolvane_user'> | null => userTypedId || getMyTypedId(state)

export const isRegistered = (): boolean => isLoggedIn(store.getState())

export const isAnonymous = (): boolean => !isRegistered()
