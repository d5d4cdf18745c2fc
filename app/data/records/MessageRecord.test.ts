import { expect, it } from 'vitest'
import { makeRecord } from '../../../contract/records'
import { sampleTopic } from '../../../testing/sampleRecords'
import { toMessageRecord } from './MessageRecord'

it('lets the message data win over the record where it is not empty', () => {
  const fields = { type: 'text', content: '12', message_data: { type: 'system:offer', content: '' } }
  const view = toMessageRecord(makeRecord('message', 'm', fields))
  expect(view).toMatchObject({ type: 'system:offer', content: '12', captureErrorIssue: null })
  expect(toMessageRecord(view)).toEqual(view)
})

it('refuses other records', () => {
  expect(() => toMessageRecord(sampleTopic('t'))).toThrow('expected message record')
})
