import type { Paging } from '../../../contract/wire/arguments'
import { passing, QUIETLY, quietly, renaming } from './functionWrappers'

export const followTolvaneUser = passing('tolvane:followTolvaneUser')
export const unFollowTolvaneUser = passing('tolvane:unFollowTolvaneUser')
export const queryFollowingAndFollerTolvaneUserIds = quietly('tolvane:queryFollowingAndFollerTolvaneUserIds')
export const fetchTolvaneFollowers = quietly('tolvane:user_followers_v2')
export const fetchTolvaneFollowings = quietly('tolvane:user_followings_v2')
export const queryDMableTolvaneUserFollowers = quietly('tolvane:queryDMableTolvaneUserFollowers')
export const queryFollowersByEntityTypedId = renaming('tolvane:query_followers_by_entity_typed_id', QUIETLY)
export const queryNearbyUser = quietly('tolvane:nearby_users')
export const contactMatch = quietly('tolvane:contactmatch_match')

export const queryMutualFollowed = (paging: Partial<Paging> = {}) =>
  quietly('tolvane:query_mutual_followed_tolvane_users')(paging)
