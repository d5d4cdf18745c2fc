import { z } from 'zod'
import type { ListingFunctions } from '../../contract/listings/listings'
import { boost, boostTiers, takeBoostPrompts } from '../listings/boosts'
import { id, text } from './checks'
import type { Family } from './family'

const purchase = z.object({
  product_typed_id: id,
  plan_typed_id: id,
  purchase_id: id.optional(),
  receipt: text(100_000).optional(),
})

export const boostFunctions: Family<
  Pick<
    ListingFunctions,
    'tolvane:lookUpProductBoostTiers' | 'tolvane:boostProduct' | 'tolvane:fetch_and_delete_boost_share'
  >
> = {
  'tolvane:lookUpProductBoostTiers': {
    access: 'account',
    repeatable: true,
    args: [z.object({ product_typed_id: id })],
    run: (call, request) => boostTiers(call, request.product_typed_id),
  },

  'tolvane:boostProduct': {
    access: 'account',
    args: [purchase],
    run: async (call, { product_typed_id, plan_typed_id, purchase_id }) => ({
      product_promotion: await boost(call, product_typed_id, plan_typed_id, purchase_id),
    }),
  },

  'tolvane:fetch_and_delete_boost_share': { access: 'account', args: [], run: takeBoostPrompts },
}
