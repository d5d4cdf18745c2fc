import { MAX_NUMBER_OF_LIKED_USERS_TO_SHOW } from '../../store/vocabulary/limits'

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
