import { parsePhoneNumberFromString } from 'libphonenumber-js/min'
import { plainLine } from '../../contract/plainWords'
import { ALLOWANCES, type SmsKind, spendSmsOfServer } from '../api/allowances'
import type { Context } from '../context'
import type { Queries } from '../database/database'
import { allOf, sql } from '../database/sql'
import { tellThePerson } from '../refusals'
import { type Letter, type LetterKind, postLetter, webhookOf } from './delivery'

export interface OutboxEntry {
  kind: 'mail' | 'sms' | 'push'
  /** An e-mail address, a phone number, or the id of the person who gets a push. */
  receiver: string
  subject: string
  text: string
}

async function writeToOutbox({ query }: Queries, { kind, receiver, subject, text }: OutboxEntry) {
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

async function send(context: Context, kind: LetterKind, letter: Letter) {
  if (context.settings.development) return writeToOutbox(context, { ...letter, kind, receiver: letter.to })
  if (!webhookOf(context.settings, kind))
    throw tellThePerson(`This server is not set up to send ${kind === 'mail' ? 'e-mails' : 'text messages'}.`)
  await postLetter(context, kind, letter)
}

/**
 * Most mailboxes take whatever is sent to "name+anything", and some ignore dots. All of that counts as one, which no address
 * is called.
 */
export const mailboxOf = (address: string) =>
  address
    .toLowerCase()
    .replace(/\.(?=.*@)/g, '')
    .replace(/(\+.*)?@/, '+@')

/**
 * `sendMail` refuses the call on a server that cannot send mails. Ask this first when the mail is only a side effect.
 */
export const canSendMail = ({ settings }: Context) => settings.development || !!settings.mailWebhookUrl

export const canSendSms = ({ settings }: Context) => settings.development || !!settings.smsWebhookUrl

/** Plain text, so that nothing people typed can become markup. It leaves only if the call commits. */
export const sendMail = (context: Context, mail: Letter) =>
  // A line break there would begin another header.
  send(context, 'mail', { ...mail, subject: plainLine(mail.subject) })

type Sms = Omit<Letter, 'subject'>

// Each SMS costs the operator money, and some numbers earn their owner money with every one that they get.

/** Whether the settings allow an SMS to this number. Satellite phones and the like are in no country. */
function isWithinReach({ smsCountries }: Context['settings'], to: string) {
  const countries: string[] = parsePhoneNumberFromString(`+${to}`)?.getPossibleCountries() ?? []
  return countries.some((country) => smsCountries?.includes(country) ?? true)
}

/** `to` holds digits only, as the account of a number does. Returns why the SMS does not leave, if it does not. */
export async function trySms(context: Context, { to, text, codeId }: Sms, kind: SmsKind) {
  if (!context.settings.development) {
    if (!isWithinReach(context.settings, to)) return 'We cannot send text messages to this number.'
    if (!(await spendSmsOfServer(context, kind))) return ALLOWANCES.smsOfServer.refusal
  }
  // A single typographic sign makes an SMS two or three times as dear.
  const plain = text.replace(/[“”]/g, '"').replace(/[‘’]/g, "'").replaceAll('…', '...')
  await send(context, 'sms', { to: `+${to}`, subject: '', text: plain, codeId })
}

export async function sendSms(context: Context, sms: Sms, kind: SmsKind) {
  const refusal = await trySms(context, sms, kind)
  if (refusal) throw tellThePerson(refusal)
}
