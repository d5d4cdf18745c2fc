import type { Paging } from '../../../contract/wire/arguments'
import { callFunction, passing, renaming } from './functionWrappers'

export const followTolvaneUser = passing('tolvane:followTolvaneUser')
export const unFollowTolvaneUser = passing('tolvane:unFollowTolvaneUser')
export const queryFollowingAndFollerTolvaneUserIds = passing('tolvane:queryFollowingAndFollerTolvaneUserIds')
export const fetchTolvaneFollowers = passing('tolvane:user_followers_v2')
export const fetchTolvaneFollowings = passing('tolvane:user_followings_v2')
export const queryDMableTolvaneUserFollowers = passing('tolvane:queryDMableTolvaneUserFollowers')
export const queryFollowersByEntityTypedId = renaming('tolvane:query_followers_by_entity_typed_id')
export const queryNearbyUser = passing('tolvane:nearby_users')
export const contactMatch = passing('tolvane:contactmatch_match')

export const queryMutualFollowed = (paging: Partial<Paging> = {}) =>
  callFunction('tolvane:query_mutual_followed_tolvane_users', paging)
