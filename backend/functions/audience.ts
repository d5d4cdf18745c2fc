import { z } from 'zod'
import type { ListingFunctions } from '../../contract/listings/listings'
import { countPeopleNearby, dailyViews, requireOwnListing } from '../listings/audience'
import { interestedPeople } from '../listings/interest'
import { id, offset } from './checks'
import type { Family } from './family'

const LONGEST_SPAN_MS = 366 * 86_400_000

const day = z.iso.date().startsWith('2')

const viewRequest = z
  .object({ product_id: id, view_type: z.literal('glance'), start_date_str: day, end_date_str: day })
  .refine(
    (days) => Date.parse(days.end_date_str) - Date.parse(days.start_date_str) < LONGEST_SPAN_MS,
    'Expected a year at most',
  )

export const audienceFunctions: Family<
  Pick<
    ListingFunctions,
    | 'tolvane:fetchProductViewData'
    | 'tolvane:fetch_product_interest_tolvane_users'
    | 'tolvane:queryNumberOfPeopleNearbyProduct'
  >
> = {
  'tolvane:fetchProductViewData': {
    access: 'account',
    repeatable: true,
    args: [viewRequest],
    async run(call, { product_id, start_date_str, end_date_str }) {
      await requireOwnListing(call, product_id)
      return { product_view_data: await dailyViews(call, product_id, start_date_str, end_date_str) }
    },
  },

  'tolvane:fetch_product_interest_tolvane_users': {
    access: 'account',
    repeatable: true,
    args: [z.object({ product_typed_id: id, limit: z.int().min(1).max(100), offset })],
    run: async (call, { product_typed_id, ...page }) =>
      interestedPeople(call, await requireOwnListing(call, product_typed_id), page),
  },

  'tolvane:queryNumberOfPeopleNearbyProduct': {
    access: 'token',
    repeatable: true,
    args: [z.object({ product_typed_id: id })],
    run: (call, request) => countPeopleNearby(call, request.product_typed_id),
  },
}
