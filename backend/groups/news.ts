import type { RecordOf } from '../../contract/records'
import type { GroupChange } from '../../contract/wire/channels'
import { broadcast } from '../channels/broadcast'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { present } from '../records/present'

/** Tells all members on their own channels, in one broadcast however many they are. */
export async function tellMembers(context: Context, group: RecordOf<'group'>, change: GroupChange) {
  const members = await context.query<{ id: string; channel: string }>(sql`
    select _id as id, fields->>'pubsub_channel' as channel from priv_user
    where _id in (select tolvane_user from group_tolvane_user where "group" = ${group._id})`)
  if (!members[0]) return
  await broadcast(context, {
    kind: 'payload',
    channels: members.map(({ channel }) => channel),
    payload: {
      action: 'action_group_changed',
      // All members see a group alike, and the person in `change` as anybody does.
      group: await present(context, members[0].id, group),
      change: await present(context, undefined, change),
    },
  })
}
