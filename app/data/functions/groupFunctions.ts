import type { ReplyOf } from '../../../contract/functions'
import type { GroupDetails, GroupList } from '../../../contract/groups/groups'
import { type TypedId, typeless } from '../../../contract/values'
import type { Paging } from '../../../contract/wire/arguments'
import type { AsyncThunk } from '../../store/action'
import { backendClient } from '../road/backendClient'
import {
  type CamelKeys,
  callFunction,
  camelKeys,
  passing,
  QUIETLY,
  quietly,
  renaming,
  shaped,
} from './functionWrappers'

export const createGroup = shaped(renaming('tolvane:create_group'), camelKeys)

export const joinGroup = shaped(
  ({
    groupTypedId = null,
    groupToken = null,
  }: {
    groupTypedId?: TypedId<'group'> | null
    groupToken?: string | null
  } = {}) => callFunction('tolvane:join_group_v2', { group_typed_id: groupTypedId, group_token: groupToken }),
  camelKeys,
)

export const leaveGroup = (groupTypedId: TypedId<'group'>) =>
  callFunction('tolvane:leave_group', { group_typed_id: groupTypedId })

type GroupChanges = { [Key in keyof CamelKeys<GroupDetails>]?: CamelKeys<GroupDetails>[Key] | null }

/** What is null or unset stays as it is. An empty text is a change, except as the picture. */
export const updateGroupInfo = (changes: GroupChanges & { groupTypedId: TypedId<'group'> }) =>
  quietly('tolvane:update_group_info')({
    group_typed_id: changes.groupTypedId,
    name: changes.name ?? undefined,
    description: changes.description ?? undefined,
    asset_id: changes.assetId || undefined,
    is_default_image: changes.isDefaultImage ?? undefined,
    geolocation: changes.geolocation ?? undefined,
    location_name: changes.locationName ?? undefined,
  })

export const reloadGroupLink = (groupTypedId: TypedId<'group'>) =>
  callFunction('tolvane:reload_group_link', { group_typed_id: groupTypedId })

export const updateGroupWebName = renaming('tolvane:update_group_web_name')
export const requestGroupAlias = passing('tolvane:requestGroupAlias')
export const fetchGroupInfo = (groupId: string) => quietly('tolvane:read_group_info')({ group_id: groupId })

/** Goes around the request road: one attempt, no alert. */
export const getGroupByWebName =
  (webName: string): AsyncThunk<ReplyOf<'tolvane_web:query_group_by_web_name'>> =>
  () =>
    backendClient.lambda('tolvane_web:query_group_by_web_name', [{ webName }])

// Members

export const queryGroupMembers = shaped(renaming('tolvane:query_group_members', QUIETLY), camelKeys)

export const inviteTolvaneFriendsToGroup = (
  groupTypedId: TypedId<'group'>,
  userTypedIds: readonly TypedId<'tolvane_user'>[],
) =>
  callFunction('tolvane:invite_tolvane_friends_to_group', {
    group_typeless_id: typeless(groupTypedId),
    tolvane_user_typeless_ids: userTypedIds.map((id) => typeless(id)),
  })

export const filterGroupContacts = passing('tolvane:groupFilterContacts')
export const inviteUsersToGroupAndSendSMS = passing('tolvane:inviteUsersToGroupAndSendSMS')

const expelling =
  (name: 'tolvane:block_member_from_group' | 'tolvane:remove_member_from_group') =>
  (groupTypedId: TypedId<'group'>, userTypedId: TypedId<'tolvane_user'>) =>
    callFunction(name, { group_typed_id: groupTypedId, tolvane_user_typed_id: userTypedId })

export const blockUserFromGroup = expelling('tolvane:block_member_from_group')
export const removeMemberFromGroup = expelling('tolvane:remove_member_from_group')
export const unblockUserFromGroup = passing('tolvane:unblockUserFromGroup')

// Listings

export const addItemsToGroup = renaming('tolvane:add_items_to_group')
export const addItemToGroups = shaped(renaming('tolvane:add_item_to_groups'), ({ grous }) => ({
  groups: grous,
}))
export const removeItemsFromGroup = renaming('tolvane:remove_items_from_group')

export const queryCountOfListingsInGroup = shaped(
  (groupTypedId: TypedId<'group'>) =>
    quietly('tolvane:query_count_of_my_listings_in_group')({ group_typed_id: groupTypedId }),
  (reply) => reply.count,
)

// Lists of groups

const groupList = <Reply extends GroupList>({ joined_group_typed_ids, ...rest }: Reply) => ({
  ...rest,
  joinedGroupTypedIds: joined_group_typed_ids,
})

export const queryMyJoinedGroups = shaped(
  (
    request: Paging & {
      lastActiveAt: Date
      isPublic?: boolean | null
      productTypedId?: TypedId<'product'> | null
    },
  ) =>
    quietly('tolvane:query_my_joined_groups')({
      last_active_at_in_ms: request.lastActiveAt.getTime(),
      limit: request.limit,
      offset: request.offset,
      is_public: request.isPublic ?? null,
      product_typed_id: request.productTypedId ?? null,
    }),
  groupList,
)

export const queryPopularGroups = shaped(quietly('tolvane:query_popular_groups'), groupList)
export const queryNearbyGroups = shaped(quietly('tolvane:query_nearby_groups'), groupList)
export const searchGroups = shaped(quietly('tolvane:search_groups'), groupList)
