import { expect, test } from 'vitest'
import { chatFeedChannel } from '../../contract/wire/channels'
import { backstage, records } from '../../testing/backstage'
import { outboxOf, type Person, registeredPerson } from '../../testing/people'
import { referenceTo, storedListing, storedTopic } from '../../testing/storedRecords'

async function chatOfThree() {
  const [seller, buyer, helper] = await Promise.all([
    registeredPerson(),
    registeredPerson(),
    registeredPerson(),
  ])
  const topic = await storedTopic(await storedListing(seller), buyer)
  await records.insert('topic_tolvane_user', { topic: referenceTo(topic), tolvane_user: helper.reference })
  const rowOf = async ({ reference }: Person) =>
    (await records.find('chat_feed', { tolvane_user: reference }))[0]
  const unread = () =>
    Promise.all([seller, buyer, helper].map(async (person) => (await rowOf(person))?.cached_message_count))
  return { seller, buyer, helper, topic, rowOf, unread }
}

test('a message without a preview for a side leaves its count and its preview as they were', async () => {
  const { seller, buyer, topic, unread } = await chatOfThree()
  const { chat, messages } = await backstage.postMessages(topic, [
    { senderId: buyer.id, type: 'system:paypal_offer', content: '25' },
    { senderId: buyer.id, type: 'system:paypal_benefits', content: '10' },
  ])
  expect(messages[1]?.prev_message_id?.id).toBe(messages[0]?.id)
  expect(Number(messages[1]?.createdAt) - Number(messages[0]?.createdAt)).toBe(1)
  expect(JSON.parse(chat.metadata ?? '')).toMatchObject({ type: 'system:paypal_offer', content: '25' })
  expect(await unread()).toEqual([1, 0, 1])

  const reminded = await backstage.postMessages(
    topic,
    [{ senderId: seller.id, type: 'system:snoozed_reminder' }],
    {
      byTimer: true,
    },
  )
  expect(reminded.messages[0]?.prev_message_id?.id).toBe(messages[1]?.id)
  expect(JSON.parse(reminded.chat.metadata ?? '')).toMatchObject({
    type: 'system:paypal_offer',
    type_buyer: 'system:snoozed_reminder',
  })
  expect(await unread()).toEqual([1, 1, 1])
})

test('all members hear of a message, only the sides of an address, nobody of a position', async () => {
  const { seller, buyer, helper, topic, rowOf } = await chatOfThree()
  const [sellers, helpers] = await Promise.all(
    [seller, helper].map((person) => person.subscribe(person.channel, chatFeedChannel(person.id))),
  )
  await backstage.postMessages(
    topic,
    [
      {
        senderId: buyer.id,
        type: 'normal',
        content: 'Paid',
        message_data: { shipping_address: '1 Elm Row' },
      },
    ],
    { geo: { sender_geo: { lat: 12.3456, lng: 7 }, sender_shared_location: true } },
  )
  await expect.poll(() => [sellers?.payloads.length, helpers?.payloads.length]).toEqual([2, 2])
  expect(sellers?.payloads[1]).toEqual({
    action: 'action_chat_feed_update',
    chat_feed_id: (await rowOf(seller))?._id,
    chat_feed_filter_types: ['all', 'active', 'selling'],
  })

  const seenBy = async (person: Person, heard: unknown) =>
    JSON.stringify([heard, await person.query('topic', { _id: topic._id })])
  expect(await seenBy(seller, sellers?.payloads)).toMatch(/Elm Row.*buyer_distance|buyer_distance.*Elm Row/)
  expect(await seenBy(seller, sellers?.payloads)).not.toContain('12.3456')
  expect(await seenBy(buyer, [])).not.toContain('buyer_distance')
  expect(await seenBy(helper, helpers?.payloads)).not.toMatch(/Elm Row|12\.3456|buyer_distance/)

  expect(await outboxOf(helper.id)).toMatchObject([{ subject: 'item_chat', text: 'You have a new message' }])
  expect(await outboxOf(buyer.id)).toEqual([])
  expect([(await rowOf(buyer))?.branch_path, (await rowOf(helper))?.branch_path]).toEqual([
    expect.stringMatching(/^\/l\//),
    undefined,
  ])
})
