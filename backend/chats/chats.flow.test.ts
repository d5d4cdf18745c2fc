import { randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import type { ChatRecordType } from '../../contract/deals/chatRecords'
import type { PrivUser } from '../../contract/people/peopleRecords'
import { NO_ID, type TypedId, typeless } from '../../contract/values'
import { chatFeedChannel } from '../../contract/wire/channels'
import { emailPerson, logInByEmail, PASSWORD } from '../../testing/accounts'
import { backstage, records, runSql } from '../../testing/backstage'
import { addToChat, begunChat, inboxOf, messagesOf, outgoing, writingAbout } from '../../testing/chats'
import { anonymousPerson, outboxOf, type Person, refusal, registeredPerson } from '../../testing/people'
import { storedGroup, storedListing, storedTopic } from '../../testing/storedRecords'

const typesIn = async (reader: Person, chatId: TypedId<ChatRecordType>) =>
  (await messagesOf(reader, chatId)).map(({ type }) => type)

test('a message that arrives twice is stored and counted once, and its id serves no other chat', async () => {
  const { seller, buyer, listing, write, chatId } = await begunChat({ buyer: await anonymousPerson() })
  const id = randomUUID()
  await Promise.all([write(buyer, 'Still there?', id), write(buyer, 'Still there?', id)])
  expect(await messagesOf(seller, chatId)).toMatchObject([
    { _id: id, sender: buyer.reference },
    { content: 'Hello', prev_message_id: null },
  ])
  expect(await inboxOf(seller)).toMatchObject([
    { cached_message_count: 2, $transient: { product: { topic_count: 1 } } },
  ])

  const other = await registeredPerson()
  await expect(writingAbout(listing, other.id)(other, 'Mine', id)).rejects.toMatchObject(refusal('Malformed'))
  await expect(writingAbout(listing, other.id)(seller, 'Want it?')).rejects.toMatchObject(
    refusal('NotAllowed'),
  )
})

test('a stranger reads and changes nothing of a chat', async () => {
  const { seller, buyer, listing, write, chatId } = await begunChat()
  const stranger = await registeredPerson()
  const [row] = await inboxOf(seller)
  const ofTopic = { topic_typed_id: chatId }
  const attempts = await Promise.allSettled([
    write(stranger, 'Hi'),
    messagesOf(stranger, chatId),
    stranger.call('tolvane:fetch_item_chat', { product_id: listing._id, topic_id: chatId }),
    stranger.call('tolvane:fetch_topic_members', { topic_id: chatId }),
    stranger.call('tolvane:rebuildMessagesLinkedList', { chat_typed_id: chatId }),
    stranger.call('tolvane:clear_chat_feed_by_chat_typed_id', chatId),
    stranger.call('tolvane:add_chat_members', {
      ...ofTopic,
      tolvane_user_typed_ids: [stranger.reference.id],
    }),
    stranger.call('tolvane:join_chat', { ...ofTopic, token: '', invited_by_typed_id: buyer.reference.id }),
    stranger.call('tolvane:reload_item_chat_link', ofTopic),
    stranger.call('tolvane:chat_remove_member', { ...ofTopic, member_typed_id: buyer.reference.id }),
    stranger.call('tolvane:seller_ensure_topic', {
      product_typed_id: listing.id,
      buyer_typed_id: buyer.reference.id,
    }),
  ])
  expect(attempts).toMatchObject(attempts.map(() => ({ reason: refusal('NotAllowed') })))
  await expect(stranger.call('tolvane:archiveChatFeed', row?._id ?? '')).rejects.toMatchObject(
    refusal('NotFound'),
  )
  const asked = { chat_feed_typed_id: row?.id, updated_at_in_ms: null }
  expect(await stranger.call('tolvane:fetch_chat_feeds', asked)).toMatchObject({ chat_feeds: [] })
  expect((await stranger.call('tolvane:fetch_item_chat', { product_id: listing._id })).topic).toBeUndefined()
})

test('a block stops both sides, and tells each whose it is', async () => {
  const { seller, buyer, listing, write } = await begunChat({ buyer: await anonymousPerson() })
  await buyer.call('tolvane:block_user', { tolvane_user_typed_id: seller.reference.id })
  await expect(write(buyer, 'Hi')).rejects.toThrow('sender_blocked_recipient')
  await expect(write(seller, 'Hi')).rejects.toThrow('sender_is_blocked_by_recipient')
  const { blocked_users } = await buyer.call('tolvane:fetch_item_chat', { product_id: listing._id })
  expect(blocked_users).toMatchObject([{ block_by: buyer.id, block_user: seller.id }])
})

test('nobody reaches across a block through a guest, and a guest who is blocked is out', async () => {
  const { seller, buyer, write, chatId } = await begunChat()
  const [guest, friend] = await Promise.all([registeredPerson(), registeredPerson()])
  const add = (person: Person) => addToChat(buyer, chatId, person)
  const block = (person: Person) =>
    seller.call('tolvane:block_user', { tolvane_user_typed_id: person.reference.id })
  for (const person of [guest, friend]) await add(person)
  expect(await inboxOf(guest)).toHaveLength(1)
  await block(guest)
  const reading = [
    write(guest, 'Hi'),
    messagesOf(guest, chatId),
    guest.query('topic', { _id: typeless(chatId) }),
  ]
  expect(await Promise.allSettled(reading)).toMatchObject([
    { reason: refusal('NotAllowed') },
    { reason: refusal('NotAllowed') },
    { value: [] },
  ])
  expect(await inboxOf(guest)).toEqual([])
  await write(friend, 'Hi')
  await block(buyer)
  await expect(write(friend, 'Hi')).rejects.toThrow('sender_is_blocked_by_recipient')
  await expect(add(await registeredPerson())).rejects.toThrow('sender_is_blocked_by_recipient')
})

test('a visitor who logs in takes the chat out of the inbox of a guest whom the account has blocked', async () => {
  const [account, guest] = await Promise.all([emailPerson(), registeredPerson()])
  await account.call('tolvane:block_user', { tolvane_user_typed_id: guest.reference.id })
  const { seller, buyer, chatId } = await begunChat({ buyer: await anonymousPerson() })
  await addToChat(seller, chatId, guest)
  expect(await inboxOf(guest)).toHaveLength(1)
  await logInByEmail(account.email, PASSWORD, buyer)
  expect(await inboxOf(guest)).toEqual([])
})

test('only a free listing gets a chat by being opened, and that stands in no inbox', async () => {
  const [seller, buyer] = await Promise.all([registeredPerson(), registeredPerson()])
  const open = async (price: number, skip_ensure_topic?: boolean) => {
    const listing = await storedListing(seller, { price })
    return (await buyer.call('tolvane:fetch_item_chat', { product_id: listing._id, skip_ensure_topic })).topic
      ?.state
  }
  expect([await open(0), await open(0, true), await open(5)]).toEqual(['state_listing', undefined, undefined])
  expect(await inboxOf(seller)).toEqual([])
})

test('reading and archiving keep a row in its place; an old one leaves "active"; news bring it back', async () => {
  const { seller, buyer, write, chatId } = await begunChat()
  await runSql`update chat_feed set _updated_at = now() - interval '15 days' where topic = ${typeless(chatId)}`
  const [row] = await inboxOf(seller, { chat_feed_filter_type: 'active' })
  const listener = await seller.subscribe(chatFeedChannel(seller.id))
  await seller.call('tolvane:clear_chat_feed_by_chat_typed_id', chatId)
  await expect
    .poll(() => listener.payloads)
    .toMatchObject([
      { action: 'action_chat_feed_delete', chat_feed_filter_types: ['active'] },
      { action: 'action_chat_feed_update', chat_feed_filter_types: ['all', 'selling'] },
    ])
  expect(await inboxOf(seller, { chat_feed_filter_type: 'active' })).toEqual([])
  expect(await inboxOf(buyer, { chat_feed_filter_type: 'selling' })).toEqual([])

  await seller.call('tolvane:archiveChatFeed', row?._id ?? '')
  expect(await inboxOf(seller, { is_archived: true })).toMatchObject([
    { updatedAt: row?.updatedAt, cached_message_count: 0 },
  ])
  await write(seller, 'Yes')
  expect(await inboxOf(seller)).toEqual([])
  await write(buyer, 'Good')
  expect(await inboxOf(seller)).toMatchObject([{ cached_message_count: 1 }])
})

test('rows whose messages share a millisecond get times of their own', async () => {
  const seller = await registeredPerson()
  const listing = await storedListing(seller)
  const at = new Date()
  for (const buyer of await Promise.all([1, 2, 3].map(() => registeredPerson())))
    await backstage.postMessages(
      await storedTopic(listing, buyer),
      [{ senderId: buyer.id, type: 'normal' }],
      { at },
    )
  expect((await inboxOf(seller)).map(({ updatedAt }) => Number(updatedAt) - Number(at))).toEqual([2, 1, 0])
})

test('a new password ends the links by which others could be invited', async () => {
  const [buyer, guest] = [await emailPerson(), await registeredPerson()]
  const { chatId } = await begunChat({ buyer })
  const [link] = await runSql<{ token: string }>`
    select parameters->>'token' as token from deep_link where target = ${chatId} and invited_by = ${buyer.reference.id}`
  const change = { old_password: PASSWORD, new_password: 'battery staple' }
  await buyer.post('client', { operation: 'change_password', ...change })
  const joining = { topic_typed_id: chatId, token: `${link?.token}`, invited_by_typed_id: buyer.reference.id }
  await expect(guest.call('tolvane:join_chat', joining)).rejects.toMatchObject(refusal('NotAllowed'))
})

test('people are added, join by the present link, leave and are removed', async () => {
  const { seller, buyer, write, chatId } = await begunChat()
  const [friend, guest] = await Promise.all([registeredPerson(), registeredPerson()])
  const ofTopic = { topic_typed_id: chatId }
  const tokenOfBuyer = async () => {
    const [link] = await runSql<{ token: string }>`
      select parameters->>'token' as token from deep_link where target = ${chatId} and invited_by = ${buyer.reference.id}`
    return { ...ofTopic, token: link?.token ?? '', invited_by_typed_id: seller.reference.id }
  }
  await addToChat(seller, chatId, friend, buyer)
  const former = await tokenOfBuyer()
  await buyer.call('tolvane:reload_item_chat_link', ofTopic)
  await expect(guest.call('tolvane:join_chat', former)).rejects.toMatchObject(refusal('NotAllowed'))
  const { chat_feed } = await guest.call('tolvane:join_chat', await tokenOfBuyer())
  expect((await guest.call('tolvane:join_chat', former)).chat_feed.id).toBe(chat_feed.id)
  expect(
    (await friend.call('tolvane:fetch_topic_members', { topic_id: chatId })).topic_tolvane_users,
  ).toMatchObject([
    { tolvane_user: friend.reference, invited_by: seller.reference },
    { tolvane_user: guest.reference, invited_by: buyer.reference },
  ])
  await write(guest, 'Looks fine')

  const removal = { ...ofTopic, member_typed_id: guest.reference.id }
  await expect(friend.call('tolvane:chat_remove_member', removal)).rejects.toMatchObject(
    refusal('NotAllowed'),
  )
  await expect(buyer.call('tolvane:leave_chat', ofTopic)).rejects.toMatchObject(refusal('NotAllowed'))
  await seller.call('tolvane:chat_remove_member', removal)
  await friend.call('tolvane:leave_chat', ofTopic)
  expect([await inboxOf(guest), await inboxOf(friend)]).toEqual([[], []])
  await expect(messagesOf(guest, chatId)).rejects.toMatchObject(refusal('NotAllowed'))
  expect(await typesIn(buyer, chatId)).toEqual([
    'system:leave_chat',
    'system:remove_user',
    'normal',
    'system:join_chat',
    'system:join_chat',
    'normal',
  ])
})

test('a team comes into every chat of the listing, and goes with the team or the membership', async () => {
  const { seller, listing, write, chatId } = await begunChat()
  const [mate, leaver] = await Promise.all([registeredPerson(), registeredPerson()])
  const { group, chat, memberships } = await storedGroup([seller, mate, leaver])
  const team = { product_typed_id: listing.id, group_typed_id: group.id }
  await expect(mate.call('tolvane:product_add_team', team)).rejects.toMatchObject(refusal('NotAllowed'))
  const own = { ...team, product_typed_id: (await storedListing(mate)).id }
  await expect(mate.call('tolvane:product_add_team', own)).rejects.toMatchObject(refusal('NotAllowed'))
  await seller.call('tolvane:product_add_team', team)
  await write(mate, 'I can hand it over')
  expect(await typesIn(mate, chat.id)).toEqual(['product:by_team'])
  const kindsIn = async (person: Person) => (await inboxOf(person)).map((row) => row.feed_type).sort()
  expect(await kindsIn(leaver)).toEqual(['group', 'normal'])

  await Promise.all(memberships.slice(2).map((membership) => leaver.delete(membership)))
  const told = await mate.subscribe(mate.channel)
  await seller.call('tolvane:product_remove_team', team)
  expect([await kindsIn(leaver), await kindsIn(mate)]).toEqual([[], ['group']])
  await expect
    .poll(() => told.payloads)
    .toContainEqual({ action: 'action_user_removed_from_chat', topic_typed_id: chatId })
  await told.close()
  await expect(messagesOf(mate, chatId)).rejects.toMatchObject(refusal('NotAllowed'))
})

test('a team reads nothing while one of it is across a block with the seller, and comes back with its end', async () => {
  const { seller, listing } = await begunChat()
  const [mate, other] = await Promise.all([registeredPerson(), registeredPerson()])
  const { group } = await storedGroup([seller, mate, other])
  await seller.call('tolvane:product_add_team', { product_typed_id: listing.id, group_typed_id: group.id })
  const numbers = async () => Promise.all([mate, other].map(async (person) => (await inboxOf(person)).length))
  expect(await numbers()).toEqual([2, 2])
  await mate.call('tolvane:block_user', { tolvane_user_typed_id: seller.reference.id })
  expect(await numbers()).toEqual([1, 1])
  await mate.call('tolvane:unblock_user', { tolvane_user_typed_id: seller.reference.id })
  expect(await numbers()).toEqual([2, 2])
})

test('a group message is pushed to all but its writer and those who have muted the group', async () => {
  const people = await Promise.all([registeredPerson(), registeredPerson(), registeredPerson()])
  const { chat, memberships } = await storedGroup(people)
  for (const muted of memberships.slice(2))
    await records.update(muted, { mute_until: new Date(Date.now() + 60_000) })
  const message = { ...outgoing('group_normal', 'Seeds?'), group_topic_id: chat._id }
  await expect(
    (await registeredPerson()).call('tolvane:groupchat_send_message_v2', message),
  ).rejects.toMatchObject(refusal('NotAllowed'))
  await people[0].call('tolvane:groupchat_send_message_v2', message)
  expect(await Promise.all(people.map(async ({ id }) => (await outboxOf(id)).length))).toEqual([0, 1, 0])
  expect(await inboxOf(people[2])).toMatchObject([{ feed_type: 'group', cached_message_count: 1 }])
})

test.each<[PrivUser['dm_control'], 'follows' | 'blocks' | 'has written to' | 'nothing', string | undefined]>([
  [undefined, 'nothing', undefined],
  [['nobody'], 'follows', 'nobody_can_dm_recipient'],
  [['nobody'], 'has written to', undefined],
  [['nobody'], 'blocks', 'sender_is_blocked_by_recipient'],
  [['my_followers'], 'nothing', 'recipient_does_not_follow_sender'],
  [['my_followers'], 'follows', undefined],
])('a direct message to somebody who accepts %s and %s the sender: %s', async (dm_control, tie, refused) => {
  const [sender, recipient] = await Promise.all([
    registeredPerson(),
    registeredPerson({ account: { dm_control } }),
  ])
  if (tie === 'follows') await runSql`insert into follow values (${recipient.id}, ${sender.id})`
  if (tie === 'blocks')
    await recipient.call('tolvane:block_user', { tolvane_user_typed_id: sender.reference.id })
  const write = (from: Person, to: Person) =>
    from.call('tolvane:directchat_send_message_v1', {
      ...outgoing('direct:normal', 'Hi'),
      recipient_id: to.id,
    })
  if (tie === 'has written to') await write(recipient, sender)
  const reasonOf = (call: Promise<unknown>) =>
    call.then(
      () => undefined,
      ({ message }) => message,
    )
  const to = { recipient_id: recipient.id }
  expect(await reasonOf(sender.call('tolvane:directchat_check_permission', to))).toBe(refused)
  expect(await reasonOf(write(sender, recipient))).toBe(refused)
  const product_id = (await storedListing(sender))._id
  await sender.call('tolvane:directchat_send_product_messages_v1', {
    product_id,
    recipient_ids: [recipient.id],
  })
  expect(await inboxOf(recipient)).toMatchObject(
    refused ? [] : [{ feed_type: 'direct', cached_message_count: 2 }],
  )
})

test('support welcomes whoever opens its chat, once, and answers no feedback with an unread message', async () => {
  const [visitor, critic] = await Promise.all([anonymousPerson(), anonymousPerson()])
  const writeTo = (person: Person, content: string) =>
    person.call('tolvane:directchat_send_message_to_support_v1', { content })
  await writeTo(critic, 'Too red')
  expect(await inboxOf(critic)).toMatchObject([{ cached_message_count: 0 }])

  await visitor.call('tolvane:fetchTolvaneSupportChatTypedId')
  await writeTo(visitor, 'Help')
  const { chat_typed_id } = await visitor.call('tolvane:fetchTolvaneSupportChatTypedId')
  const rows = await inboxOf(visitor)
  expect(rows).toMatchObject([{ id: chat_typed_id, feed_type: 'tolvanebot' }])
  expect(await messagesOf(visitor, rows[0]?.direct_topic?.id ?? NO_ID)).toMatchObject([
    { content: 'Help', a_user_sender: { id: `a_user/${visitor.id}` } },
    { content: expect.stringContaining('welcome') },
  ])
})

test('a broken chain is made whole again', async () => {
  const { buyer, write, chatId } = await begunChat()
  const { message_record } = await write(buyer, 'Two')
  await write(buyer, 'Three')
  await records.delete(message_record)
  await buyer.call('tolvane:rebuildMessagesLinkedList', { chat_typed_id: chatId })
  const [three, hello] = await messagesOf(buyer, chatId)
  expect([three?.prev_message_id?.id, hello?.prev_message_id]).toEqual([hello?.id, null])
})

test('the silent side is reminded once of a message that has waited for a day, and mailed once an hour', async () => {
  const email = `${randomUUID()}@example.com`
  const seller = await registeredPerson({ profile: { email_verified: true }, account: { email } })
  const { buyer, write, chatId } = await begunChat({ seller })
  const wait = async () => {
    await write(buyer, 'Anybody?')
    const timestamp = new Date(Date.now() - 25 * 3600_000).toISOString()
    await records.update(await records.require('topic', chatId), { timestamp })
    await backstage.runChore('unansweredMessages')
  }
  await wait()
  await wait()
  expect(await typesIn(buyer, chatId)).toEqual(['normal', 'system:snoozed_reminder', 'normal', 'normal'])
  expect(await outboxOf(email)).toMatchObject([
    { kind: 'mail', text: expect.stringContaining(`open/${chatId}`) },
  ])
})

test('a reminder that fails holds up no other', async () => {
  const [broken, sound] = await Promise.all([begunChat(), begunChat()])
  const change = async (chatId: TypedId<'topic'>, changes: object) =>
    records.update(await records.require('topic', chatId), changes)
  const timestamp = new Date(Date.now() - 25 * 3600_000).toISOString()
  await change(broken.chatId, { timestamp, metadata: 'unreadable' })
  await change(sound.chatId, { timestamp })
  await backstage.runChore('unansweredMessages')
  await change(broken.chatId, { metadata: '{}' })
  expect(await typesIn(sound.buyer, sound.chatId)).toEqual(['system:snoozed_reminder', 'normal'])
})
