import { ROLE_ADMIN } from '../../contract/groups/groupRecords'
import type { RecordOf } from '../../contract/records'
import { reference } from '../../contract/values'
import type { Call } from '../api/call'
import type { Context } from '../context'
import { type Sql, sql } from '../database/sql'
import { notAllowed, notFound } from '../refusals'

export type Group = RecordOf<'group'>

export const pair = (groupId: string, personId: string) => ({
  group: reference('group', groupId),
  tolvane_user: reference('tolvane_user', personId),
})

export const findMembership = ({ records }: Context, groupId: string, personId: string) =>
  records.findOne('group_tolvane_user', pair(groupId, personId))

export const findChat = ({ records }: Context, group: Group) =>
  records.findOne('group_topic', { group: reference('group', group._id) })

export const isAdmin = async (context: Context, groupId: string, personId: string) =>
  (await findMembership(context, groupId, personId))?.role === ROLE_ADMIN

export async function demandAdmin(context: Context, groupId: string, personId: string) {
  if (!(await isAdmin(context, groupId, personId))) throw notAllowed()
}

/** The members and, unless an admin asks, those who are blocked from the group. */
export async function notInvitable(call: Call, groupId: string): Promise<Sql> {
  const members = sql`select tolvane_user from group_tolvane_user where "group" = ${groupId}`
  if (await isAdmin(call, groupId, call.caller.id)) return members
  return sql`${members} union select tolvane_user from group_blocked_tolvane_user where "group" = ${groupId}`
}

/** The group, unless it does not exist or moderation has closed it. */
export async function requireGroup({ records }: Context, groupId: string) {
  const group = await records.require('group', groupId)
  if (group.disabled) throw notFound()
  return group
}

/** The group, if the caller has this standing in it. Everybody is a `reader` of a public group. */
export async function groupAs(standing: 'reader' | 'member' | 'admin', call: Call, groupId: string) {
  const group = await requireGroup(call, groupId)
  if (standing === 'admin') await demandAdmin(call, groupId, call.caller.id)
  else if (standing === 'member' || !group.is_public) {
    if (!(await findMembership(call, groupId, call.caller.id))) throw notAllowed()
  }
  return group
}
