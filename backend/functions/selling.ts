import { z } from 'zod'
import { INVENTORY_TYPES } from '../../contract/listings/listingRecords'
import { type ListingFunctions, MOST_LISTING_ASSETS } from '../../contract/listings/listings'
import {
  ALL_SPECIFIC_KEYS,
  SPECIFIC_KEYS,
  type SpecificKey,
  type SpecificKind,
} from '../../contract/listings/listingVocabularies'
import { requireOwnListing } from '../listings/audience'
import { editListing, postListing } from '../listings/posting'
import { keepRemovalReason } from '../listings/removal'
import { id, latitude, longitude, optional, price, senderGeo, text, title } from './checks'
import type { Family } from './family'

const KINDS = { flag: z.boolean(), text: text(400), integer: z.int().min(0), decimal: z.number().min(0) }

const checkOf = (kind: SpecificKind): z.ZodType<string | number | boolean> =>
  typeof kind === 'string' ? KINDS[kind] : z.enum(kind)

const specificData = Object.fromEntries(
  ALL_SPECIFIC_KEYS.map((key) => [key, optional(checkOf(SPECIFIC_KEYS[key]))]),
) as Record<SpecificKey, ReturnType<typeof optional<string | number | boolean, unknown>>>

const side = z.int().min(1).max(100_000)

const medium = z.object({
  image_width: side,
  image_height: side,
  image_asset_name: text(200),
  video_asset_name: text(200).nullable(),
})

const stock = z.object({
  inventory_state: z.enum(INVENTORY_TYPES),
  // The copy of a sold-out listing can bring its stock of 0, but what is put up for sale exists at least once.
  inventory: optional(
    z
      .int()
      .min(0)
      .max(1_000_000)
      .transform((count) => Math.max(1, count)),
  ),
})

const content = z.object({
  ...specificData,
  version: z.literal('2'),
  item_name: title(400),
  item_description: text(100_000),
  item_currency_code: z.string().regex(/^[A-Z]{3}$/),
  item_price: price,
  item_category_id: id,
  item_assets: z.array(medium).min(1).max(MOST_LISTING_ASSETS),
})

const place = z.object({
  item_geo_lat: latitude,
  item_geo_lng: longitude,
  item_address: text(400).nullable(),
})

export const sellingFunctions: Family<
  Pick<ListingFunctions, `tolvane:sellitem_${'post' | 'edit'}_item` | 'tolvane:saveRemoveProductReason'>
> = {
  'tolvane:sellitem_post_item': {
    access: 'account',
    args: [content.extend({ ...stock.shape, ...place.shape, draft_id: optional(z.uuid()) })],
    run: postListing,
  },
  'tolvane:sellitem_edit_item': {
    access: 'account',
    args: [
      content.extend({
        ...stock.partial().shape,
        ...place.partial().shape,
        item_id: id,
        stock_as_of: optional(z.number()),
      }),
    ],
    run: editListing,
  },
  'tolvane:saveRemoveProductReason': {
    access: 'account',
    args: [
      z.object({
        ...senderGeo,
        product_typeless_id: id,
        reason: z.literal('edit'),
        remark: z.object({ remark: optional(text(10_000)) }),
      }),
    ],
    async run(call, request) {
      await requireOwnListing(call, request.product_typeless_id)
      await keepRemovalReason(call, request)
    },
  },
}
