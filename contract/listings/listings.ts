import type { RecordOf } from '../records'
import type { NoReply, TypedId } from '../values'
import type { Paging, SenderGeo } from '../wire/arguments'
import type { InventoryState, SpecificData } from './listingRecords'
import type { SpecificKey } from './listingVocabularies'

export interface LikeFunctions {
  /** Liking twice is liking once. Not for own listings. */
  'tolvane:likeProduct': (productId: string) => NoReply
  'tolvane:unlikeProduct': (productId: string) => NoReply
  /** Answers for the caller, whatever `userId` says. A reply without `ok` is a failure. */
  'tolvane:areProductsLikedByMe': (
    productIds: readonly string[],
    userId: string | null,
  ) => { ok?: Record<string, boolean>; error?: string }
}

/** `viewed_at` is in milliseconds. The back end reads the ownership from the listing. */
export type ProductView = { product_typed_id: TypedId<'product'>; viewed_at: number; is_my_product: boolean }

export interface ViewFunctions {
  'tolvane:saveProductViewHistory_v2': (request: {
    product_view_histories: readonly ProductView[]
  }) => NoReply
}

/** In characters. Every listing of a feed brings its description along. */
export const LONGEST_DESCRIPTION = 5000

export const MOST_LISTING_ASSETS = 20

export type ListingAsset = {
  image_width: number
  image_height: number
  image_asset_name: string
  video_asset_name: string | null
}

export type ListingStock = {
  inventory_state: InventoryState
  /** Only with the state "quantity". */
  inventory?: number
}

/** The `car_`, `property_` and `job_` keys are stored unchanged in the listing's `specific_data`. */
type ListingContent = Partial<Record<SpecificKey, SpecificData[SpecificKey] | null>> & {
  version: '2'
  item_name: string
  item_description: string
  item_currency_code: string
  item_price: number
  item_category_id: string
  /** The cover first. */
  item_assets: readonly ListingAsset[]
}

export type ListingPlace = { item_geo_lat: number; item_geo_lng: number; item_address: string | null }

export type ListingInput = ListingContent & ListingStock

/** Without a place or a stock the stored one stays. */
export type ListingEdit = ListingContent &
  Partial<ListingStock> &
  Partial<ListingPlace> & {
    item_id: string
    /**
     * The listing's `updatedAt`, in milliseconds, when the form was filled. What has been sold since is taken off the
     * stock.
     */
    stock_as_of?: number
  }

type SavedListing = { product: RecordOf<'product'>; product_images: RecordOf<'productImage'>[] }
type OfProduct = { product_typed_id: TypedId<'product'> }
type Team = OfProduct & { group_typed_id: TypedId<'group'> }

export type BoostTier = { type: 'near' | 'far'; plans: RecordOf<'product_promotion_plan'>[] }

export interface ListingFunctions {
  /** `draft_id` becomes the listing's id: to post a draft again changes that listing and makes no second. */
  'tolvane:sellitem_post_item': (
    listing: ListingInput & ListingPlace & { draft_id?: string },
  ) => SavedListing & { priv_user: RecordOf<'priv_user'> }
  /** Replaces the fields and the whole set of pictures. Refused for a sold listing. */
  'tolvane:sellitem_edit_item': (listing: ListingEdit) => SavedListing
  /** Only stored; the listing stays up. */
  'tolvane:saveRemoveProductReason': (
    request: SenderGeo & { product_typeless_id: string; reason: 'edit'; remark: { remark?: string } },
  ) => NoReply
  /** Removes all listings of the caller. */
  'tolvane:unlistMyProduct': () => NoReply
  /** Dates are "YYYY-MM-DD", both ends included. One entry for each day, oldest first. */
  'tolvane:fetchProductViewData': (request: {
    product_id: string
    view_type: 'glance'
    start_date_str: string
    end_date_str: string
  }) => { product_view_data: { date: string; count: number }[] }
  'tolvane:queryNumberOfPeopleNearbyProduct': (request: OfProduct) => number
  /** In the order in which they became interested; `topics` are their chats on this listing. */
  'tolvane:fetch_product_interest_tolvane_users': (request: OfProduct & Paging) => {
    topics: RecordOf<'topic'>[]
    tolvane_users: RecordOf<'tolvane_user'>[]
  }
  'tolvane:lookUpProductBoostTiers': (request: OfProduct) => { tiers: BoostTier[]; eligible: boolean }
  /** Creates or prolongs the boost. A purchase that names the same `purchase_id` again counts once. */
  'tolvane:boostProduct': (
    request: OfProduct & {
      plan_typed_id: TypedId<'product_promotion_plan'>
      purchase_id?: string
      receipt?: string
    },
  ) => {
    product_promotion: RecordOf<'product_promotion'>
  }
  /** What waits for the prompt after launch; read once and forgotten. */
  'tolvane:fetch_and_delete_boost_share': () => {
    relist_prompts: RecordOf<'relist_prompt'>[]
    product_promotions: RecordOf<'product_promotion'>[]
  }
  /** The members of the private group join every chat about the listing. */
  'tolvane:product_add_team': (team: Team) => {
    product_team: RecordOf<'product_team'>
    groups: RecordOf<'group'>[]
    group_tolvane_users: RecordOf<'group_tolvane_user'>[]
    tolvane_users: RecordOf<'tolvane_user'>[]
  }
  'tolvane:product_remove_team': (team: Team) => NoReply
}

/** How many ratings may be pinned, unless the option `tolvanePinnedRatingLimit` says otherwise. */
export const DEFAULT_PIN_LIMIT = 3

/** What a person shows on their profile. */
export interface ShopFunctions {
  /** Null clears the caller's featured listing. */
  'tolvane:markFeaturedProduct': (request: { productTypedId: TypedId<'product'> | null }) => NoReply
  'tolvane:fetch_tolvane_user_featured_products': (request: {
    tolvaneUserTypedId: TypedId<'tolvane_user'>
  }) => {
    featured_product?: RecordOf<'product'>
    product_promotion?: RecordOf<'product_promotion'>
  }
  /** Ratings received, newest first, each with its counterpart, both raters and the listing. */
  'tolvane:fetchRatings': (request: Paging & { tolvane_user_typed_id: TypedId<'tolvane_user'> }) => {
    ratings: RecordOf<'rating'>[]
    /** All of them, on every page. */
    pinned_ratings: RecordOf<'rating'>[]
    other_ratings: RecordOf<'rating'>[]
    tolvane_users: RecordOf<'tolvane_user'>[]
    products: RecordOf<'product'>[]
  }
  /** The pinned list becomes exactly this. */
  'tolvane:pinRatings': (request: { rating_typed_ids: readonly TypedId<'rating'>[] }) => NoReply
}
