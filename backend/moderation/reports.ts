import type { RecordOf } from '../../contract/records'
import type { Call } from '../api/call'
import { writeToSupport } from '../chats/directChats'
import { shortPathOf } from '../links/links'
import { SUPPORT_ID } from '../seed/basics'

/** A report stands in the reporter's chat with support, where it can be answered. The link serves the commands too. */
export async function tellSupport(call: Call, report: RecordOf<'flaggedProduct'> | RecordOf<'flaggedUser'>) {
  const { records, caller, settings } = call
  if (caller.id === SUPPORT_ID) return
  const [record, reason] =
    report.recordType === 'flaggedProduct'
      ? [await records.get('product', report.product.id)]
      : [await records.get('tolvane_user', report.user.id), report.reason]
  if (!record) return
  const name = record.recordType === 'product' ? record.name : record.display_full_name
  const link = new URL(`.${await shortPathOf(call, record.id)}`, settings.publicUrl)
  await writeToSupport(call, [`I report "${name}":`, link, reason].filter(Boolean).join('\n'))
}
