import { z } from 'zod'
import { GROUP_KINDS } from '../../contract/groups/groupRecords'
import type { GroupFunctions } from '../../contract/groups/groups'
import { isTypedId, reference, typeless } from '../../contract/values'
import type { Call } from '../api/call'
import { type Group, groupAs, pair } from '../groups/access'
import {
  createGroup,
  editGroup,
  groupOfWebName,
  readGroupInfo,
  renameOnTheWeb,
  renewLink,
} from '../groups/details'
import { blacklistAmong, inviteBySms, inviteFriends, join } from '../groups/invitations'
import { addListings, countOwnListings, removeListings } from '../groups/listings'
import { joinedGroups, nearestGroups, popularGroups } from '../groups/lists'
import { blockMember, removeMember } from '../groups/membership'
import { giveWebName } from '../links/webNames'
import { anyId, id, name, offset, optional, point, text } from './checks'
import type { Family } from './family'

const details = z.object({
  name: name(500).min(1),
  description: text(10_000),
  asset_id: text(300).min(1),
  is_default_image: z.boolean(),
  geolocation: point,
  location_name: text(500),
})

const limit = z.int().min(1).max(200)
const kind = z.enum(GROUP_KINDS)
const ids = z.array(id).max(200)
const phoneNumbers = z.array(text(100)).max(20_000)

const ofGroup = z.object({ group_typed_id: id })
const ofMember = ofGroup.extend({ tolvane_user_typed_id: id })
const ofListings = ofGroup.extend({ product_typed_ids: ids })
const around = z.object({ geo: point, limit, offset })

/** The group as it is by the end of the call. */
const groupReply = async ({ records }: Call, groupId: string) => ({
  group: await records.require('group', groupId),
})

const expelling =
  (expel: (call: Call, group: Group, personId: string) => Promise<unknown>) =>
  async (call: Call, { group_typed_id, tolvane_user_typed_id }: z.infer<typeof ofMember>) => {
    const group = await groupAs('admin', call, group_typed_id)
    await expel(call, group, (await call.records.require('tolvane_user', tolvane_user_typed_id))._id)
    // The invitation link would lead them back in, perhaps under another name.
    if (!group.is_public) await renewLink(call, group._id)
    return groupReply(call, group_typed_id)
  }

