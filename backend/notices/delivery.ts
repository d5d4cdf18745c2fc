import type { Context, Services } from '../context'
import { json, sql } from '../database/sql'
import { logFailure } from '../log'
import type { Settings } from '../settings'

const WEBHOOK_TIMEOUT_MS = 15_000
const AT_ONCE = 20

export type LetterKind = 'mail' | 'sms'

export interface Letter {
  to: string
  subject: string
  text: string
}

/** Mails and SMS on their way. A row may hold a code or a link, so it goes as soon as it is delivered. */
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

/** Kept with the commit, and tried until the webhook takes it. */
export async function postLetter({ query, afterCommit }: Context, kind: LetterKind, letter: Letter) {
  await query(sql`insert into letter (kind, content) values (${kind}, ${json(letter)})`)
  afterCommit(deliverLetters)
}

/** A letter is put off while it is tried, so no other process takes it, and one whose process dies comes due again. */
export async function deliverLetters({ database, settings }: Services) {
  const due = await database.query<{ id: string; kind: LetterKind; content: Letter }>(sql`
    update letter set tries = tries + 1, due_at = now() + interval '1 minute'
    where id in (select id from letter where due_at <= now() order by due_at limit ${AT_ONCE} for update skip locked)
    returning id, kind, content`)

  await Promise.all(
    due.map(async ({ id, kind, content }) => {
      try {
        const { ok, status } = await fetch(webhookOf(settings, kind) ?? '', {
          method: 'POST',
          headers: { 'Content-Type': 'application/json', 'Idempotency-Key': id },
          body: JSON.stringify(content),
          signal: AbortSignal.timeout(WEBHOOK_TIMEOUT_MS),
        })
        if (!ok) throw new Error(`The webhook answered ${status}`)
        await database.query(sql`delete from letter where id = ${id}`)
      } catch (error) {
        logFailure(`Delivering a ${kind}`, error)
        await database.query(
          sql`update letter set due_at = now() + interval '1 second' * 2 ^ least(tries, 11) where id = ${id}`,
        )
      }
    }),
  )
}
