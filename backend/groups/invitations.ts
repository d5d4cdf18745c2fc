import { parsePhoneNumberFromString } from 'libphonenumber-js/min'
import { demandPhone, spendAllowance } from '../api/allowances'
import type { Call } from '../api/call'
import type { Context } from '../context'
import { type Sql, sql } from '../database/sql'
import { issueBranchPath } from '../links/links'
import { sendSms } from '../notices/outbox'
import { quotable } from '../notices/quoting'
import { acrossBlocksOf, blockBetween } from '../people/people'
import { notAllowed, tellThePerson } from '../refusals'
import { randomToken } from '../secrets'
import { mayBeAddedBy } from '../social/follows'
import { type Group, groupAs, isAdmin, notInvitable, requireGroup } from './access'
import { addMember, addMembers } from './membership'

const MOST_NUMBERS_AT_ONCE = 50
const LONGEST_NAME_IN_SMS = 40

/** A new `branch_path` with a new token; the former ones die. */
export const issueInvitation = (context: Context, group: Group) =>
  issueBranchPath(context, { shareId: group.id, token: randomToken(24) })

export async function tokenOf({ query }: Context, group: Group) {
  const [link] = await query<{ token: string }>(
    sql`select parameters->>'token' as token from deep_link where target = ${group.id}`,
  )
  return link?.token
}

export async function join(call: Call, groupId: string | null, token: string | null) {
  const [invitation] = await call.query<{ target: string }>(
    sql`select target from deep_link where parameters->>'token' = ${token} and starts_with(target, 'group/')`,
  )
  const wanted = invitation?.target ?? groupId
  if (!wanted) throw notAllowed()
  const group = await (invitation ? requireGroup(call, wanted) : groupAs('reader', call, wanted))
  const group_tolvane_user = await addMember(call, group, call.caller.id)
  return { group: await call.records.require('group', group._id), group_tolvane_user }
}

/**
 * Adds the people who have an active account, follow the caller, accept messages and would meet nobody there across a
 * block. Returns how many.
 */
export async function inviteFriends(call: Call, groupId: string, personIds: readonly string[]) {
  const group = await groupAs('member', call, groupId)
  const members = await call.query<{ id: string }>(
    sql`select tolvane_user as id from group_tolvane_user where "group" = ${groupId}`,
  )
  const present = [...members.map(({ id }) => id), ...personIds]
  const friends = await call.query<{ id: string }>(sql`
    select _id as id from priv_user
    where _id = any(${personIds}) and active_state = 'active' and fields->'is_anonymous' is distinct from 'true'
      and _id not in (${acrossBlocksOf(present)})
      and ${mayBeAddedBy(call.caller.id, sql`priv_user._id`)}`)
  const ids = friends.map(({ id }) => id)
  await liftBlocks(call, group, sql`select unnest(${ids}::text[])`)
  return addMembers(call, group, ids)
}

/**
 * Lets blocked people in again if an admin invites them; a member's invitation does not. `people` is a statement that
 * returns their ids.
 */
async function liftBlocks(call: Call, group: Group, people: Sql) {
  if (!(await isAdmin(call, group._id, call.caller.id))) return
  await call.records.deleteWhere(
    'group_blocked_tolvane_user',
    sql`"group" = ${group._id} and tolvane_user in (${people})`,
  )
}

/** Reads a number as the caller's address book means it, into the form of an account's `username`. */
async function numberReaderOf({ records, caller }: Call) {
  const { countryCode } = await records.require('tolvane_user', caller.id)
  return (written: string) => {
    const number = parsePhoneNumberFromString(written, { defaultCallingCode: countryCode ?? undefined })
    return number?.isPossible() ? number.number.slice(1) : undefined
  }
}

/** The numbers of those whom the caller cannot invite. */
const barredNumbers = async (call: Call, groupId: string) =>
  call.query<{ id: string; number: string; isSecret: boolean }>(sql`
    select _id as id, username as number, fields->'dont_discover_me_by_phone_number' is distinct from 'false' as "isSecret"
    from priv_user where username <> '' and _id in (${await notInvitable(call, groupId)})`)

/** Reading a number takes long enough to hold up everybody, if it is done for a whole address book. */
const MOST_LIKELY = 1000
const endOf = (number: string) => number.replace(/\D/g, '').slice(-6)

/**
 * Names only people who let themselves be found by their number. Otherwise an admin could block somebody from the
 * group, and learn their number by trying many.
 */
export async function blacklistAmong(call: Call, groupId: string, numbers: readonly string[]) {
  await groupAs('member', call, groupId)
  const read = await numberReaderOf(call)
  const told = (await barredNumbers(call, groupId)).filter(
    ({ id, isSecret }) => !isSecret || id === call.caller.id,
  )
  const barred = new Set<string | undefined>(told.map(({ number }) => number))
  const endings = new Set(told.map(({ number }) => endOf(number)))
  const likely = numbers.filter((written) => endings.has(endOf(written))).slice(0, MOST_LIKELY)
  return likely.filter((written) => barred.has(read(written)))
}

export async function inviteBySms(call: Call, groupId: string, numbers: readonly string[]) {
  const { records, caller, settings } = call
  const group = await groupAs('member', call, groupId)
  if (numbers.length > MOST_NUMBERS_AT_ONCE)
    throw tellThePerson(`Please invite at most ${MOST_NUMBERS_AT_ONCE} people at a time.`)
  const read = await numberReaderOf(call)
  const unread = numbers.find((written) => !read(written))
  if (unread !== undefined) throw tellThePerson(`No text message can be sent to ${unread}.`)
  const receivers = new Set(numbers.flatMap((written) => read(written) ?? []))
  const refusal = 'Please send the link. To invite by SMS, log in with a phone number.'
  const number = await demandPhone(call, caller.id, refusal)
  await spendAllowance(call, 'smsInvitationsOfNumber', number, receivers.size)
  for (const { number } of await barredNumbers(call, groupId)) receivers.delete(number)
  await liftBlocks(call, group, sql`select _id from priv_user where username = any(${[...receivers]})`)

  const { display_full_name } = await records.require('tolvane_user', caller.id)
  const who = quotable(display_full_name, 'A friend').slice(0, LONGEST_NAME_IN_SMS)
  const link = new URL(`.${group.branch_path}`, settings.publicUrl)
  const text = `${who} invites you to a group on Tolvane: ${link}`
  const blocked = await call.query<{ number: string }>(sql`
    select username as number from priv_user
    where username = any(${[...receivers]}) and ${blockBetween(sql`${caller.id}`, sql`priv_user._id`)}`)
  for (const { number } of blocked) receivers.delete(number)
  for (const to of receivers) {
    await spendAllowance(call, 'smsInvitationsToFriend', `${caller.id} ${to}`)
    await sendSms(call, { to, text }, 'invitation')
  }
}
