import { ROLE_ADMIN, ROLE_MEMBER } from '../../contract/groups/groupRecords'
import { reference, typeless } from '../../contract/values'
import { publishToInbox, publishToPerson } from '../channels/publish'
import { postMessages } from '../chats/postMessages'
import { settleTeamRows } from '../chats/teams'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { notAllowed } from '../refusals'
import { findChat, findMembership, type Group, pair } from './access'
import { tellMembers } from './news'

const countMembers = ({ records }: Context, group: Group) =>
  records.count('group_tolvane_user', { group: reference('group', group._id) })

export const teamListingsOf = async ({ records }: Context, group: Group) =>
  (await records.find('product_team', { group: reference('group', group._id) })).map(({ product }) =>
    typeless(product.id),
  )

/** Passes over those who are in the group already, or blocked from it. */
export async function addMembers(
  context: Context,
  group: Group,
  personIds: readonly string[],
): Promise<number> {
  const { records } = context
  const newcomers = await context.query<{ id: string }>(sql`
    select unnest(${personIds}::text[]) as id
    except select tolvane_user from group_tolvane_user where "group" = ${group._id}
    except select tolvane_user from group_blocked_tolvane_user where "group" = ${group._id}`)
  if (newcomers.length === 0) return 0
  await records.insertMany(
    'group_tolvane_user',
    newcomers.map(({ id }) => ({ fields: { ...pair(group._id, id), role: ROLE_MEMBER, mute_until: null } })),
  )
  await records.update(group, { member_count: await countMembers(context, group) })
  const chat = await findChat(context, group)
  const joins = newcomers.map(({ id }) => ({ senderId: id, type: 'system:join_group' as const }))
  if (chat) await postMessages(context, chat, joins)
  await settleTeamRows(context, await teamListingsOf(context, group))
  for (const { id } of newcomers) await publishToPerson(context, id, { action: 'action_user_added_to_group' })
  return newcomers.length
}

/** Joining again returns the same membership. Whether the person may find the group is the caller's check. */
export async function addMember(context: Context, group: Group, personId: string) {
  if (group.disabled) throw notAllowed()
  await addMembers(context, group, [personId])
  const membership = await findMembership(context, group._id, personId)
  if (!membership) throw notAllowed()
  return membership
}

/** Without an admin nobody could run the group, so the member of longest standing takes over. Closed shops come last. */
async function ensureAdmin(context: Context, group: Group) {
  const { records } = context
  const members = { group: reference('group', group._id) }
  if (await records.findOne('group_tolvane_user', { ...members, role: ROLE_ADMIN })) return
  const isClosed = sql`tolvane_user in (select _id from priv_user where active_state <> 'active')`
  const orderBy = sql`${isClosed}, _created_at, _id`
  const [eldest] = await records.find('group_tolvane_user', members, { orderBy, limit: 1 })
  if (!eldest) return
  const membership = await records.update(eldest, { role: ROLE_ADMIN })
  await tellMembers(context, group, { of: 'role', membership })
}

/** The inbox row, the person's listings in the group and their team shares go with the membership. */
export async function removeMember(context: Context, group: Group, personId: string) {
  const { records } = context
  const both = pair(group._id, personId)
  const [membership] = await records.deleteWhere('group_tolvane_user', both)
  if (!membership) return
  const smaller = await records.update(group, { member_count: await countMembers(context, group) })
  const teamListings = await teamListingsOf(context, group)
  const listings = sql`select _id from product where owner = ${personId}`
  await records.deleteWhere('product_team', sql`"group" = ${group._id} and product in (${listings})`)
  await context.query(
    sql`delete from group_product where group_id = ${group._id} and product_id in (${listings})`,
  )
  await settleTeamRows(context, teamListings)
  for (const row of await records.deleteWhere('chat_feed', { ...both, feed_type: 'group' })) {
    await publishToInbox(context, personId, { action: 'action_chat_feed_delete', chat_feed_id: row._id })
  }
  const change = { of: 'departure', membership } as const
  await tellMembers(context, smaller, change)
  await ensureAdmin(context, smaller)
  await publishToPerson(context, personId, { action: 'action_group_changed', group: smaller, change })
}

/** A removal after which the person cannot come back. */
export async function blockMember(context: Context, group: Group, personId: string) {
  const { records } = context
  const both = pair(group._id, personId)
  await removeMember(context, group, personId)
  return (
    (await records.findOne('group_blocked_tolvane_user', both)) ??
    records.insert('group_blocked_tolvane_user', both)
  )
}
