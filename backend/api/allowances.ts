import type { Context } from '../context'
import { sql } from '../database/sql'
import { tellThePerson } from '../refusals'

const MEGABYTE = 1024 * 1024

const hourly = (most: number, what: string) => ({
  most,
  period: '1 hour',
  refusal: `${what}. Please try again in an hour.`,
})

const dailyUploads = (megabytes: number) => ({
  most: megabytes * MEGABYTE,
  period: '1 day',
  refusal: 'You have uploaded a lot today. Please try again tomorrow.',
})

const contactLookUps = (most: number, period: string) => ({
  most,
  period,
  refusal: 'Too many contacts were looked up. Please try again another day.',
})

/** What one network, person or receiver may use up outside development. Many people may share a network. */
export const ALLOWANCES = {
  codesOfNetwork: hourly(10, 'Too many codes were asked for from your network'),
  wrongTriesOfNetwork: hourly(20, 'There were too many wrong tries from your network'),
  linksOfNetwork: hourly(20, 'Too many e-mails were asked for from your network'),
  linksToReceiver: hourly(5, 'We have sent this message several times already'),
  accountsOfNetwork: hourly(10, 'Too many accounts were made from your network'),
  visitorsOfNetwork: hourly(200, 'Too many devices have started from your network'),
  groupInvitationsBySms: {
    most: 100,
    period: '1 day',
    refusal: 'You have invited many people today. Please try again tomorrow.',
  },
  uploadsOfVisitor: dailyUploads(25),
  uploadsOfAccount: dailyUploads(500),
  uploadsOfNetwork: dailyUploads(2000),
  contactsOfAccount: contactLookUps(12_000, '30 days'),
  contactsOfNetwork: contactLookUps(30_000, '1 day'),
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
