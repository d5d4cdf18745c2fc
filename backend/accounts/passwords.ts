import { z } from 'zod'
import { PASSWORD_MIN_LENGTH } from '../../contract/people/account'
import { demandAllowance, spendIfLeft } from '../api/allowances'
import type { Access, Call } from '../api/call'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { tellThePerson, wrongCredentials } from '../refusals'
import { findLane, noteLogin } from './knownNetworks'
import { setLoginChannel } from './loginChannels'
import { hashPassword, matchesHash } from './passwordHash'

const MAX_WRONG_PASSWORDS = 10
export const WRONG_PASSWORD_MEMORY = '15 minutes'

export const typedPassword = z.string().max(1000)

export const newPassword = typedPassword.refine(
  (password) => password.trim().length >= PASSWORD_MIN_LENGTH,
  `A password needs at least ${PASSWORD_MIN_LENGTH} characters`,
)

export const formerPasswordTable = `
  create table former_password (
    person_id text not null,
    hash text not null,
    ended_at timestamptz not null default now()
  );
  create index on former_password (person_id)`

const endPassword = ({ query }: Context, personId: string) =>
  query(sql`
    with ended as (delete from password where person_id = ${personId} returning *)
    insert into former_password select * from ended`)

/** Lets the person log in with their e-mail address. `hash` comes from `hashPassword`. */
export async function setPassword(context: Context, personId: string, hash: string) {
  await endPassword(context, personId)
  await context.query(sql`
    insert into password values (${personId}, ${hash}) on conflict (person_id) do update set hash = excluded.hash`)
  await context.query(sql`delete from wrong_password where person_id = ${personId}`)
  await setLoginChannel(context, personId, 'email', true)
}

export async function removePassword(context: Context, personId: string) {
  await endPassword(context, personId)
  await setLoginChannel(context, personId, 'email', false)
}

/** Refuses a wrong password and counts it; after too many, even the right one has to wait. */
export async function demandPassword(call: Call<Access>, personId: string, password: string) {
  const lane = await findLane(call, personId, call.network)
  const [stored] = await call.query<{ hash: string; wrong: number }>(sql`
    select hash, (
      select count(*) from wrong_password
      where person_id = ${personId} and lane = ${lane} and created_at > now() - ${WRONG_PASSWORD_MEMORY}::text::interval
    ) as wrong
    from password where person_id = ${personId}`)
  // Whoever guesses must not lock out neighbours who know their passwords.
  if (!lane || stored?.wrong) await demandAllowance(call, 'wrongPasswordsOfNetwork', call.network)
  if (!stored) throw wrongCredentials('wrong password')
  if (stored.wrong >= MAX_WRONG_PASSWORDS)
    throw tellThePerson(
      `There were too many wrong passwords. Please choose "Forgot password", or try again in ${WRONG_PASSWORD_MEMORY}.`,
    )

  if (await call.outside(stored.hash, () => matchesHash(password, stored.hash, call))) {
    await call.query(sql`delete from wrong_password where person_id = ${personId} and lane = ${lane}`)
    await noteLogin(call, personId, call.network)
    return
  }
  await call.query(sql`insert into wrong_password (person_id, lane) values (${personId}, ${lane})`)
  await spendIfLeft(call, 'wrongPasswordsOfNetwork', call.network)
  throw wrongCredentials('wrong password').keepingWrites()
}

export const hashOutside = (call: Call<Access>, password: string) =>
  call.outside('new password', () => hashPassword(password, call))

/** Each comparison takes some tenths of a second. */
const FORMER_COMPARED = 3

/** Refuses a password that the account has had: a thief may know it, and have changed it meanwhile. */
export async function hashAnother(call: Call<Access>, personId: string, password: string) {
  const hashes = await call.query<{ hash: string }>(sql`
    select hash from password where person_id = ${personId}
    union all (select hash from former_password where person_id = ${personId}
      order by ended_at desc limit ${FORMER_COMPARED})`)
  for (const { hash } of hashes)
    if (await call.outside(`again ${hash}`, () => matchesHash(password, hash, call)))
      throw tellThePerson('This account has had that password before. Please choose another one.')
  return hashOutside(call, password)
}

export const passwordChange = z.object({ old_password: typedPassword, new_password: newPassword })
