import type { Context } from '../context'
import type { Queries } from '../database/database'
import { sql } from '../database/sql'
import { tellThePerson } from '../refusals'

const MEGABYTE = 1024 * 1024

const hourly = (most: number, what: string) => ({
  most,
  period: '1 hour',
  refusal: `${what}. Please try again in an hour.`,
})

const daily = (most: number, what: string) => ({
  most,
  period: '1 day',
  refusal: `${what} today. Please try again tomorrow.`,
})

const dailyUploads = (megabytes: number) => daily(megabytes * MEGABYTE, 'You have uploaded a lot')

const contactLookUps = (most: number, period: string) => ({
  most,
  period,
  refusal: 'Too many contacts were looked up. Please try again another day.',
})

/**
 * What one network, person or receiver may use up outside development. A campus or a mobile carrier has one address
 * for thousands of people, so what counts for a network stops machines only.
 */
export const ALLOWANCES = {
  codesOfNetwork: hourly(300, 'Too many codes were asked for from your network'),
  wrongTriesOfNetwork: hourly(500, 'There were too many wrong tries from your network'),
  codesToReceiver: daily(15, 'Many codes have been sent to you'),
  wrongCodesOfReceiver: daily(20, 'There were too many wrong codes'),
  linksOfNetwork: hourly(300, 'Too many e-mails were asked for from your network'),
  linksToReceiver: hourly(5, 'We have sent this message several times already'),
  accountsOfNetwork: hourly(300, 'Too many accounts were made from your network'),
  visitorsOfNetwork: hourly(3000, 'Too many devices have started from your network'),
  newChatsOfVisitor: daily(30, 'You have written to many people'),
  newChatsOfAccount: daily(100, 'You have written to many people'),
  visitorsChatsOfNetwork: hourly(300, 'Too many people were written to from your network without an account'),
  wordsToSupport: daily(300, 'You have written to us very often'),
  visitorsWordsToSupport: hourly(1000, 'Too much has come to us from your network without an account'),
  strangersInvited: daily(100, 'You have invited many people'),
  groupInvitationsBySms: daily(100, 'You have invited many people'),
  uploadsOfVisitor: dailyUploads(25),
  uploadsOfAccount: dailyUploads(500),
  uploadsOfNetwork: dailyUploads(10_000),
  reportsOfPerson: daily(2 * MEGABYTE, 'Your device has sent many reports'),
  reportsOfNetwork: daily(200 * MEGABYTE, 'Your network has sent many reports'),
  contactsOfAccount: contactLookUps(12_000, '30 days'),
  contactsOfNetwork: contactLookUps(200_000, '1 day'),
}

type Allowance = keyof typeof ALLOWANCES

export const allowanceTable = `
  create table allowance (key text primary key, used bigint not null, ends_at timestamptz not null)`

/** Refuses with a sentence when less than `amount` is left. */
export async function demandAllowance(context: Context, name: Allowance, subject: string, amount = 1) {
  if (context.settings.development) return
  const [{ used } = { used: 0 }] = await context.query<{ used: number }>(
    sql`select used from allowance where key = ${`${name} ${subject}`} and ends_at > now()`,
  )
  if (used + amount > ALLOWANCES[name].most) throw tellThePerson(ALLOWANCES[name].refusal)
}

/** The count is part of the transaction, so it holds across processes and the repeat of a call costs nothing. */
export async function spendAllowance(context: Context, name: Allowance, subject: string, amount = 1) {
  if (context.settings.development) return
  await demandAllowance(context, name, subject, amount)
  await context.query(sql`
    insert into allowance as old
    values (${`${name} ${subject}`}, ${amount}, now() + ${ALLOWANCES[name].period}::text::interval)
    on conflict (key) do update set
      used = excluded.used + case when old.ends_at > now() then old.used else 0 end,
      ends_at = case when old.ends_at > now() then old.ends_at else excluded.ends_at end`)
}

/** Whether nobody has come before in this period, in any process. */
export async function isFirstIn({ query }: Queries, what: string, period: string) {
  const taken = await query(sql`
    insert into allowance as old values (${what}, 1, now() + ${period}::text::interval)
    on conflict (key) do update set ends_at = excluded.ends_at where old.ends_at < now() returning 1`)
  return taken.length > 0
}
