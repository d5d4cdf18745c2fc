import { fullNameNotReserved } from '../../contract/people/nameRules'
import type { Context } from '../context'
import { sql } from '../database/sql'

const LONGEST_STEM = 60

/** A profile stands right below the web root, where these names mean something else, or seem to. */
const TAKEN_BY_THE_SITE = new Set(
  `about account admin api app assets billing close-account contact cs420 download files groups help i index json l legal
  login logout maps news official open outbox pay payment payments paypal privacy reactivate register reset-password s
  settings signin signup staff status terms uk users verify verify-email www`.split(/\s+/),
)

// The app takes any path with "/search" in it for a search.
export const isReserved = (name: string) =>
  TAKEN_BY_THE_SITE.has(name) || name.startsWith('search') || !fullNameNotReserved(name)

function stemOf(wish: string, fallback: string) {
  const words = wish
    .normalize('NFKD')
    .replace(/[\p{M}'’]/gu, '')
    .toLowerCase()
    .slice(0, LONGEST_STEM)
    .match(/[a-z0-9]+/g)
  const stem = words?.join('-') ?? fallback
  return isReserved(stem) ? `${fallback}-${stem}` : stem
}

const KINDS = { product: 'item', tolvane_user: 'shop', group: 'group' }

/** The record's web name. One that has none gets the first free one like `wish`, and keeps it for good. */
export async function giveWebName(
  { records }: Context,
  { recordType, _id }: { recordType: keyof typeof KINDS; _id: string },
  wish: string,
): Promise<string> {
  const table = recordType === 'product' ? 'web_item_name' : 'web_root_name'
  const own = await records.findOne(table, { entity_id: _id })
  if (own) return own.assign_name

  const stem = stemOf(wish, KINDS[recordType])
  const alike = await records.find(table, sql`starts_with(assign_name, ${stem})`)
  const taken = new Set(alike.map((name) => name.assign_name))
  let assign_name = stem
  for (let count = 2; taken.has(assign_name); count++) assign_name = `${stem}-${count}`
  await records.insert(table, {
    assign_name,
    entity_id: _id,
    ...(recordType !== 'product' && { entity_type: recordType }),
  })
  return assign_name
}
