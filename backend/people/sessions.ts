import type { LoginReply } from '../../contract/people/account'
import type { ActiveState } from '../../contract/people/peopleRecords'
import { broadcast } from '../channels/broadcast'
import type { Context, Services } from '../context'
import { type Sql, sql } from '../database/sql'
import { anonymousUserGone, type Refusal, tokenNotAccepted } from '../refusals'
import { digestOf, randomToken } from '../secrets'
import { markSeen, ownRecords } from './people'

/** In development the stand-in and the outbox open any account, so its sessions count nowhere else. */
export const sessionOrigin = 'alter table session add of_development boolean not null default true'

export const sessionUse = 'alter table session add column used_at timestamptz not null default now()'

/** How long a session lasts without use, so that a lost phone is logged out in the end. */
export const UNUSED_LIFE = '90 days'

/** In the session of a visitor: the session that began when this visitor logged in. */
export const followingSession = 'alter table session add followed_by text'

/** The person of an access token. */
export interface Caller {
  /** Typeless. */
  id: string
  isAnonymous: boolean
  state: ActiveState
  /** The digest of the token. */
  session: string
}

/** The reply of a function that logs the person in. The new token is stored as a digest only. */
export async function openSession(
  context: Context,
  personId: string,
  {
    follows,
    ...flags
  }: Partial<Omit<LoginReply, 'auth_response' | 'tolvane_user' | 'priv_user'>> & { follows?: string } = {},
): Promise<Required<Pick<LoginReply, 'auth_response'>> & LoginReply> {
  const token = randomToken()
  await context.query(sql`
    insert into session (digest, person_id, of_development)
    values (${digestOf(token)}, ${personId}, ${context.settings.development})`)
  if (follows)
    await context.query(sql`update session set followed_by = ${digestOf(token)} where digest = ${follows}`)
  return {
    ...(await ownRecords(context, personId)),
    auth_response: { access_token: token, user_id: personId },
    is_new_user: false,
    requested_reactivation: false,
    reactivate_successful: false,
    reactivate_confirmation_sent: false,
    ...flags,
  }
}

export const hasJustLoggedIn = async ({ query }: Context, personId: string) =>
  (
    await query(
      sql`select from session where person_id = ${personId} and created_at > now() - interval '1 hour'`,
    )
  ).length > 0

/** Ends sessions, forgets their devices and closes their event connections. */
async function endSessionsWhere(context: Context, condition: Sql) {
  const ended = await context.query<{ digest: string }>(
    sql`delete from session where ${condition} returning digest`,
  )
  if (ended.length > 0)
    await broadcast(context, { kind: 'ended', sessions: ended.map(({ digest }) => digest) })
}

/** Closes the person's event connections. The sessions go on. */
export async function dropConnectionsOf(context: Context, personId: string) {
  const sessions = await context.query<{ digest: string }>(
    sql`select digest from session where person_id = ${personId}`,
  )
  await broadcast(context, { kind: 'ended', sessions: sessions.map(({ digest }) => digest) })
}

export const endSession = (context: Context, session: string) =>
  endSessionsWhere(context, sql`digest = ${session}`)

export const endSessionsOf = (context: Context, personId: string, { except }: { except?: string } = {}) =>
  endSessionsWhere(context, sql`person_id = ${personId} and digest is distinct from ${except}`)

export const endUnusedSessions = (context: Context) =>
  endSessionsWhere(context, sql`used_at < now() - ${UNUSED_LIFE}::text::interval`)

interface SessionRow {
  id: string
  state: ActiveState | null
  is_anonymous: boolean
  is_snoozed: boolean
  is_stamp_due: boolean
  is_use_due: boolean
}

/** Whose token this is, or why it is nobody's. The person counts as seen. */
export async function identify(services: Services, token: string | undefined): Promise<Caller | Refusal> {
  if (!token) return tokenNotAccepted()
  const session = digestOf(token)
  const [row] = await services.database.query<SessionRow>(
    sql`
    select session.person_id as id, priv_user.active_state as state, tolvane_user.is_anonymous,
      tolvane_user.fields->'is_snoozed' = 'true' as is_snoozed,
      person.last_seen_at < now() - interval '10 seconds' as is_stamp_due,
      session.used_at < now() - interval '1 day' as is_use_due
    from session
    left join person on person.id = session.person_id
    left join priv_user on priv_user._id = session.person_id
    left join tolvane_user on tolvane_user._id = session.person_id
    where digest = ${session} and (${services.settings.development} or not of_development)`.prepared(),
  )
  if (!row) return tokenNotAccepted()
  // Accounts are closed, never deleted; only an anonymous person can be gone.
  if (!row.state) return anonymousUserGone()

  // Nobody waits for these, and on a full disk they fail.
  if (row.is_stamp_due)
    services.inBackground('Noting who was seen', () => markSeen(services.database, [row.id]))
  if (row.is_use_due)
    services.inBackground('Noting a session', () =>
      services.database.query(sql`update session set used_at = now() where digest = ${session}`),
    )
  if (row.is_snoozed) {
    await services.transaction(({ records }) =>
      records.update({ recordType: 'tolvane_user', _id: row.id }, { is_snoozed: false }),
    )
  }
  return { id: row.id, isAnonymous: row.is_anonymous, state: row.state, session }
}
