import { reference, sameIds } from '../../contract/values'
import type { Call } from '../api/call'
import { postMessages } from '../chats/postMessages'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { IS_ON_SALE } from '../listings/onSale'
import { notAllowed } from '../refusals'
import { demandAdmin, findChat, groupAs } from './access'
import { tellMembers } from './news'

async function ownsAll({ records, caller }: Call, productIds: readonly string[]) {
  const listings = await records.getMany('product', productIds)
  return (
    listings.length === new Set(productIds).size &&
    listings.every(({ owner }) => sameIds(owner.id, caller.id))
  )
}

/** Returns the ids of those that were not in the group yet. */
export async function placeListings({ query }: Context, groupId: string, productIds: readonly string[]) {
  const placed = await query<{ id: string }>(sql`
    insert into group_product (group_id, product_id) select ${groupId}, unnest(${productIds}::text[])
    on conflict do nothing returning product_id as id`)
  return placed.map(({ id }) => id)
}

export async function addListings(call: Call, groupId: string, productIds: readonly string[]) {
  const group = await groupAs('member', call, groupId)
  if (!(await ownsAll(call, productIds))) throw notAllowed()
  const placed = await placeListings(call, groupId, productIds)
  const chat = await findChat(call, group)
  if (!chat || placed.length === 0) return group
  const senderId = call.caller.id
  await postMessages(
    call,
    chat,
    placed.map((id) => ({ senderId, type: 'product', product: reference('product', id) })),
  )
  const changed = await call.records.require('group', groupId)
  await tellMembers(call, changed, { of: 'listings' })
  return changed
}

/** Members take out their own listings, admins anybody's. */
export async function removeListings(call: Call, groupId: string, productIds: readonly string[]) {
  const group = await groupAs('member', call, groupId)
  if (!(await ownsAll(call, productIds))) await demandAdmin(call, groupId, call.caller.id)
  await call.query(
    sql`delete from group_product where group_id = ${groupId} and product_id = any(${productIds})`,
  )
  await tellMembers(call, group, { of: 'listings' })
  return group
}

/** Counts the caller's listings on sale, as their page in the group shows them. */
export const countOwnListings = ({ records, caller }: Call, groupId: string) =>
  records.count(
    'product',
    sql`owner = ${caller.id} and ${IS_ON_SALE}
      and _id in (select product_id from group_product where group_id = ${groupId})`,
  )
