import type { Asset, GeoPoint, Reference } from '../values'

/** Bits of `product_status`. */
export const STATUS_ACTIVE = 1
export const STATUS_SOLD = 2
export const STATUS_BUYER_EXCHANGED = 4
export const STATUS_SELLER_EXCHANGED = 8

/** Bits of a boost's `type`. */
export const BOOST_NEARBY = 1
export const BOOST_FAR_AWAY = 2

/** The categories that have forms and feeds of their own. */
export const CATEGORY_IDS = {
  jobs: '6ac22968-94b1-4db8-bce4-6961052b4633',
  cars: 'f6c8268d-4f7f-40c0-a2b4-bc42b21213ad',
  property: 'e3dba2af-0109-4f34-ac8c-06f70b9055a3',
} as const

export type SpecialCategory = keyof typeof CATEGORY_IDS

/** How the keys of `specific_data` begin in each of these categories. */
export const KEY_STARTS = {
  jobs: 'job_',
  cars: 'car_',
  property: 'property_',
} as const satisfies Record<SpecialCategory, string>

export type SpecificData = Record<
  `${(typeof KEY_STARTS)[SpecialCategory]}${string}`,
  string | number | boolean
>

export const INVENTORY_TYPES = ['disabled', 'quantity', 'ever_green'] as const
export type InventoryState = (typeof INVENTORY_TYPES)[number]

/** Price and points are null on a listing that was shut down. */
export interface Product {
  name: string
  description: string
  /** 0 is free. */
  price: number | null
  currency: string
  category: Reference<'category'>
  owner: Reference<'tolvane_user'>
  seller?: Reference<'tolvane_user'>
  product_status: number
  buyer?: Reference<'tolvane_user'> | null
  acceptedCounterOffer?: number | null
  buyer_exchanged_at?: Date | null
  seller_exchanged_at?: Date | null
  /** When its owner last saved an edit. Whoever read it before has not read what is sold now. */
  edited_at?: Date
  /** Removed by its owner. */
  disabled: boolean
  /** Closed by moderation or with the account. */
  is_shutdown: boolean
  inventory_state: InventoryState
  inventory?: number | null
  /** The true point for the owner, `display_geo` for everybody else. */
  geo: GeoPoint | null
  display_geo: GeoPoint | null
  location?: string | null
  grg_addr_components?: Record<string, string> | null
  specific_data?: SpecificData | null
  firstProductImage?: Asset
  thumbnail?: Asset
  thumnail?: Asset
  first_video_asset?: Asset | null
  firstImageWidth?: number
  firstImageHeight?: number
  is_first_media_video: boolean
  likeCount: number
  topic_count: number
  offer_count: number
  /** Only in replies to the owner. */
  interest_unchat_count?: number
  glance_view: number
  detail_view: number
  isSavingCompleted?: boolean
  sellingStatus?: number
  isLikedByMe?: boolean
  /** Set on the device: this is a mutual-aid post served as a listing. */
  fromMutualAid?: boolean
  /** What the author of such a post helps with. */
  help_with?: Record<'shopping' | 'mail' | 'chat' | 'supplies', boolean>
}

export interface SearchAlert {
  owner?: Reference<'tolvane_user'>
  a_owner?: Reference<'a_user'>
  search_keyword: string
  /** Typeless ids. */
  categories: string[]
  currency?: string
  enabled: boolean
  price_enabled: boolean
  category_enabled: boolean
  min_price: number | null
  max_price: number | null
  geo_location: GeoPoint
  geo_text: string
  geo_radius_type: string
  custom_radius: number | null
  /** The radius in force, in metres. */
  geo_distance: number
}

export interface ListingRecords {
  product: Product
  productImage: {
    product: Reference<'product'>
    /** 0 is the cover. */
    order: number
    image: Asset
    video?: Asset | null
    width: number
    height: number
  }
  product_like: { product: Reference<'product'>; tolvane_user: Reference<'tolvane_user'> }
  keyword: { name: string }
  product_keyword: { product: Reference<'product'>; keyword: Reference<'keyword'> }
  product_team: { product: Reference<'product'>; group: Reference<'group'> }
  product_promotion: {
    product: Reference<'product'>
    plan: Reference<'product_promotion_plan'>
    type: number
    expiry_date: Date
    /** The purchase that made the boost or last prolonged it. */
    purchase_id?: string
  }
  product_promotion_plan: {
    days: number
    type: number
    price: number
    currency: string
    price_per_day: number
    plan_order: number
  }
  relist_prompt: {
    product: Reference<'product'>
    tolvane_user: Reference<'tolvane_user'>
    interest_count: number
    reason: 'no_sale' | 'boost_ended'
  }
  category: { key: string; name: string; web_name: string; category_order: number }
  search_alert: SearchAlert
}

/** The fields that every new listing has, unless its seller says otherwise. */
export const NEW_LISTING = {
  product_status: STATUS_ACTIVE,
  disabled: false,
  is_shutdown: false,
  inventory_state: 'disabled',
  is_first_media_video: false,
  likeCount: 0,
  topic_count: 0,
  offer_count: 0,
  glance_view: 0,
  detail_view: 0,
} as const satisfies Partial<Product>
