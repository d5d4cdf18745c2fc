import type { RecordType } from '../../contract/records'
import type { Context } from '../context'
import { malformed } from '../refusals'

/**
 * What an earlier arrival of a call has stored under the id that the app has made. A person's id stands for that person
 * wherever it is written, and changes at a login, so nothing else may have it.
 */
export async function storedUnder<Type extends RecordType>({ records }: Context, type: Type, id: string) {
  const stored = await records.get(type, id)
  if (!stored && (await records.get('tolvane_user', id))) throw malformed('this id is taken')
  return stored
}
