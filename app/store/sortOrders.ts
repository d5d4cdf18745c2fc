export const SORTING_RECENTLY_ADDED = 'recently-added'
export const SORTING_NEAREST = 'nearest'
export const SORTING_LOWEST_PRICE = 'lowest-price'
export const SORTING_HIGHEST_PRICE = 'highest-price'
export const SORTING_RECENTLY_LIKED = 'recently-liked'
export const SORTING_MOST_LIKED = 'most-liked'
export const SORTING_RECENTLY_CHATTED = 'recently-chatted'
export const SORTING_MOST_CHATTED = 'most-chatted'
export const SORTING_RECENTLY_VIEWED = 'recently-viewed'
export const SORTING_PERSONALIZED = 'personalized'
export const SORTING_RELEVANCE = 'relevance'

export type SortOrder =
  | typeof SORTING_RECENTLY_ADDED
  | typeof SORTING_NEAREST
  | typeof SORTING_LOWEST_PRICE
  | typeof SORTING_HIGHEST_PRICE
  | typeof SORTING_RECENTLY_LIKED
  | typeof SORTING_MOST_LIKED
  | typeof SORTING_RECENTLY_CHATTED
  | typeof SORTING_MOST_CHATTED
  | typeof SORTING_RECENTLY_VIEWED
  | typeof SORTING_PERSONALIZED
  | typeof SORTING_RELEVANCE
