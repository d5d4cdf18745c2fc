import { spendAllowance, spendOwnAllowance } from '../api/allowances'
import type { Call } from '../api/call'
import type { Context } from '../context'
import { sql } from '../database/sql'
import { aboutPerson, sendPush } from '../notices/push'
import { nameOf } from '../notices/quoting'
import { isListedFor } from './visibility'

const NEWCOMER_MS = 30 * 24 * 60 * 60 * 1000

/** Only the numbers of an address book are kept, as digits: names and e-mail addresses serve nothing here. */
export const addressBookTables = `
  create table address_book (person_id text not null, number text not null, primary key (person_id, number));
  create index on address_book (number);

  create table announced_newcomer (person_id text primary key);
`

/**
 * Replaces the person's address book. Only numbers that are new to it count against the allowance, which is enough for
 * any real book and too little to try all numbers.
 */
export async function replaceAddressBook(call: Call, e164s: readonly string[]) {
  const { query, caller, network } = call
  const numbers = sql`select unnest(${e164s.map((e164) => e164.slice(1))}::text[]) as number`
  await query(sql`delete from address_book where person_id = ${caller.id} and number not in (${numbers})`)
  const added = await query(sql`
    insert into address_book select ${caller.id}, number from (${numbers}) sent on conflict do nothing returning 1`)
  await spendOwnAllowance(call, 'contacts', caller.id, added.length)
  await spendAllowance(call, 'contactsOfNetwork', network, added.length)
}

/** A number whose owner does not want to be found looks exactly like one without an account. */
export async function matchAddressBook({ query, records, caller }: Call) {
  const rows = await query<{ e164: string; books: number; id: string | null }>(sql`
    select '+' || number as e164,
      (select count(*) from address_book other where other.number = mine.number) as books,
      (select _id from priv_user holder
        where username = mine.number and fields->'dont_discover_me_by_phone_number' = 'false'
          and ${isListedFor(caller.id, sql`holder._id`)} limit 1) as id
    from address_book mine
    where person_id = ${caller.id}
      and number is distinct from (select username from priv_user where _id = ${caller.id})`)
  const found = rows.flatMap(({ e164, id }) => (id ? [[e164, id] as const] : []))
  return {
    tolvane_users: await records.getMany(
      'tolvane_user',
      found.map(([, id]) => id),
    ),
    phone_number_to_tolvane_user_id: Object.fromEntries(found),
    phone_number_to_in_degree: Object.fromEntries(rows.map(({ e164, books }) => [e164, books])),
  }
}

/** An account starts hidden, so those who have its number hear of it when it first lets itself be found. */
export async function announceNewcomer(context: Context, personId: string) {
  const { query, records, settings } = context
  const { username, createdAt } = await records.require('priv_user', personId)
  if (!username || Date.now() - createdAt.getTime() > NEWCOMER_MS) return
  const first = await query(
    sql`insert into announced_newcomer values (${personId}) on conflict do nothing returning 1`,
  )
  if (first.length === 0) return
  const newcomer = await records.require('tolvane_user', personId)
  const holders = await query<{ id: string }>(
    sql`select person_id as id from address_book where number = ${username}`,
  )
  await sendPush(context, {
    to: holders.map(({ id }) => id),
    from: personId,
    unless: 'new_user_from_contact_notification_enabled',
    data: {
      tolvane_notification_type: 'new_user_from_contact_book',
      tolvane_message_ios: `${nameOf(newcomer)} from your contacts has joined Tolvane`,
      ...aboutPerson(settings, newcomer),
    },
  })
}
