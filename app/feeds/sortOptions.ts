import type { MessageKey } from '../i18n/translate'
import { SORTING_NEAREST, SORTING_RECENTLY_LIKED, type SortOrder } from '../store/vocabulary/sortOrders'
import type { ListType } from './lists/feedSettings'
import { NO_WALKING_TIME } from './lists/productListFetchState'

const LABELS: Record<SortOrder, MessageKey> = {
  'recently-added': 'page.item_feed.action_sheet.item.recently_added_nearby',
  nearest: 'page.item_feed.action_sheet.item.walking_time',
  'lowest-price': 'page.item_feed.action_sheet.item.lowest_price',
  'highest-price': 'page.item_feed.action_sheet.item.highest_price',
  'recently-liked': 'page.item_feed.action_sheet.item.recently_liked_nearby',
  'most-liked': 'page.item_feed.action_sheet.item.most_likes',
  'recently-chatted': 'page.item_feed.action_sheet.item.recently_chatted_nearby',
  'most-chatted': 'page.item_feed.action_sheet.item.trending_chats',
  'recently-viewed': 'page.item_feed.action_sheet.item.recently_viewed',
  personalized: 'page.item_feed.action_sheet.item.personalized',
  relevance: 'view.productlist.related.section0.header.title',
}

const LONGEST_WALK_MINUTES = 120

export interface SortLabelFacts {
  feedType: ListType
  /** Minutes on foot to the row at the top of the list. */
  walkingTimeInMins: number
  currencySymbol: string
  locationPermissionGranted: boolean
}

type SortLabel = SortLabelFacts & { sortOption: SortOrder; forActionSheet?: boolean }

function keyOf({ sortOption, feedType, forActionSheet, walkingTimeInMins, ...facts }: SortLabel): MessageKey {
  if (sortOption === SORTING_RECENTLY_LIKED && feedType === 'likes') {
    return 'page.item_feed.action_sheet.item.recently_liked'
  }
  if (sortOption !== SORTING_NEAREST || forActionSheet) return LABELS[sortOption]
  if (!facts.locationPermissionGranted) return 'page.item_feed.label.nearby'
  if (walkingTimeInMins === NO_WALKING_TIME) return 'page.item_feed.label.distance_walking'
  return `page.item_feed.label.distance_${walkingTimeInMins > LONGEST_WALK_MINUTES ? 'large' : 'normal'}`
}

/**
 * The name of a sort option. On the button, "nearest" comes with the walking time to the row at the top of the list.
 */
export const getSortOptionMFProps = (label: SortLabel) => ({
  mfKey: keyOf(label),
  mfArgs: { CURRENCY: `${label.currencySymbol} `, NUM: label.walkingTimeInMins },
})
