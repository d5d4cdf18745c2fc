import type { RecordOf, RecordType } from '../../contract/records'
import type { Context } from '../context'
import { targetOfPath } from '../links/links'

async function targetOfName({ records }: Context, path: string) {
  const [, itemName] = /\/i\/([^/]+)\/?$/.exec(path) ?? []
  const [, rootName] = /^\/(?:groups\/)?([^/]+)\/?$/.exec(path) ?? []
  const item = itemName && (await records.findOne('web_item_name', { assign_name: itemName }))
  if (item) return `product/${item.entity_id}`
  const root = rootName && (await records.findOne('web_root_name', { assign_name: rootName }))
  return root ? `${root.entity_type ?? 'tolvane_user'}/${root.entity_id}` : ''
}

/** The record to which a link of any form leads, if it is of one of these types. */
export async function recordAtLink<Type extends RecordType>(
  context: Context,
  link: string,
  types: readonly Type[],
): Promise<RecordOf<Type>> {
  const path = URL.canParse(link) ? new URL(link).pathname : ''
  const target = (await targetOfPath(context, path)) ?? (await targetOfName(context, path))
  const type = types.find((type) => target.startsWith(`${type}/`))
  const record = type && (await context.records.get(type, target))
  if (!record) throw new Error(`This link leads to none of ${types.join(', ')}: ${link}`)
  return record
}
