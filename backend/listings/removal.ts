import { STATUS_ACTIVE } from '../../contract/listingRecords'
import { reference } from '../../contract/values'
import type { Context } from '../context'
import { recountPeople } from '../people/counters'

/** Takes down all that a person has on sale. What is sold stays, since a deal hangs on it. */
export async function removeListingsOf(context: Context, personId: string) {
  const { records } = context
  for (const listing of await records.find('product', { owner: reference('tolvane_user', personId) })) {
    if (listing.product_status & STATUS_ACTIVE && !listing.disabled)
      await records.update(listing, { disabled: true })
  }
  await recountPeople(context, [personId])
}
