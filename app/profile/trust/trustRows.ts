import { createSelector } from 'reselect'
import type { RecordOf } from '../../../contract/records'
import type { MaybeTypedId, TypedId } from '../../../contract/values'
import { getRatingFetchState } from '../../people/tolvaneUser'
import type { RootState } from '../../store/currentStore'
import { getMyTypedId } from '../../store/currentUser'
import { getEntity, getEntityFromTable, getEntityTable } from '../../store/entities/entitySelectors'

const VERIFICATIONS = ['mobile', 'facebook', 'apple', 'google', 'email', 'location'] as const

export type VerifiedType = (typeof VERIFICATIONS)[number]

export type RatingRow = { type: 'pinned-rating' | 'rating'; ratingTypedId: TypedId<'rating'> }

export type TrustRow =
  | RatingRow
  | { type: 'pin-feedback-batch' | 'try-pin-feedback' | 'verify-email' }
  | { type: 'verification'; verifiedType: VerifiedType }

export const keyOf = (row: TrustRow): string => Object.values(row).join(' - ')

type Heap = 'ratingTypedIdHeap' | 'pinnedRatingTypedIdHeap'

/** The ratings of one of a person's lists, newest first. One without its counterpart has no card. */
const ratingsIn = (heap: Heap) =>
  createSelector(
    (state: RootState, userTypedId: MaybeTypedId<'tolvane_user'>) =>
      getRatingFetchState(state, userTypedId)?.[heap],
    (state: RootState) => getEntityTable(state, 'rating'),
    (ids, table): RecordOf<'rating'>[] =>
      (ids?.toArray() ?? [])
        .flatMap((id) => getEntityFromTable(table, id) ?? [])
        .filter((rating) => getEntityFromTable(table, rating.other_rating?.id))
        .sort((a, b) => b.createdAt.getTime() - a.createdAt.getTime()),
  )

const selectLoaded = ratingsIn('ratingTypedIdHeap')

const rowsOf = (type: RatingRow['type'], ratings: RecordOf<'rating'>[]): RatingRow[] =>
  ratings.map(({ id }) => ({ type, ratingTypedId: id }))

export const selectRatingRows = createSelector(selectLoaded, (ratings) => rowsOf('rating', ratings))

export const selectTrustRows = createSelector(
  (state: RootState, userTypedId: MaybeTypedId<'tolvane_user'>) => userTypedId === getMyTypedId(state),
  (state: RootState) => state.privUser.email,
  (state: RootState, userTypedId: MaybeTypedId<'tolvane_user'>) =>
    getEntity(state, 'tolvane_user', userTypedId),
  selectLoaded,
  ratingsIn('pinnedRatingTypedIdHeap'),
  (isMine, myEmail, user, loaded, pinned): TrustRow[] => {
    const rows: TrustRow[] = [
      ...rowsOf('pinned-rating', pinned),
      ...rowsOf(
        'rating',
        loaded.filter((rating) => !pinned.includes(rating)),
      ),
      ...VERIFICATIONS.filter((kind) => user?.[`${kind}_verified`]).map(
        (verifiedType) => ({ type: 'verification', verifiedType }) as const,
      ),
    ]
    if (isMine) rows.unshift({ type: pinned.length > 0 ? 'pin-feedback-batch' : 'try-pin-feedback' })
    if (isMine && myEmail && user && !user.email_verified) rows.push({ type: 'verify-email' })
    return rows
  },
)
