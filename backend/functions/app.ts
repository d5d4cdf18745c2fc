import { z } from 'zod'
import { type AppFunctions, GEO_SOURCES, OPERATING_SYSTEMS } from '../../contract/app'
import { hasConnection } from '../channels/presence'
import { json, sql } from '../database/sql'
import { markSeen, movePerson } from '../people/people'
import { notFound } from '../refusals'
import { id, point, text } from './checks'
import type { Family } from './family'

export const appFunctions: Family<AppFunctions> = {
  'tolvane:isVersionSupport_v2': {
    access: 'open',
    args: [z.enum(OPERATING_SYSTEMS), text(100)],
    run: () => ({
      is_supported: true,
      is_purchase_flow_supported: true,
      is_anonymous_user_chat_supported: true,
      is_mutual_aid_active: true,
      is_nhs_banner_active: false,
    }),
  },

  'tolvane:getServerTimeInSec': {
    access: 'open',
    args: [],
    run: () => ({ message: 'OK', server_time: Math.floor(Date.now() / 1000) }),
  },

  'tolvane:online_ping': {
    access: 'token',
    args: [],
    run: (call) => markSeen(call, [call.caller.id]),
  },

  'tolvane:incrementRejectPushCount': {
    access: 'token',
    args: [],
    async run({ query, caller }) {
      await query(
        sql`update person set rejected_push_count = rejected_push_count + 1 where id = ${caller.id}`,
      )
    },
  },

  'tolvane:sync_device_settings': {
    access: 'token',
    args: [
      z.object({
        timezone_offset: z.int().min(-1440).max(1440),
        preferred_languages: z.array(text(50)).max(100),
        app_version: text(100),
        geo: point.optional(),
        geo_source: z.enum(GEO_SOURCES).optional(),
      }),
    ],
    async run(call, { timezone_offset, preferred_languages, app_version, geo, geo_source }) {
      const { query, records, caller } = call
      await query(sql`
        update person set timezone_offset = ${timezone_offset}, app_version = ${app_version},
          preferred_languages = ${json(preferred_languages)}
        where id = ${caller.id}`)
      if (caller.isAnonymous)
        await records.update({ recordType: 'a_user', _id: caller.id }, { timezone_offset })
      if (!geo) return
      await movePerson(call, caller.id, geo)
      const user = await records.require('tolvane_user', caller.id)
      if (geo_source === 'device' && !user.location_verified)
        await records.update(user, { location_verified: true })
    },
  },

  'tolvane:get_user_last_active_diff': {
    access: 'token',
    args: [id],
    async run({ query }, userId) {
      const [seen] = await query<{ seconds: number }>(sql`
        select case when ${hasConnection(sql`person.id`)} then 0
          else greatest(0, floor(extract(epoch from now() - last_seen_at)))::integer end as seconds
        from person where id = ${userId}`)
      if (!seen) throw notFound()
      return { message: 'OK', last_active_diff: seen.seconds }
    },
  },

  'tolvane:queryUsersByIds': {
    access: 'token',
    args: [z.object({ tolvaneUserTypedIds: z.array(id).max(1000) })],
    run: async ({ records }, { tolvaneUserTypedIds }) => ({
      tolvane_users: await records.getMany('tolvane_user', tolvaneUserTypedIds),
    }),
  },
}
