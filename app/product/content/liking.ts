import type { TypedId } from '../../../contract/values'
import type { RootState } from '../../store/currentStore'
import { getMyTypelessId } from '../../store/currentUser'
import { getIsProductLikedByMe } from '../../store/entities/entitySelectors'
import { MAX_NUMBER_OF_LIKED_USERS_TO_SHOW } from '../../store/vocabulary/limits'

export const getIsLiked = (state: RootState, productTypedId: TypedId<'product'>) =>
  getIsProductLikedByMe(state, { productTypedId, privUserTypelessId: getMyTypelessId(state) })

/** The people to draw, me first; null for one who is counted but not known. */
export function chooseLikers<Id extends string>(
  likeCount: number,
  likerIds: readonly Id[],
  myIdIfLiked: Id | null,
) {
  const known = myIdIfLiked ? [myIdIfLiked, ...likerIds.filter((id) => id !== myIdIfLiked)] : likerIds
  const length = Math.min(Math.max(likeCount, known.length), MAX_NUMBER_OF_LIKED_USERS_TO_SHOW)
  return {
    shown: Array.from({ length }, (_, place) => known[place] ?? null),
    restCount: Math.max(likeCount - length, 0),
  }
}
