import { mayBeTeamOf } from '../../contract/groups/groupRecords'
import { reference } from '../../contract/values'
import type { Call } from '../api/call'
import type { Context } from '../context'
import { type Sql, sql } from '../database/sql'
import { requireOwnListing } from '../listings/audience'
import { notAllowed } from '../refusals'
import { addRows, closeToFormerMembers } from './inboxRows'
import { isMember, membersOf } from './members'
import { postMessages } from './postMessages'

// A team is a private group whose members take part in every chat about a listing.

export async function teamsOf({ records }: Context, productId: string) {
  const product_teams = await records.find('product_team', { product: reference('product', productId) })
  const groups = await records.getMany(
    'group',
    product_teams.map(({ group }) => group.id),
  )
  const ids = groups.map(({ _id }) => _id)
  const group_tolvane_users =
    ids.length > 0 ? await records.find('group_tolvane_user', sql`"group" = any(${ids})`) : []
  return { product_teams, groups, group_tolvane_users }
}

/** Brings chats that have begun into the inboxes of exactly their members. */
async function settleRows(context: Context, which: Sql) {
  const chats = await context.records.find('topic', sql`fields->'last_message_id' <> 'null' and (${which})`)
  for (const chat of chats) {
    await closeToFormerMembers(context, chat)
    const members = await membersOf(context, chat)
    await addRows(
      context,
      chat,
      members.map(({ id }) => id),
    )
  }
}

/** For listings whose teams have changed. */
export const settleTeamRows = (context: Context, productIds: readonly string[]) =>
  settleRows(context, sql`product = any(${productIds})`)

/** For two people between whom a block has begun or ended. */
export const settleRowsBetween = (context: Context, ...people: [string, string]) =>
  settleRows(
    context,
    sql`(product_owner = any(${people}) or product_buyer = any(${people}))
      and exists (
        select from unnest(${people}::text[]) as other where other not in (product_owner, product_buyer)
          and (_id in (select topic from topic_tolvane_user where tolvane_user = other)
            or topic.product in (select product from product_team join group_tolvane_user using ("group")
              where tolvane_user = other)))`,
  )

const pair = (productId: string, groupId: string) => ({
  product: reference('product', productId),
  group: reference('group', groupId),
})

export async function addTeam(call: Call, productId: string, groupId: string) {
  const { records, caller } = call
  await requireOwnListing(call, productId)
  const team = pair(productId, groupId)
  const group = await records.require('group', groupId)
  const chat = await records.findOne('group_topic', { group: team.group })
  const mayHelp = !group.is_public && !group.disabled && mayBeTeamOf(group, caller.id)
  if (!mayHelp || !chat || !(await isMember(call, chat, caller.id))) throw notAllowed()
  let product_team = await records.findOne('product_team', team)
  if (!product_team) {
    product_team = await records.insert('product_team', team)
    await settleTeamRows(call, [productId])
    await postMessages(call, chat, [{ senderId: caller.id, type: 'product:by_team', product: team.product }])
  }
  const group_tolvane_users = await records.find('group_tolvane_user', { group: team.group })
  const people = group_tolvane_users.map(({ tolvane_user }) => tolvane_user.id)
  return {
    product_team,
    groups: [await records.require('group', groupId)],
    group_tolvane_users,
    tolvane_users: await records.getMany('tolvane_user', people),
  }
}

export async function removeTeam(call: Call, productId: string, groupId: string) {
  await requireOwnListing(call, productId)
  await call.records.deleteWhere('product_team', pair(productId, groupId))
  await settleTeamRows(call, [productId])
}
