import type { Context } from '../context'
import type { Queries } from '../database/database'
import { allOf, sql } from '../database/sql'
import { tellThePerson } from '../refusals'

const WEBHOOK_TIMEOUT_MS = 15_000

export interface OutboxEntry {
  kind: 'mail' | 'sms' | 'push'
  /** An e-mail address, a phone number, or the id of the person who gets a push. */
  receiver: string
  subject: string
  text: string
}

export async function writeToOutbox({ query }: Queries, { kind, receiver, subject, text }: OutboxEntry) {
  await query(
    sql`insert into outbox (kind, receiver, subject, text) values (${kind}, ${receiver}, ${subject}, ${text})`,
  )
}

/** Newest first. */
export const readOutbox = ({ query }: Queries, receiver?: string) =>
  query<OutboxEntry & { created_at: Date }>(sql`
    select kind, receiver, subject, text, created_at from outbox
    where ${allOf([!!receiver && sql`strpos(lower(receiver), lower(${receiver})) > 0`])}
    order by id desc limit 100`)

async function send(context: Context, entry: OutboxEntry, webhookUrl: string | undefined, what: string) {
  if (context.settings.development) return writeToOutbox(context, entry)
  if (!webhookUrl) throw tellThePerson(`This server is not set up to send ${what}.`)
  context.afterCommit(async () => {
    const { ok, status } = await fetch(webhookUrl, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ to: entry.receiver, subject: entry.subject, text: entry.text }),
      signal: AbortSignal.timeout(WEBHOOK_TIMEOUT_MS),
    })
    if (!ok) throw new Error(`The webhook for ${what} answered ${status}`)
  })
}

/** Where it cannot be sent the call is refused; ask this first when the mail is a mere side effect. */
export const canSendMail = ({ settings }: Context) => settings.development || !!settings.mailWebhookUrl

/** Plain text, so that nothing people typed can become markup. It leaves only if the call commits. */
export const sendMail = (
  context: Context,
  { to, subject, text }: { to: string; subject: string; text: string },
) => send(context, { kind: 'mail', receiver: to, subject, text }, context.settings.mailWebhookUrl, 'e-mails')

export const sendSms = (context: Context, { to, text }: { to: string; text: string }) =>
  send(
    context,
    { kind: 'sms', receiver: to, subject: '', text },
    context.settings.smsWebhookUrl,
    'text messages',
  )
