import type { RecordType } from '../../contract/records'
import { isTeamOf } from '../chats/members'
import { identifier, type Sql, sql } from '../database/sql'
import { acrossBlocksOf } from '../people/people'

export interface ReadRight {
  /** The fields, besides the envelope's, by which a query may filter and sort. */
  by?: string[]
  /** The rows that the person may read: all of them when absent. `asked` holds the fields filtered by. */
  rows?(personId: string, asked: Set<string>): Sql
  /** The rows that anybody may read, even without a token. */
  openRows?: Sql
  /** Must be asked for by id, so that nobody can page through everything. */
  byIdOnly?: true
  unlimited?: true
}

const groupsOf = (personId: string) =>
  sql`select "group" from group_tolvane_user where tolvane_user = ${personId}`

/**
 * On the table `topic`: owner, buyer and, unless a block lies between, extra members and the members of the listing's
 * teams.
 */
const isTopicMember = (personId: string) => sql`(
  ${personId} in (topic.product_owner, topic.product_buyer)
  or (topic._id in (select topic from topic_tolvane_user where tolvane_user = ${personId})
    or topic.product in (select product from product_team
      where "group" in (${groupsOf(personId)}) and ${isTeamOf(sql`topic.product_owner`, sql`topic.product_buyer`)}))
    and not exists ((${acrossBlocksOf([personId])}) intersect select unnest(array[topic.product_owner, topic.product_buyer])))`

const isOneOf =
  (...columns: [string, string]) =>
  (personId: string) =>
    sql`${identifier(columns[0])} = ${personId} or ${identifier(columns[1])} = ${personId}`

const supportOnly: ReadRight = {
  rows: (personId) =>
    sql`exists (select from priv_user where _id = ${personId} and fields->'is_internal_user' = 'true')`,
}

/** What the app may query itself. Of a type that is not listed it gets nothing. */
export const PUBLIC_READ_RIGHTS: Partial<Record<RecordType, ReadRight>> = {
  options: { by: ['key'], openRows: sql`true` },
  category: { by: ['key', 'category_order'], openRows: sql`true` },
  web_item_name: { by: ['assign_name'], openRows: sql`true` },
  // The app opens a profile with the id that it gets, so the names of groups are left out.
  web_root_name: { by: ['assign_name'], openRows: sql`fields->>'entity_type' is distinct from 'group'` },

  product: { byIdOnly: true },
  tolvane_user: { byIdOnly: true },
  group: { byIdOnly: true },

  topic: {
    by: ['product', 'product_owner', 'product_buyer'],
    rows: (personId, asked) =>
      asked.has('_id') || asked.has('product_buyer')
        ? isTopicMember(personId)
        : sql`product_owner = ${personId} and (
            fields->'last_message_id' <> 'null' or exists (select from chat_feed where topic = topic._id))`,
  },
  direct_topic: {
    by: ['left_tolvane_user', 'right_tolvane_user'],
    rows: (personId) =>
      sql`${isOneOf('left_tolvane_user', 'right_tolvane_user')(personId)} or a_user = ${personId}`,
  },
  chat_feed: {
    by: ['tolvane_user', 'group_topic', 'feed_type', 'group'],
    rows: (personId) => sql`tolvane_user = ${personId}`,
  },

  group_tolvane_user: {
    by: ['group', 'tolvane_user'],
    rows: (personId) =>
      sql`"group" in (${groupsOf(personId)}) or "group" in (select _id from "group" where is_public)`,
  },
  group_blocked_tolvane_user: {
    by: ['group', 'tolvane_user'],
    rows: (personId) => sql`"group" in (${groupsOf(personId)} and fields->>'role' = 'admin')`,
  },

  blocked_user: { by: ['block_by', 'block_user'], rows: isOneOf('block_by', 'block_user'), unlimited: true },
  search_alert: { by: ['owner', 'a_owner', 'enabled'], rows: isOneOf('owner', 'a_owner') },

  flaggedUser: supportOnly,
  flaggedProduct: supportOnly,
  help_grow_tolvane: supportOnly,
  nps_survey: supportOnly,
}

export const PRIVATE_READ_RIGHTS: Partial<Record<RecordType, ReadRight>> = {
  priv_user: { rows: (personId) => sql`_id = ${personId}` },
}
