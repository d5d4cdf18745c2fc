import { SOCIAL_PROVIDERS } from '../../contract/people/account'
import type { TolvaneUser } from '../../contract/people/peopleRecords'
import type { Context } from '../context'
import type { Queries } from '../database/database'
import { type Sql, sql } from '../database/sql'
import { timed } from '../log'
import { tellThePerson } from '../refusals'

const MB = 1024 * 1024

const per =
  (period: string, later: string) =>
  (most: number, what: string, wayOut = `try again ${later}`) => ({
    most,
    period,
    refusal: `${what}. Please ${wayOut}.`,
  })
const hourly = per('1 hour', 'in an hour')
const daily = per('1 day', 'tomorrow')
const monthly = per('30 days', 'another day')

const BY_MAIL = 'use your e-mail address instead, or try again tomorrow'
const ELSEWHERE = 'use your e-mail address or another network, such as that of your home'
const FORGOTTEN = 'choose "Forgot password", or try again in an hour'
const NEW_CODE = 'ask for a new one'

/**
 * What one visitor may use up, and all visitors of a network together. An account that has confirmed nothing counts as
 * a visitor, since anybody can make any number of them.
 */
const visitors = (visitor: number, visitorsOfNetwork: number) => ({ visitor, visitorsOfNetwork })

/**
 * The refusal for visitors. It must also be true for somebody whose neighbours in the network have used everything up.
 */
export const CONFIRM_FIRST =
  'You can do only so much in a day until you have confirmed a phone number or an e-mail address.'

/**
 * What one network, person or receiver may use up outside development.
 *
 * A campus or a mobile carrier has one address for thousands of people, so the limits of a network are there to stop
 * machines only. They are made for 10,000 phones behind one address, of which 1,000 log in anew on a busy day, 250 of
 * them within an hour. One in ten never enters the code, one in ten mistypes it, and one in ten sells something before
 * confirming anything.
 *
 * A machine behind such an address can still use up what its neighbours need, since nothing tells them apart. So only
 * what costs money, disk or somebody's account is counted, and every refusal names a way that is still open.
 */