export const groupFunctions: Family<GroupFunctions> = {
  'tolvane:create_group': {
    access: 'account',
    args: [
      details.extend({
        is_public: z.boolean(),
        product_typed_id: optional(id),
        draft_id: optional(z.uuid()),
      }),
    ],
    run: createGroup,
  },

  'tolvane:update_group_info': {
    access: 'account',
    args: [details.partial().extend(ofGroup.shape)],
    run: async (call, request) => ({ group: await editGroup(call, request.group_typed_id, request) }),
  },

  'tolvane:reload_group_link': {
    access: 'account',
    args: [ofGroup],
    run: async (call, request) => ({ group: await renewLink(call, request.group_typed_id) }),
  },

  'tolvane:read_group_info': {
    access: 'token',
    repeatable: true,
    args: [z.object({ group_id: id })],
    run: (call, request) => readGroupInfo(call, request.group_id),
  },

  // Web names

  'tolvane_web:query_group_by_web_name': {
    access: 'open',
    repeatable: true,
    args: [z.object({ webName: text(200) })],
    run: async (call, { webName }) => ({ group: await groupOfWebName(call, webName) }),
  },

  'tolvane:update_group_web_name': {
    access: 'account',
    args: [z.object({ group_typeless_id: id, web_name: text(100) })],
    run: (call, request) => renameOnTheWeb(call, request.group_typeless_id, request.web_name),
  },

  'tolvane:requestGroupAlias': {
    access: 'account',
    args: [z.union([id, z.object({ group_id: id })])],
    async run(call, given) {
      const group = await groupAs('admin', call, typeof given === 'string' ? given : given.group_id)
      await giveWebName(call, group, group.name)
    },
  },

  // Coming and going

  'tolvane:join_group_v2': {
    access: 'account',
    args: [
      z.object({
        group_typed_id: id.nullable().default(null),
        group_token: text(200).nullable().default(null),
      }),
    ],
    run: (call, request) => join(call, request.group_typed_id, request.group_token),
  },

  'tolvane:leave_group': {
    access: 'account',
    args: [ofGroup],
    async run(call, { group_typed_id }) {
      await removeMember(call, await call.records.require('group', group_typed_id), call.caller.id)
      return groupReply(call, group_typed_id)
    },
  },

  'tolvane:invite_tolvane_friends_to_group': {
    access: 'account',
    args: [z.object({ group_typeless_id: id, tolvane_user_typeless_ids: ids })],
    async run(call, request) {
      const { group_typeless_id, tolvane_user_typeless_ids } = request
      const added_count = await inviteFriends(call, group_typeless_id, tolvane_user_typeless_ids)
      return { ...(await groupReply(call, group_typeless_id)), added_count }
    },
  },

  'tolvane:groupFilterContacts': {
    access: 'account',
    repeatable: true,
    args: [id, phoneNumbers],
    run: async (call, groupId, numbers) => ({ blacklist: await blacklistAmong(call, groupId, numbers) }),
  },

  'tolvane:inviteUsersToGroupAndSendSMS': {
    access: 'account',
    args: [id, phoneNumbers, z.string()],
    run: inviteBySms,
  },

  'tolvane:query_group_members': {
    access: 'token',
    repeatable: true,
    args: [ofGroup.extend({ limit, offset })],
    async run(call, { group_typed_id, ...paging }) {
      await groupAs('reader', call, group_typed_id)
      const group = reference('group', group_typed_id)
      return { group_tolvane_users: await call.records.find('group_tolvane_user', { group }, paging) }
    },
  },

  'tolvane:remove_member_from_group': { access: 'account', args: [ofMember], run: expelling(removeMember) },
  'tolvane:block_member_from_group': { access: 'account', args: [ofMember], run: expelling(blockMember) },

  'tolvane:unblockUserFromGroup': {
    access: 'account',
    args: [anyId, anyId],
    async run(call, first, second) {
      const isSwapped = isTypedId('tolvane_user', first) || isTypedId('group', second)
      const [groupId, personId] = isSwapped ? [second, first] : [first, second]
      await groupAs('admin', call, typeless(groupId))
      await call.records.deleteWhere('group_blocked_tolvane_user', pair(groupId, personId))
    },
  },

  // Listings

  'tolvane:add_items_to_group': {
    access: 'account',
    args: [ofListings],
    run: async (call, request) => ({
      group: await addListings(call, request.group_typed_id, request.product_typed_ids),
    }),
  },

  'tolvane:add_item_to_groups': {
    access: 'account',
    args: [z.object({ group_typed_ids: ids, product_typed_id: id })],
    async run(call, { group_typed_ids, product_typed_id }) {
      const grous: Group[] = []
      for (const groupId of group_typed_ids) grous.push(await addListings(call, groupId, [product_typed_id]))
      return { grous }
    },
  },

  'tolvane:remove_items_from_group': {
    access: 'account',
    args: [ofListings],
    run: async (call, request) => ({
      group: await removeListings(call, request.group_typed_id, request.product_typed_ids),
    }),
  },

  'tolvane:query_count_of_my_listings_in_group': {
    access: 'token',
    repeatable: true,
    args: [ofGroup],
    run: async (call, request) => ({ count: await countOwnListings(call, request.group_typed_id) }),
  },

  // Lists of groups

  'tolvane:query_my_joined_groups': {
    access: 'token',
    repeatable: true,
    args: [
      z.object({
        last_active_at_in_ms: z.number().min(0).max(1e14),
        limit: limit.or(z.literal(-1)),
        offset,
        is_public: z.boolean().nullable().default(null),
        product_typed_id: id.nullable().default(null),
      }),
    ],
    run: joinedGroups,
  },

  'tolvane:query_popular_groups': { access: 'token', repeatable: true, args: [around], run: popularGroups },

  'tolvane:query_nearby_groups': {
    access: 'token',
    repeatable: true,
    args: [around.extend({ type: kind })],
    run: nearestGroups,
  },

  'tolvane:search_groups': {
    access: 'token',
    repeatable: true,
    args: [around.extend({ keyword: text(500), type: optional(kind.or(z.literal('all'))) })],
    run: nearestGroups,
  },
}
