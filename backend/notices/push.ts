import { z } from 'zod'
import type { NotificationSwitch } from '../../contract/people/peopleRecords'
import type { RecordOf } from '../../contract/records'
import { typeless } from '../../contract/values'
import {
  EVENTS_TOKEN_PREFIX,
  FIREBASE_TOKEN_PREFIX,
  type NotificationData,
} from '../../contract/wire/channels'
import { isFirstIn, spendOwnIfLeft } from '../api/allowances'
import type { Call } from '../api/call'
import { assetUrl } from '../assets/assets'
import { broadcast } from '../channels/broadcast'
import type { Context } from '../context'
import type { Queries } from '../database/database'
import { sql } from '../database/sql'
import { blockBetween } from '../people/people'
import { isReachableBrowser, subscriptionOf } from './browsers'
import { postPushes } from './delivery'
import { nameOf } from './quoting'

export const deviceToken = z
  .string()
  .max(4000)
  .refine(
    (token) =>
      [EVENTS_TOKEN_PREFIX, FIREBASE_TOKEN_PREFIX].some((prefix) => token.startsWith(prefix)) ||
      subscriptionOf(token),
    'Expected a device token',
  )

/** A device's own address serves whoever logged in there last. A session that has just ended gets none. */
export async function registerDevice(
  { query }: Queries,
  session: string,
  device: { token: string; platform: string },
) {
  const { token, platform } = device
  if (!token.startsWith(EVENTS_TOKEN_PREFIX)) await query(sql`delete from push_device where token = ${token}`)
  await query(sql`
    insert into push_device select digest, ${token}, ${platform} from session where digest = ${session}
    on conflict (session_digest) do update set token = excluded.token, platform = excluded.platform`)
}

export async function unregisterDevice({ query }: Queries, session: string) {
  await query(sql`delete from push_device where session_digest = ${session}`)
}

export interface Receivers {
  to: string | readonly string[]
  /** The person whose doing the push tells of. They do not get it, nor does anybody with a block between the two. */
  from?: string
  /** The receiver's switch that turns it off. */
  unless?: NotificationSwitch
  /** Who misses the end of a deal may travel in vain: it passes blocks and switches, and reaches all but closed accounts. */
  isEnding?: boolean
  /** Who misses it may lose money. It goes where `isEnding` does, and by SMS too. */
  isVital?: boolean
  /** Somebody may be waiting for them at a meeting, so it also reaches paused accounts. */
  isAwaited?: boolean
}

export type Push = Receivers & { data: NotificationData }

type Deed = Receivers & Omit<NotificationData, 'tolvane_message_ios'> & { did: string }

/** The part of a push that shows a person and leads to them. */
export const aboutPerson = (settings: Context['settings'], person: RecordOf<'tolvane_user'>) => ({
  sender_image_url: person.profilePic ? assetUrl(settings, person.profilePic.name) : undefined,
  tolvane_tolvane_user_id: person._id,
  tolvane_tolvane_user_is_anonymous: person.is_anonymous,
})

/**
 * Tells somebody what the caller `did`. If the caller takes it back and does it again, that is news only once a day.
 */
export async function tellOfCaller(call: Call, { to, unless, did, ...deed }: Deed) {
  const { caller, settings, records } = call
  if (!(await isFirstIn(call, [caller.id, to, ...Object.values(deed)].join(' '), '1 day'))) return
  if (!(await spendOwnIfLeft(call, 'pushesToStrangers', caller.id))) return
  const person = await records.require('tolvane_user', caller.id)
  const data = { ...deed, tolvane_message_ios: `${nameOf(person)} ${did}`, ...aboutPerson(settings, person) }
  await sendPush(call, { to, from: caller.id, unless, data })
}

const ACTIVE = sql`active_state = 'active'`
const ACTIVE_OR_PAUSED = sql`active_state in ('active', 'deactivated')`

/** A condition on the table `priv_user`: active, not the author, and with no block between the two. */
export function mayHearOf(authorId?: string, isThere = ACTIVE) {
  const author = sql`${typeless(authorId)}`
  return sql`${isThere} and priv_user._id is distinct from ${author}
    and not ${blockBetween(author, sql`priv_user._id`)}`
}

/** A condition on the table `priv_user`. The switches of an anonymous person stand in their `a_user`. */
export function mayBeTold({ to, from, unless, isEnding, isVital, isAwaited }: Receivers) {
  const isReceiver = sql`priv_user._id = any(${[to].flat().map((id) => typeless(id))})`
  // The deals of suspended people end too.
  if (isEnding || isVital) return sql`${isReceiver} and active_state <> 'closed'`
  return sql`${isReceiver} and ${mayHearOf(from, isAwaited ? ACTIVE_OR_PAUSED : ACTIVE)}
    and coalesce((select fields->${unless}::text from a_user where _id = priv_user._id),
      priv_user.fields->${unless}::text) is distinct from 'false'`
}

/**
 * Pushes to every registered device of these people, once the call commits. It takes the same statements however many
 * they are. Returns the devices' tokens, each as often as somebody is logged in on that device.
 */
export async function sendPush(context: Context, { data, ...receivers }: Push): Promise<string[]> {
  const { query, settings } = context
  const notification = { alert: data.tolvane_message_ios, data }
  const devices = await query<{ session: string; token: string }>(
    sql`
    with told as (select _id from priv_user where ${mayBeTold(receivers)}),
      noted as (insert into outbox (kind, receiver, subject, text)
        select 'push', _id, ${data.tolvane_notification_type}, ${notification.alert} from told
        where ${settings.development})
    select digest as session, token
    from told join session on person_id = _id join push_device on digest = session_digest`.prepared(),
  )
  const connected: string[] = []
  const others: string[] = []
  for (const { session, token } of devices) {
    const isPhone = settings.firebase && token.startsWith(FIREBASE_TOKEN_PREFIX)
    // In development nothing leaves the machine, except through a provider that is set up.
    const isBrowser = !settings.development && isReachableBrowser(token)
    ;(isPhone || isBrowser ? others : connected).push(session)
  }
  const letters = others.length > 0 ? await postPushes(context, others, notification) : {}
  const sessions = [...connected, ...Object.keys(letters)]
  if (sessions.length > 0) await broadcast(context, { kind: 'notification', sessions, notification, letters })
  return devices.map(({ token }) => token)
}
