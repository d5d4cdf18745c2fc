import { FIREBASE_TOKEN_PREFIX, type PushNotification } from '../../contract/wire/channels'
import { hasConnection } from '../channels/presence'
import type { Context, Services } from '../context'
import type { Queries } from '../database/database'
import { json, sql } from '../database/sql'
import { BadAnswer, logFailure } from '../log'
import type { Settings } from '../settings'
import { type DevicePush, pushToDevice } from './devices'

const WEBHOOK_TIMEOUT_MS = 15_000
const AT_ONCE = 100
const CONFIRMATION_TIME = '10 seconds'

export const CODE_LIFE = '10 minutes'

/** A condition on the table `phone_code`. */
export const CODE_WORKS = sql`tries_left > 0 and created_at > now() - ${CODE_LIFE}::text::interval`

export type LetterKind = 'mail' | 'sms'

export interface Letter {
  to: string
  subject: string
  text: string
  /** The id of the code in the text, if there is one. The letter is not sent any more once that code has ended. */
  codeId?: string
}

/**
 * Mails, SMS and pushes on their way. A row may hold a code or a link, so it is deleted as soon as it has been
 * delivered.
 */
export const letterTable = `
  create table letter (
    id uuid primary key default gen_random_uuid(),
    kind text not null,
    content jsonb not null,
    tries integer not null default 0,
    due_at timestamptz not null default now(),
    created_at timestamptz not null default now()
  );
  create index on letter (due_at)`

export const webhookOf = (settings: Settings, kind: LetterKind) =>
  kind === 'mail' ? settings.mailWebhookUrl : settings.smsWebhookUrl

/** Keeps a letter once the transaction commits, and sends it until the webhook takes it. */
export async function postLetter({ query, afterCommit }: Context, kind: LetterKind, letter: Letter) {
  await query(sql`insert into letter (kind, content) values (${kind}, ${json(letter)})`)
  afterCommit(deliverLetters)
}

/**
 * A phone that seems to be connected has a moment to confirm that it got the push there; only if it does not, Firebase
 * brings it. A browser confirms even for a page that it has frozen, so its push leaves at once. Returns the letters that
 * a confirmation takes back, by session.
 */
export async function postPushes(
  { query, afterCommit }: Context,
  sessions: readonly string[],
  notification: PushNotification,
): Promise<Record<string, string>> {
  const letters = await query<{ id: string; session: string; waits: boolean }>(sql`
    insert into letter (kind, content, due_at)
    select 'push', jsonb_build_object('session', digest, 'notification', ${json(notification)}),
      now() + case when starts_with(token, ${FIREBASE_TOKEN_PREFIX}) and ${hasConnection(sql`session.person_id`)}
        then ${CONFIRMATION_TIME}::interval else '0' end
    from session join push_device on digest = session_digest where digest = any(${sessions})
    returning id, content->>'session' as session, due_at > now() as waits`)
  afterCommit(deliverLetters)
  return Object.fromEntries(letters.flatMap(({ id, session, waits }) => (waits ? [[session, id]] : [])))
}

export async function takeBackLetter({ query }: Queries, id: string) {
  await query(sql`delete from letter where id = ${id}`)
}

async function postToWebhook(
  { settings }: Services,
  kind: LetterKind,
  id: string,
  { to, subject, text }: Letter,
) {
  const { ok, status } = await fetch(webhookOf(settings, kind) ?? '', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', 'Idempotency-Key': id },
    body: JSON.stringify({ to, subject, text }),
    signal: AbortSignal.timeout(WEBHOOK_TIMEOUT_MS),
  })
  if (!ok) throw new BadAnswer(kind === 'mail' ? 'MAIL_WEBHOOK_URL' : 'SMS_WEBHOOK_URL', status)
}

type Due = { id: string } & ({ kind: LetterKind; content: Letter } | { kind: 'push'; content: DevicePush })

/**
 * A letter is put off while it is tried, so no other process takes it, and one whose process dies comes due again. New pushes
 * come after new mails and SMS: they are many, and no login or deal hangs on them alone.
 */
export async function deliverLetters(services: Services) {
  const { database, settings } = services
  const kinds = settings.development ? (settings.firebase ? ['push'] : []) : ['push', 'mail', 'sms']
  if (kinds.length === 0) return
  const due = await database.query<Due>(sql`
    update letter set tries = tries + 1, due_at = now() + interval '1 minute'
    where id in (select id from letter where due_at <= now() and kind = any(${kinds})
        and (content->'codeId' is null or content->>'codeId' in (select id from phone_code where ${CODE_WORKS}))
      order by tries, kind = 'push', due_at limit ${AT_ONCE} for update skip locked)
    returning id, kind, content`)

  await Promise.all(
    due.map(async ({ id, kind, content }) => {
      try {
        if (kind === 'push') await pushToDevice(services, id, content)
        else await postToWebhook(services, kind, id, content)
        await takeBackLetter(database, id)
      } catch (error) {
        logFailure(`Delivering a ${kind}`, error)
        await database.query(
          sql`update letter set due_at = now() + interval '1 second' * 2 ^ least(tries, 11) where id = ${id}`,
        )
      }
    }),
  )
}
