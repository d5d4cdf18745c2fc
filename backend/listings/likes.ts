import { reference, typeless } from '../../contract/values'
import { spendOwnAllowance } from '../api/allowances'
import type { Call } from '../api/call'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { tellOfCaller } from '../notices/push'
import { recountPeople } from '../people/counters'
import { isBlockBetween } from '../people/people'
import { notAllowed } from '../refusals'

const likeOf = ({ caller }: Call, productId: string) => ({
  product: reference('product', productId),
  tolvane_user: reference('tolvane_user', caller.id),
})

export async function recountLikes({ records }: Context, productId: string) {
  const likeCount = await records.count('product_like', { product: reference('product', productId) })
  await records.update({ recordType: 'product', _id: typeless(productId) }, { likeCount })
}

export async function like(call: Call, productId: string) {
  const { records, caller } = call
  const listing = await records.require('product', productId)
  const ownerId = typeless(listing.owner.id)
  const [isBlocked, earlier] = await Promise.all([
    isBlockBetween(call, caller.id, ownerId),
    records.findOne('product_like', likeOf(call, productId)),
  ])
  if (ownerId === caller.id || isBlocked) throw notAllowed()
  if (earlier) return
  await spendOwnAllowance(call, 'likes', caller.id)
  await records.insert('product_like', likeOf(call, productId))
  await Promise.all([recountLikes(call, productId), recountPeople(call, [caller.id])])
  await tellOfCaller(call, {
    to: ownerId,
    did: `liked your ${listing.name}`,
    unless: 'remind_push_make_offer',
    tolvane_notification_type: 'liked_item',
    tolvane_product_id: productId,
  })
}

export async function unlike(call: Call, productId: string) {
  const removed = await call.records.deleteWhere('product_like', likeOf(call, productId))
  if (removed.length === 0) return
  await recountLikes(call, productId)
  await recountPeople(call, [call.caller.id])
}

export async function likedAmong(
  { query, caller }: Call,
  productIds: readonly string[],
): Promise<Set<string>> {
  const rows = await query<{ product: string }>(
    sql`select product from product_like where tolvane_user = ${caller.id} and product = any(${productIds})`.prepared(),
  )
  return new Set(rows.map(({ product }) => product))
}
