import { expect, test } from 'vitest'
import { inboxOf, messagesOf, outgoing } from '../../testing/chats'
import { type Person, registeredPerson } from '../../testing/people'
import { storedGroup } from '../../testing/storedRecords'

const WRITERS = 16
const EACH = 8

test('sixteen writers in one chat all succeed in an unbroken chain', async () => {
  const writers = await Promise.all(Array.from({ length: WRITERS }, () => registeredPerson()))
  const { chat } = await storedGroup(writers)
  const writing = writers.map(async (writer) => {
    for (let count = 0; count < EACH; count++) {
      await writer.call('tolvane:groupchat_send_message_v2', {
        ...outgoing('group_normal', 'Me too'),
        group_topic_id: chat._id,
      })
    }
  })
  await Promise.all(writing)

  const [reader] = writers as [Person]
  const messages = await messagesOf(reader, chat.id)
  expect(messages).toHaveLength(WRITERS * EACH)
  expect(messages.map((message) => message.prev_message_id?.id)).toEqual([
    ...messages.slice(1).map(({ id }) => id),
    undefined,
  ])
  expect(new Set(messages.map(({ createdAt }) => Number(createdAt))).size).toBe(messages.length)
  expect(await inboxOf(reader)).toMatchObject([{ cached_message_count: (WRITERS - 1) * EACH }])
})
