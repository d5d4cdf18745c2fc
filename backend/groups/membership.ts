import { ROLE_ADMIN, ROLE_MEMBER } from '../../contract/groupRecords'
import type { RecordOf } from '../../contract/records'
import { reference, typeless } from '../../contract/values'
import { publishToInbox, publishToPerson } from '../channels/publish'
import { postMessages } from '../chats/postMessages'
import { settleTeamRows } from '../chats/teams'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { notAllowed } from '../refusals'

type Group = RecordOf<'group'>

const pair = (groupId: string, personId: string) => ({
  group: reference('group', groupId),
  tolvane_user: reference('tolvane_user', personId),
})

export async function demandAdmin({ records }: Context, groupId: string, personId: string) {
  const membership = await records.findOne('group_tolvane_user', pair(groupId, personId))
  if (membership?.role !== ROLE_ADMIN) throw notAllowed()
}

const countMembers = ({ records }: Context, group: Group) =>
  records.count('group_tolvane_user', { group: reference('group', group._id) })

const teamListingsOf = async ({ records }: Context, group: Group) =>
  (await records.find('product_team', { group: reference('group', group._id) })).map(({ product }) =>
    typeless(product.id),
  )

/** Joining again answers the same membership. Whether the person may find the group is the caller's check. */
export async function addMember(context: Context, group: Group, personId: string) {
  const { records } = context
  const both = pair(group._id, personId)
  if (group.disabled || (await records.findOne('group_blocked_tolvane_user', both))) throw notAllowed()
  const existing = await records.findOne('group_tolvane_user', both)
  if (existing) return existing

  const membership = await records.insert('group_tolvane_user', {
    ...both,
    role: ROLE_MEMBER,
    mute_until: null,
  })
  await records.update(group, {
    member_count: await countMembers(context, group),
    last_active_at: membership.createdAt,
    last_updated_by: both.tolvane_user,
  })
  const chat = await records.findOne('group_topic', { group: both.group })
  if (chat) await postMessages(context, chat, [{ senderId: personId, type: 'system:join_group' }])
  await settleTeamRows(context, await teamListingsOf(context, group))
  await publishToPerson(context, personId, { action: 'action_user_added_to_group' })
  return membership
}

/** The inbox row, the person's listings in the group and their team shares go with the membership. */
export async function removeMember(context: Context, group: Group, personId: string) {
  const { records } = context
  const both = pair(group._id, personId)
  if ((await records.deleteWhere('group_tolvane_user', both)).length === 0) return
  await records.update(group, { member_count: await countMembers(context, group) })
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
