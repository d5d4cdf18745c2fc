import { type Sql, sql } from '../database/sql'

/** Whether a person may stand in a list for this viewer: an active account, and no block between the two. */
export const isListedFor = (viewerId: string, personId: Sql) =>
  sql`exists (select from priv_user listed where listed._id = ${personId}
      and listed.active_state = 'active' and listed.fields->'is_anonymous' = 'false')
    and not exists (select from blocked_user where block_by = ${viewerId} and block_user = ${personId})
    and not exists (select from blocked_user where block_user = ${viewerId} and block_by = ${personId})`

/** On the table `mutual_aid`: the person's offer of help, unless support has taken it down. */
export const isOfferOf = (personId: string) =>
  sql`owner = ${personId} and fields->'disabled' is distinct from 'true'`
