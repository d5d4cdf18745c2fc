import { expect, test } from 'vitest'
import { begunChat, inboxOf, messagesOf, outgoing } from '../../testing/chats'
import { median } from '../../testing/median'
import { registeredPerson } from '../../testing/people'
import { storedGroup } from '../../testing/storedRecords'

const WRITERS = 16
const EACH = 8

// Only a PostgreSQL server runs calls side by side; the embedded database takes them in turn anyway.
test('sixteen writers in one chat all succeed in an unbroken chain, and do not hold up another chat', async () => {
  const writers = await Promise.all(Array.from({ length: WRITERS }, () => registeredPerson()))
  const [{ chat }, other] = await Promise.all([storedGroup(writers), begunChat()])
  async function timed(send: () => Promise<unknown>, times: number[]) {
    const start = performance.now()
    await send()
    times.push(performance.now() - start)
  }

  const [crowded, beside] = [[], []] as [number[], number[]]
  const writing = writers.map(async (writer) => {
    const send = () =>
      writer.call('tolvane:groupchat_send_message_v2', {
        ...outgoing('group_normal', 'Me too'),
        group_topic_id: chat._id,
      })
    for (let count = 0; count < EACH; count++) await timed(send, crowded)
  })
  for (let count = 0; count < EACH; count++) await timed(() => other.write(other.buyer, 'Quiet here'), beside)
  await Promise.all(writing)

  for (const reader of writers.slice(0, 1)) {
    const messages = await messagesOf(reader, chat.id)
    expect(messages).toHaveLength(WRITERS * EACH)
    expect(messages.map((message) => message.prev_message_id?.id)).toEqual([
      ...messages.slice(1).map(({ id }) => id),
      undefined,
    ])
    expect(new Set(messages.map(({ createdAt }) => Number(createdAt))).size).toBe(messages.length)
    expect(await inboxOf(reader)).toMatchObject([{ cached_message_count: (WRITERS - 1) * EACH }])
  }
  if (process.env.DATABASE_URL) expect(median(beside)).toBeLessThan(median(crowded) / 2)
}, 60_000)
