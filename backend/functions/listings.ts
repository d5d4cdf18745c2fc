import { z } from 'zod'
import type { LikeFunctions, ListingFunctions, ViewFunctions } from '../../contract/listings/listings'
import { removeListingsOf } from '../deals/offSale'
import { like, likedAmong, unlike } from '../listings/likes'
import { saveViews } from '../listings/views'
import { id, lastOf, text } from './checks'
import type { Family } from './family'

const view = z.object({ product_typed_id: id, viewed_at: z.number().min(0), is_my_product: z.boolean() })

export const listingFunctions: Family<
  LikeFunctions & ViewFunctions & Pick<ListingFunctions, 'tolvane:unlistMyProduct'>
> = {
  'tolvane:unlistMyProduct': {
    access: 'account',
    args: [],
    run: (call) => removeListingsOf(call, call.caller.id),
  },

  'tolvane:likeProduct': { access: 'token', args: [id], run: like },
  'tolvane:unlikeProduct': { access: 'token', args: [id], run: unlike },

  'tolvane:areProductsLikedByMe': {
    access: 'token',
    args: [z.array(id).max(1000), text(200).nullable().default(null)],
    async run(call, productIds) {
      const liked = await likedAmong(call, productIds)
      return { ok: Object.fromEntries(productIds.map((productId) => [productId, liked.has(productId)])) }
    },
  },

  'tolvane:saveProductViewHistory_v2': {
    access: 'token',
    args: [z.object({ product_view_histories: lastOf(view, 300) })],
    run: (call, request) => saveViews(call, request.product_view_histories),
  },
}
