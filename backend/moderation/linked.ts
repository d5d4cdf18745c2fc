import type { RecordOf } from '../../contract/records'
import { isTypedId } from '../../contract/values'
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

const NAMES = {
  product: 'a listing',
  group: 'a group',
  mutual_aid: 'an offer of help',
  tolvane_user: 'a person',
}

/** The record to which a link of any form leads, if it is of one of these types. */
export async function recordAtLink<Type extends keyof typeof NAMES>(
  context: Context,
  link: string,
  types: readonly Type[],
): Promise<RecordOf<Type>> {
  const path = URL.canParse(link) ? new URL(link).pathname : ''
  const target = (await targetOfPath(context, path)) ?? (await targetOfName(context, path))
  const type = types.find((type) => isTypedId(type, target))
  const record = type && (await context.records.get(type, target))
  if (!record) throw new Error(`This link does not lead to ${types.map((type) => NAMES[type]).join(' or ')}.`)
  return record
}
