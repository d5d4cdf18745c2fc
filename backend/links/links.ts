import { randomInt } from 'node:crypto'
import type { DeepLinkParameters } from '../../contract/app'
import type { TypedId } from '../../contract/values'
import type { Queries } from '../database/database'
import { json, sql } from '../database/sql'

export const linkTables = `
  create table short_link (
    code text primary key,
    target text not null unique,
    visits integer not null default 0
  );

  create table deep_link (
    code text primary key,
    target text not null,
    invited_by text,
    parameters jsonb not null
  );
  create index on deep_link (target);
`

// Letters and digits only: messengers cut punctuation off the end of a link.
const CODE_SIGNS = 'abcdefghijkmnpqrstuvwxyzABCDEFGHJKLMNPQRSTUVWXYZ23456789'

const randomCode = (length: number) =>
  Array.from({ length }, () => CODE_SIGNS[randomInt(CODE_SIGNS.length)]).join('')

/** The path of a record's one short link. It grants nothing, so it may be short. */
export async function shortPathOf({ query }: Queries, typedId: TypedId): Promise<string> {
  const [known] = await query<{ code: string }>(sql`select code from short_link where target = ${typedId}`)
  if (known) return `/s/${known.code}`
  await query(sql`insert into short_link values (${randomCode(8)}, ${typedId}) on conflict do nothing`)
  return shortPathOf({ query }, typedId)
}

/** A new `branch_path`. The one before it, to the same record and from the same inviter, stops working. */
export async function issueBranchPath({ query }: Queries, parameters: DeepLinkParameters): Promise<string> {
  const { shareId, invited_by } = parameters
  // The code leads to an invitation's token, so it must be as hard to guess.
  const code = randomCode(22)
  await query(
    sql`delete from deep_link where target = ${shareId} and invited_by is not distinct from ${invited_by}`,
  )
  await query(sql`insert into deep_link values (${code}, ${shareId}, ${invited_by}, ${json(parameters)})`)
  return `/l/${code}`
}

/** The typed id of the record that one of our link paths leads to. */
export async function targetOfPath({ query }: Queries, path: string): Promise<string | undefined> {
  const [, form, rest] = /^\/(s|l|open)\/(.+?)\/?$/.exec(path) ?? []
  if (!form || form === 'open') return rest
  const table = form === 's' ? sql`short_link` : sql`deep_link`
  const [link] = await query<{ target: TypedId }>(sql`select target from ${table} where code = ${rest}`)
  return link?.target
}

export async function parametersOfCode({ query }: Queries, code: string | undefined) {
  const [link] = await query<{ parameters: DeepLinkParameters }>(
    sql`select parameters from deep_link where code = ${code}`,
  )
  return link?.parameters
}
