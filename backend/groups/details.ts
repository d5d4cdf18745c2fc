import { randomUUID } from 'node:crypto'
import { blurred, LISTING_BLUR_METRES } from '../../contract/blur'
import type { ArgumentsOf } from '../../contract/functions'
import { type Group as GroupFields, ROLE_ADMIN } from '../../contract/groups/groupRecords'
import type { GroupDetails } from '../../contract/groups/groups'
import type { RecordOf } from '../../contract/records'
import { geoPoint, reference, typeless } from '../../contract/values'
import { demandShowable } from '../accounts/profile'
import { spendOwnAllowance } from '../api/allowances'
import type { Call, Checked } from '../api/call'
import { requireAsset } from '../assets/assets'
import { addRows } from '../chats/inboxRows'
import { addTeam } from '../chats/teams'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { isReserved } from '../links/webNames'
import { storedUnder } from '../records/ownIds'
import { notFound, tellThePerson } from '../refusals'
import { findMembership, type Group, groupAs, pair, requireGroup } from './access'
import { issueInvitation, tokenOf } from './invitations'
import { addListings } from './listings'
import { tellMembers } from './news'

/** A group belongs to nobody, so nobody is told its true place. A picture's flag counts only together with the picture. */
async function fieldsOf(call: Call, details: Partial<GroupDetails>): Promise<Partial<GroupFields>> {
  if (details.name) demandShowable(details.name)
  return {
    name: details.name,
    description: details.description,
    location: details.location_name,
    geo: details.geolocation && blurred(geoPoint(details.geolocation), LISTING_BLUR_METRES),
    ...(details.asset_id && {
      image: await requireAsset(call, details.asset_id, 'image', call.caller.id),
      is_default_image: details.is_default_image ?? false,
    }),
  }
}

/** A group with its link, its chat, and the founder as its admin. */
export async function foundGroup(
  context: Context,
  founderId: string,
  fields: Omit<GroupFields, 'member_count'>,
  envelope: { id?: string; createdAt?: Date } = {},
) {
  const { records } = context
  const { createdAt = new Date() } = envelope
  const bare = await records.insert(
    'group',
    {
      group_type: 'normal',
      ...fields,
      invite_only: !fields.is_public,
      member_count: 1,
      last_active_at: createdAt,
      last_updated_by: reference('tolvane_user', founderId),
    },
    envelope,
  )
  const group = await records.update(bare, { branch_path: await issueInvitation(context, bare) })
  const founder = pair(group._id, founderId)
  await records.insert(
    'group_tolvane_user',
    { ...founder, role: ROLE_ADMIN, mute_until: null },
    { createdAt },
  )
  return { group, chat: await records.insert('group_topic', { group: founder.group }, { createdAt }) }
}

export async function createGroup(call: Call, ...[request]: Checked<ArgumentsOf<'tolvane:create_group'>>) {
  const { is_public, product_typed_id, draft_id: id = randomUUID(), ...details } = request
  const { records, caller } = call
  const known = await storedUnder(call, 'group', id)
  if (is_public && !known?.is_public) await spendOwnAllowance(call, 'publicGroups', caller.id)
  const fields = { ...(await fieldsOf(call, details)), name: details.name, is_public }
  if (known) {
    // The group exists if the answer to an earlier "Next" was lost. The person may have changed something since. But what
    // was written among few people is never opened to all.
    const isPublic = is_public && known.is_public
    await change(call, await groupAs('admin', call, id), {
      ...fields,
      is_public: isPublic,
      invite_only: !isPublic,
    })
  } else {
    const { chat } = await foundGroup(call, caller.id, fields, { id })
    await addRows(call, chat, [caller.id])
    if (product_typed_id)
      await (is_public ? addListings(call, id, [product_typed_id]) : addTeam(call, product_typed_id, id))
  }
  const row = await records.findOne('chat_feed', pair(id, caller.id))
  return {
    created_group: await records.require('group', id),
    created_group_chat_feed: row as RecordOf<'chat_feed'>,
  }
}

async function change(call: Call, group: Group, fields: Partial<GroupFields>) {
  const changed = await call.records.update(group, fields)
  await tellMembers(call, changed, { of: 'details' })
  return changed
}

export async function editGroup(call: Call, groupId: string, details: Partial<GroupDetails>) {
  return change(call, await groupAs('admin', call, groupId), {
    ...(await fieldsOf(call, details)),
    last_active_at: new Date(),
    last_updated_by: reference('tolvane_user', call.caller.id),
  })
}

export async function renewLink(call: Call, groupId: string) {
  const group = await groupAs('admin', call, groupId)
  return change(call, group, { branch_path: await issueInvitation(call, group) })
}

const isOpenTo = async (context: Context, group: Group, personId: string | undefined) =>
  group.is_public || (personId && (await findMembership(context, group._id, personId)))

export async function groupOfWebName(call: Call<'open'>, webName: string): Promise<Group> {
  const name = await call.records.findOne('web_root_name', { assign_name: webName.toLowerCase() })
  if (!name) throw notFound()
  const group = await requireGroup(call, name.entity_id)
  return (await isOpenTo(call, group, call.caller?.id))
    ? { ...group, token: await tokenOf(call, group) }
    : group
}

/** Outsiders learn only the size of a private group. */
export async function readGroupInfo(call: Call, groupId: string) {
  const group = await requireGroup(call, groupId)
  const info = { member_count: group.member_count, thumb_up_count: 0, assign_name: '' }
  if (!(await isOpenTo(call, group, call.caller.id))) return info
  const [known] = await call.query<Partial<typeof info>>(sql`
    select coalesce(sum((fields->>'thumbsUpCount')::integer), 0)::integer as thumb_up_count,
      coalesce((select assign_name from web_root_name where entity_id = ${groupId}), '') as assign_name
    from tolvane_user where _id in (select tolvane_user from group_tolvane_user where "group" = ${groupId})`)
  return { ...info, ...known }
}

/** The former name becomes free. */
export async function renameOnTheWeb(call: Call, groupId: string, assign_name: string) {
  const { records } = call
  await groupAs('admin', call, groupId)
  if (!/^[a-z0-9-]+$/.test(assign_name))
    throw tellThePerson('Please use only lower-case letters, digits and hyphens.')
  await records.deleteWhere('web_root_name', { entity_id: groupId })
  if (isReserved(assign_name) || (await records.findOne('web_root_name', { assign_name })))
    throw tellThePerson('This name is already taken.')
  const name = await records.insert('web_root_name', {
    assign_name,
    entity_id: groupId,
    entity_type: 'group',
  })
  return { web_name_id: typeless(name.id), assign_name }
}
