import { z } from 'zod'
import type { RecordType } from '../../contract/records'
import { DATABASES } from '../../contract/wire/query'
import { type Operation, operation } from '../api/answerCall'
import { id } from '../functions/checks'
import { checked, notAllowed } from '../refusals'
import { queryOperation, refuseType } from './recordQuery'
import { WRITE_RIGHTS } from './writeRights'

const database = z.enum(DATABASES)

const request = z.discriminatedUnion('operation', [
  z.object({ operation: z.literal('query'), database, query: z.unknown() }),
  z.object({
    operation: z.enum(['save', 'delete']),
    database,
    record: z.looseObject({ recordType: z.string().max(100), _id: id }),
  }),
])

/** A query, save or delete that the app makes without a server function. */
export function recordOperation(body: unknown): Operation {
  const asked = checked(request, body)
  if (asked.operation === 'query') return queryOperation(asked.database, asked.query)

  const { record } = asked
  const isListed = asked.database === 'publicDB' && Object.hasOwn(WRITE_RIGHTS, record.recordType)
  const right = isListed ? WRITE_RIGHTS[record.recordType as RecordType] : undefined
  const write = right?.[asked.operation]
  return operation(right?.access ?? 'token', (call) => {
    if (write) return write(call, record._id, record)
    if (!call.records.isRecordType(record.recordType)) refuseType(record.recordType)
    throw notAllowed()
  })
}
