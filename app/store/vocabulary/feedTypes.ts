// A feed type names one kind of listing list: it keys the list's state and chooses its query.
export const FEED_TYPE_ALL = 'all'
export const FEED_TYPE_NEW = 'new'
export const FEED_TYPE_CATEGORY = 'category'
export const FEED_TYPE_FREE = 'free'
export const FEED_TYPE_RECENTLY_VIEWED = 'recently-viewed'
export const FEED_TYPE_TRENDING_LIKES = 'trending-likes'
export const FEED_TYPE_TRENDING_CHATS = 'trending-chats'
export const FEED_TYPE_VEHICLES = 'vehicles'
export const FEED_TYPE_PROPERTIES = 'properties'
export const FEED_TYPE_JOBS = 'jobs'
export const FEED_TYPE_SEARCH = 'search'
export const FEED_TYPE_RELATED = 'related'
export const FEED_TYPE_PERSONALIZED = 'personalized'
export const FEED_TYPE_PROFILE = 'profile'
export const FEED_TYPE_LIKES = 'likes'
export const FEED_TYPE_MY_LIKES = 'my-likes'
export const FEED_TYPE_FRIEND = 'friend'
export const FEED_TYPE_GROUP = 'group'
export const FEED_TYPE_GROUP_ADD_ITEMS = 'group-add-items'
export const FEED_TYPE_GROUP_MY_LISTINGS = 'group-my-listings'
export const FEED_TYPE_WITH_TEAM = 'with-team'
export const FEED_TYPE_MUTUAL_AIDS = 'mutual-aids'

export type FeedType =
  | typeof FEED_TYPE_ALL
  | typeof FEED_TYPE_NEW
  | typeof FEED_TYPE_CATEGORY
  | typeof FEED_TYPE_FREE
  | typeof FEED_TYPE_RECENTLY_VIEWED
  | typeof FEED_TYPE_TRENDING_LIKES
  | typeof FEED_TYPE_TRENDING_CHATS
  | typeof FEED_TYPE_VEHICLES
  | typeof FEED_TYPE_PROPERTIES
  | typeof FEED_TYPE_JOBS
  | typeof FEED_TYPE_SEARCH
  | typeof FEED_TYPE_RELATED
  | typeof FEED_TYPE_PERSONALIZED
  | typeof FEED_TYPE_PROFILE
  | typeof FEED_TYPE_LIKES
  | typeof FEED_TYPE_MY_LIKES
  | typeof FEED_TYPE_FRIEND
  | typeof FEED_TYPE_GROUP
  | typeof FEED_TYPE_GROUP_ADD_ITEMS
  | typeof FEED_TYPE_GROUP_MY_LISTINGS
  | typeof FEED_TYPE_WITH_TEAM
  | typeof FEED_TYPE_MUTUAL_AIDS