export const ALLOWANCES = {
  /** Codes that are entered are given back. A machine can use up its neighbours' codes: they still have e-mail. */
  codesOfNetwork: daily(200, 'Too many codes were asked for from your network', ELSEWHERE),
  /** Codes for numbers that have logged in from this network before. */
  codesOfKnown: daily(200, 'Too many codes were asked for from your network', ELSEWHERE),
  /** The first try at a code is always allowed. So guessing at many numbers is limited by the codes that are sent. */
  wrongCodesOfNetwork: daily(200, 'There were too many wrong codes from your network', NEW_CODE),
  wrongPasswordsOfNetwork: hourly(100, 'There were too many wrong passwords from your network', FORGOTTEN),
  /**
   * For a number in a network where it is new. Three networks can use this up, but a higher limit would help guessers.
   */
  codesToReceiver: daily(15, 'Many codes have been sent to you', ELSEWHERE),
  codesToReceiverOfNetwork: daily(5, 'Many codes have been sent to you', ELSEWHERE),
  wrongCodesOfReceiver: daily(3, 'There were too many wrong codes', NEW_CODE),
  forgottenOfNetwork: hourly(250, 'Too many links were asked for from your network', 'try another one'),
  linksToReceiver: daily(10, 'We have sent this message several times already'),
  /** The setting `smsPerDay` wins. */
  smsOfServer: daily(5000, 'Too many text messages have been sent', BY_MAIL),
  /** Of all people together: nobody misses a crash report that is dropped. */
  reports: daily(20 * MB, 'There were too many reports'),
  /** Each leaves some kilobytes for months. In a network 1,000 phones a day start the app for the first time. */
  newVisitorsOfNetwork: daily(5000, 'Many people have come from your network', 'use another one'),
  contactsOfNetwork: daily(200_000, 'Too many contacts were looked up from your network'),
  smsInvitationsOfNumber: daily(100, 'You have invited many people'),
  smsInvitationsToFriend: daily(3, 'You have invited one of them several times'),
  paidPlacesOfNetwork: daily(3000, 'Too many places were looked up from your network'),
  /** By SMS. Somebody may sell a hundred things, or be paid for every SMS that they get. */
  newsToNumber: daily(20, 'Too many text messages have been sent to this number'),
  /** Even a shop without an e-mail address hears how each of its paid deals ends. */
  vitalNewsToNumber: daily(100, 'Too many text messages have been sent to this number'),
  /**
   * Chats that people of one network who have confirmed nothing begin with one person. Every change of a listing is told
   * in its chats, so nobody may fill them with visitors.
   */
  visitorsOfPerson: daily(
    50,
    'Many people from your network have written to them today',
    'confirm a phone number or an e-mail address first',
  ),
  /** To one person, by those who have confirmed nothing and have had no answer: anybody can be any number of them. */
  pushesFromStrangers: hourly(10, 'Many strangers have written'),
  /** By mail, at once and whatever is switched off. Two accounts can agree and part as often as they like. */
  endingsToAddress: daily(50, 'Too many deals have ended'),
  /** In one chat. The buyer hears of it, and of its end, without having done anything. */
  salesMarked: daily(5, 'You have marked this as sold to them very often'),
  /** For each deal and side. The other side is mailed each time, also across a block. */
  requestsToCancel: monthly(2, 'You have asked twice to cancel this deal', 'write to the other side'),
  quickBuysOfNumber: daily(5, 'You have bought a lot'),

  contacts: { ...monthly(12_000, 'Too many contacts were looked up'), ...visitors(6000, 100_000) },
  /**
   * Mails, also those with links for accounts. In a network 250 newcomers an hour sign up, mistype the address and ask
   * again.
   */
  mails: { ...hourly(10, 'Too many e-mails were asked for'), ...visitors(10, 1000) },
  /** Likes stay for good, and feeds count them. In a network 1,000 newcomers a day like ten things each. */
  likes: { ...daily(1000, 'You have liked a lot'), ...visitors(100, 10_000) },
  newChats: { ...daily(100, 'You have written to many people'), ...visitors(30, 3000) },
  wordsToSupport: { ...daily(300, 'You have written to us very often'), ...visitors(100, 10_000) },
  /**
   * Characters, each of which may take ten bytes on disk. In a network 1,000 newcomers a day send 50,000 each, with an
   * address book and descriptions. Short calls are not counted: they cost time rather than disk.
   */
  texts: { ...daily(20_000_000, 'You have written a lot'), ...visitors(1_000_000, 50_000_000) },
  uploads: { ...daily(500 * MB, 'You have uploaded a lot'), ...visitors(100 * MB, 10_000 * MB) },
  listings: { ...daily(100, 'You have listed a lot'), ...visitors(5, 2000) },
  /** Every search sets one, and each of its finds writes a row. In a network 1,000 newcomers a day search five times. */
  searchAlerts: { ...daily(1000, 'You have searched for a lot'), ...visitors(100, 5000) },
  publicGroups: { ...daily(30, 'You have founded many groups'), ...visitors(3, 300) },
  boosts: { ...daily(30, 'You have boosted many listings'), ...visitors(0, 0) },
  /** PayPal answers this server only so many. A purchase takes some five, and in a network 200 visitors an hour buy. */
  questionsToPayPal: { ...hourly(100, 'You have asked PayPal very often'), ...visitors(30, 1000) },
  pushesToStrangers: { ...daily(200, 'Many people have heard of you'), ...visitors(30, 1000) },
}

type Name = keyof typeof ALLOWANCES
type PersonalName = {
  [Each in Name]: (typeof ALLOWANCES)[Each] extends ReturnType<typeof visitors> ? Each : never
}[Name]

export const allowanceTable = `
  create table allowance (key text primary key, used bigint not null, ends_at timestamptz not null)`

async function usedOf({ query }: Queries, key: string) {
  const [row] = await query<{ used: number }>(
    sql`select used from allowance where key = ${key} and ends_at > now()`,
  )
  return row?.used ?? 0
}

type Spender = Pick<Context, 'query' | 'settings'>

/**
 * Counts `amount` against every key of `limits`, and tells whether all of them had that much left. The counts are part
 * of the transaction, so they hold across processes and the repeat of a call costs nothing. They are not read
 * beforehand: a serializable transaction that reads a page of the table conflicts with all that write to it.
 */
async function spend({ query, settings }: Spender, name: Name, limits: Map<string, number>, amount: number) {
  if (settings.development) return true
  const keys = [...limits.keys()]
  const counts = await query<{ key: string; used: number }>(sql`
    insert into allowance as old
    select key, ${amount}, now() + ${ALLOWANCES[name].period}::text::interval
    from unnest(${keys}::text[]) key
    on conflict (key) do update set
      used = excluded.used + case when old.ends_at > now() then old.used else 0 end,
      ends_at = case when old.ends_at > now() then old.ends_at else excluded.ends_at end
    returning key, used`)
  if (counts.every(({ key, used }) => used <= (limits.get(key) ?? 0))) return true
  await query(sql`update allowance set used = used - ${amount} where key = any(${keys})`)
  return false
}

export const refuse = (name: Name): never => {
  throw tellThePerson(ALLOWANCES[name].refusal)
}

