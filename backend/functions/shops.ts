import { z } from 'zod'
import type { ShopFunctions } from '../../contract/listings/listings'
import { requireOwnListing } from '../listings/audience'
import { featuredListingOf, featureListing } from '../people/featuredListing'
import { pinRatings, ratingsOf } from '../people/feedback'
import { id, offset } from './checks'
import type { Family } from './family'

export const shopFunctions: Family<ShopFunctions> = {
  'tolvane:markFeaturedProduct': {
    access: 'account',
    args: [z.object({ productTypedId: id.nullable() })],
    async run(call, { productTypedId }) {
      if (productTypedId) await requireOwnListing(call, productTypedId)
      await featureListing(call, call.caller.id, productTypedId)
    },
  },

  'tolvane:fetch_tolvane_user_featured_products': {
    access: 'token',
    repeatable: true,
    args: [z.object({ tolvaneUserTypedId: id })],
    run: (call, request) => featuredListingOf(call, request.tolvaneUserTypedId),
  },

  'tolvane:fetchRatings': {
    access: 'token',
    repeatable: true,
    args: [z.object({ tolvane_user_typed_id: id, offset, limit: z.int().min(1).max(200) })],
    run: (call, request) => ratingsOf(call, request.tolvane_user_typed_id, request),
  },

  'tolvane:pinRatings': {
    access: 'account',
    args: [z.object({ rating_typed_ids: z.array(id).max(200) })],
    run: (call, request) => pinRatings(call, request.rating_typed_ids),
  },
}
