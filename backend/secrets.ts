import { createHash, randomBytes } from 'node:crypto'
import type { Queries } from './database/database'
import { sql } from './database/sql'

/** Unguessable text that may stand in an address. */
export const randomToken = (bytes = 32) => randomBytes(bytes).toString('base64url')

/** What is stored in the place of a token, so that a copy of the database opens no door. */
export const digestOf = (text: string) => createHash('sha256').update(text).digest('base64url')

/** A secret of this installation: made when it is first asked for, and then the same in every process. */
export async function keptSecret({ query }: Queries, name: string, make = randomToken): Promise<string> {
  const [kept] = await query<{ value: string }>(sql`select value from secret where name = ${name}`)
  if (kept) return kept.value
  await query(sql`insert into secret values (${name}, ${make()}) on conflict do nothing`)
  return keptSecret({ query }, name, make)
}