/** Refuses with a sentence when nothing is left, or less than `amount`. */
export async function demandAllowance(context: Context, name: Name, subject: string, amount = 1) {
  if (context.settings.development) return
  if ((await usedOf(context, `${name} ${subject}`)) + amount > ALLOWANCES[name].most) refuse(name)
}

/** Tells whether there was enough, for what is merely left out when there is not. */
export const spendIfLeft = (context: Spender, name: Name, subject: string, amount = 1) =>
  spend(context, name, new Map([[`${name} ${subject}`, ALLOWANCES[name].most]]), amount)

export async function spendAllowance(context: Context, name: Name, subject: string, amount = 1) {
  if (!(await spendIfLeft(context, name, subject, amount))) refuse(name)
}

/**
 * Up to which part of a day's SMS each kind is sent. What strangers can cause ends first. What the clock says of a paid deal
 * always leaves: whoever wants to cause much of it pays PayPal more for each deal than an SMS costs.
 */
const SMS_SHARES = {
  newsFromStranger: 0.1,
  invitation: 0.25,
  accountLink: 0.5,
  codeForNewNumber: 0.5,
  news: 0.75,
  codeForAccount: 0.9,
  codeInKnownNetwork: 0.95,
  stepWithMoney: 1,
  vitalNews: Infinity,
}

export type SmsKind = keyof typeof SMS_SHARES

/**
 * Counts one more SMS against those of the day, and tells whether it may leave. The log says when they run out, and when
 * those for newcomers do.
 */
export async function spendSmsOfServer(context: Context, kind: SmsKind) {
  const { smsPerDay = ALLOWANCES.smsOfServer.most } = context.settings
  const key = 'smsOfServer'
  if (!(await spend(context, key, new Map([[key, smsPerDay * SMS_SHARES[kind]]]), 1))) return false
  const sent = await usedOf(context, key)
  const news = `${sent} of the ${smsPerDay} SMS that SMS_PER_DAY allows have been sent within a day.`
  if ([SMS_SHARES.codeForNewNumber, 0.8, 1].some((part) => sent === Math.floor(smsPerDay * part)))
    context.afterCommit(async () => console.warn(timed(news)))
  return true
}

const CONFIRMATIONS = (['mobile', 'email', ...SOCIAL_PROVIDERS] as const).map(
  (way) => `${way}_verified` as const,
)

/** Whether the person has shown that there is somebody behind the account. */
export const isConfirmed = (person?: TolvaneUser) => CONFIRMATIONS.some((way) => person?.[way])

/** The same as `isConfirmed`, for a person in the database. */
export const confirmed = (personId: Sql) => sql`
  exists (select from tolvane_user where _id = ${personId}
    and fields @> any(${CONFIRMATIONS.map((way) => JSON.stringify({ [way]: true }))}::jsonb[]))`

/**
 * Refuses people without a confirmed phone number, where others would pay for what is done: accounts cost nothing,
 * phone numbers do. Returns the number, so that whoever closes the account and opens another is counted on.
 */
export async function demandPhone({ records, settings }: Context, personId: string, refusal: string) {
  const { mobile_verified } = await records.require('tolvane_user', personId)
  if (!mobile_verified && !settings.development) throw tellThePerson(refusal)
  const { username } = await records.require('priv_user', personId)
  return `${username}`
}

export async function spendOwnIfLeft(context: Context, name: PersonalName, personId: string, amount = 1) {
  if (isConfirmed(await context.records.get('tolvane_user', personId)))
    return spendIfLeft(context, name, personId, amount)
  const { visitor, visitorsOfNetwork } = ALLOWANCES[name]
  const limits = new Map([[`${name} ${personId}`, visitor]])
  if (context.network) limits.set(`${name} ${context.network}`, visitorsOfNetwork)
  return spend(context, name, limits, amount)
}

export async function spendOwnAllowance(context: Context, name: PersonalName, personId: string, amount = 1) {
  if (await spendOwnIfLeft(context, name, personId, amount)) return
  const person = await context.records.get('tolvane_user', personId)
  throw tellThePerson(isConfirmed(person) ? ALLOWANCES[name].refusal : CONFIRM_FIRST)
}

/** Notes the keys, and returns those that no process has noted before in this period. */
export async function firstsIn({ query }: Queries, keys: readonly string[], period: string) {
  const firsts = await query<{ key: string }>(sql`
    insert into allowance as old
    select key, 1, now() + ${period}::text::interval from unnest(${keys}::text[]) key order by key
    on conflict (key) do update set ends_at = excluded.ends_at where old.ends_at < now() returning key`)
  return new Set(firsts.map(({ key }) => key))
}

export const isFirstIn = async (queries: Queries, what: string, period: string) =>
  (await firstsIn(queries, [what], period)).has(what)
