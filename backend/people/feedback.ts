import { DEFAULT_PIN_LIMIT } from '../../contract/listings/listings'
import type { Paging } from '../../contract/wire/arguments'
import type { Call } from '../api/call'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { notAllowed, tellThePerson } from '../refusals'

// The ratings on a person's profile. How they come about is told in `deals/ratings.ts`.

/** A rating shows only beside its counterpart. */
const shownOn = (personId: string) =>
  sql`owner = ${personId} and jsonb_typeof(fields->'other_rating') = 'object'`

const pinnedOn = ({ records }: Context, personId: string) =>
  records.find('rating', sql`${shownOn(personId)} and jsonb_typeof(fields->'pinned_order') = 'number'`, {
    orderBy: sql`fields->'pinned_order', _id`,
  })

export async function ratingsOf(context: Context, personId: string, { offset, limit }: Paging) {
  const { records } = context
  const ratings = await records.find('rating', shownOn(personId), {
    orderBy: sql`_created_at desc, _id`,
    offset,
    limit,
  })
  const pinned_ratings = await pinnedOn(context, personId)
  const shown = [...ratings, ...pinned_ratings]
  return {
    ratings,
    pinned_ratings,
    other_ratings: await records.getMany(
      'rating',
      shown.flatMap(({ other_rating }) => other_rating?.id ?? []),
    ),
    tolvane_users: await records.getMany(
      'tolvane_user',
      shown.flatMap(({ sender, owner }) => [sender.id, owner.id]),
    ),
    products: await records.getMany(
      'product',
      shown.map(({ product }) => product.id),
    ),
  }
}

async function pinLimit({ records }: Context): Promise<number> {
  const limit = Number((await records.findOne('options', { key: 'tolvanePinnedRatingLimit' }))?.value)
  return Number.isInteger(limit) ? limit : DEFAULT_PIN_LIMIT
}

/** Somebody who had pinned more before the limit was lowered may keep them, but add none. */
export async function pinRatings(call: Call, givenIds: readonly string[]) {
  const { records, caller } = call
  const ids = [...new Set(givenIds)]
  const wanted = await records.find('rating', sql`${shownOn(caller.id)} and _id = any(${ids})`)
  if (wanted.length < ids.length) throw notAllowed()
  const before = await pinnedOn(call, caller.id)
  const limit = await pinLimit(call)
  const isNew = (id: string) => !before.some(({ _id }) => _id === id)
  if (ids.length > limit && ids.some(isNew)) throw tellThePerson(`You can pin up to ${limit} ratings.`)

  for (const rating of before) {
    if (!ids.includes(rating._id)) await records.update(rating, {}, { remove: ['pinned_order'] })
  }
  for (const rating of wanted) await records.update(rating, { pinned_order: ids.indexOf(rating._id) })
}
