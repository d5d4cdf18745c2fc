import type { RecordOf } from '../records'
import type { LatLng, NoReply, TypedId } from '../values'
import type { Paging } from '../wire/arguments'
import type { Group } from './groupRecords'

export type GroupKind = NonNullable<Group['group_type']>

export type GroupDetails = {
  name: string
  description: string
  /** The name of an uploaded picture. */
  asset_id: string
  is_default_image: boolean
  geolocation: LatLng
  location_name: string
}

export type GroupList = {
  groups: RecordOf<'group'>[]
  /** Those of `groups` in which the caller is a member. The app takes all others for not joined. */
  joined_group_typed_ids: TypedId<'group'>[]
}

type OfGroup = { group_typed_id: TypedId<'group'> }
type OneGroup = { group: RecordOf<'group'> }
type Around = Paging & { geo: LatLng }
type ChangeListings = (request: OfGroup & { product_typed_ids: readonly TypedId<'product'>[] }) => OneGroup
type ExpelMember = (request: OfGroup & { tolvane_user_typed_id: TypedId<'tolvane_user'> }) => OneGroup

export interface GroupFunctions {
  /**
   * A listing is put into a public group and shared with a private one as its team. `draft_id` becomes the group's id:
   * to found it again changes that group and makes no second.
   */
  'tolvane:create_group': (
    group: GroupDetails & {
      is_public: boolean
      product_typed_id?: TypedId<'product'> | null
      draft_id?: string
    },
  ) => {
    created_group: RecordOf<'group'>
    created_group_chat_feed: RecordOf<'chat_feed'>
  }
  /** A token joins any group, an id alone only a public one. */
  'tolvane:join_group_v2': (request: {
    group_typed_id: TypedId<'group'> | null
    group_token: string | null
  }) => OneGroup & { group_tolvane_user: RecordOf<'group_tolvane_user'> }
  'tolvane:leave_group': (request: OfGroup) => OneGroup
  /** Only the keys sent are changed; the empty text is a value. */
  'tolvane:update_group_info': (changes: OfGroup & Partial<GroupDetails>) => OneGroup
  /** The old link and token die. */
  'tolvane:reload_group_link': (request: OfGroup) => OneGroup
  /** The people become members at once. */
  'tolvane:invite_tolvane_friends_to_group': (request: {
    group_typeless_id: string
    tolvane_user_typeless_ids: readonly string[]
  }) => OneGroup & { added_count: number }
  /** Oldest member first. */
  'tolvane:query_group_members': (request: OfGroup & Paging) => {
    group_tolvane_users: RecordOf<'group_tolvane_user'>[]
  }
  'tolvane:add_items_to_group': ChangeListings
  /** The reply's key is spelt so. */
  'tolvane:add_item_to_groups': (request: {
    group_typed_ids: readonly TypedId<'group'>[]
    product_typed_id: TypedId<'product'>
  }) => {
    grous: RecordOf<'group'>[]
  }
  'tolvane:remove_items_from_group': ChangeListings
  'tolvane:block_member_from_group': ExpelMember
  'tolvane:remove_member_from_group': ExpelMember
  /** Typed ids may come in either order. */
  'tolvane:unblockUserFromGroup': (groupId: string, userId: string) => NoReply
  'tolvane:query_count_of_my_listings_in_group': (request: OfGroup) => { count: number }
  /** Latest activity first. Later pages go by the time alone; a limit of -1 means all. */
  'tolvane:query_my_joined_groups': (
    request: Paging & {
      last_active_at_in_ms: number
      is_public: boolean | null
      product_typed_id: TypedId<'product'> | null
    },
  ) => GroupList & { team_added_group_typed_ids?: TypedId<'group'>[] }
  'tolvane:query_popular_groups': (request: Around) => GroupList
  'tolvane:query_nearby_groups': (request: Around & { type: GroupKind }) => GroupList
  'tolvane:search_groups': (request: Around & { keyword: string; type?: GroupKind | 'all' }) => GroupList
  /** The join token comes with public groups and for members. */
  'tolvane_web:query_group_by_web_name': (request: { webName: string }) => OneGroup
  /** `assign_name` is the web name, or empty. */
  'tolvane:read_group_info': (request: { group_id: string }) => {
    member_count: number
    thumb_up_count: number
    assign_name: string
  }
  'tolvane:update_group_web_name': (request: { group_typeless_id: string; web_name: string }) => {
    web_name_id: string
    assign_name: string
  }
  /** Gives the group a web name made from its name. */
  'tolvane:requestGroupAlias': (group: string | { group_id: string }) => NoReply
  /** The numbers not to invite, in exactly the spelling sent. */
  'tolvane:groupFilterContacts': (groupId: string, phoneNumbers: readonly string[]) => { blacklist: string[] }
  /** The SMS carries the group's own link, whatever `link` says. */
  'tolvane:inviteUsersToGroupAndSendSMS': (
    groupId: string,
    phoneNumbers: readonly string[],
    link: string,
  ) => NoReply
}
