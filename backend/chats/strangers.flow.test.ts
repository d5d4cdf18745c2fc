import { expect, test } from 'vitest'
import { reference, typeless } from '../../contract/values'
import { ownAddress } from '../../testing/accounts'
import { runSql } from '../../testing/backstage'
import { addToChat, begunChat, outgoing } from '../../testing/chats'
import { foundedGroup } from '../../testing/groups'
import { anonymousPerson, outboxOf, registeredPerson } from '../../testing/people'

test('neither mails nor pushes repeat a word of a stranger until the other side has answered', async () => {
  const email = ownAddress().toLowerCase()
  const [seller, buyer] = await Promise.all([
    registeredPerson({ profile: { email_verified: true }, account: { email } }),
    anonymousPerson(),
  ])
  await buyer.call('tolvane:update_user', { full_name: 'evil.example/win now' })
  const { write } = await begunChat({ seller, buyer })
  const writeAgain = async (content: string) => {
    await runSql`delete from chat_mail where person_id = ${seller.id}`
    await write(buyer, content)
  }
  await writeAgain('Look at evil.example')
  await write(seller, 'Yes?')
  await writeAgain('Is it red?')

  const mails = (await outboxOf(email)).map(({ subject, text }) => subject + text)
  expect(mails).toEqual([
    expect.stringContaining('Is it red?'),
    ...Array(2).fill(expect.not.stringMatching(/evil|Hello|Look/i)),
  ])
  const pushes = (await outboxOf(seller.id)).map(({ text }) => text)
  expect(pushes).toEqual([expect.stringContaining('Is it red?'), ...Array(2).fill('You have a new message')])
})

test('nor to people who were put into the group or the chat where it is said, who hear of all such groups at once', async () => {
  const email = ownAddress().toLowerCase()
  const reader = await registeredPerson({ profile: { email_verified: true }, account: { email } })
  const { seller, buyer, write, chatId } = await begunChat()
  await write(seller, 'Yes?')
  await addToChat(seller, chatId, reader)
  await write(buyer, 'Look at evil.example')

  for (const group of [await foundedGroup([seller, reader]), await foundedGroup([seller, reader])]) {
    const [chat] = await seller.query('chat_feed', { group: reference('group', group._id) })
    await seller.call('tolvane:groupchat_send_message_v2', {
      ...outgoing('group_normal', 'Look at evil.example'),
      group_topic_id: typeless(chat?.group_topic?.id) ?? '',
    })
  }
  await expect.poll(() => outboxOf(email)).toHaveLength(2)
  expect(JSON.stringify(await outboxOf(email))).not.toContain('evil')
})

test('people who have confirmed nothing are news once an hour, and hide nobody who has', async () => {
  const email = ownAddress().toLowerCase()
  const seller = await registeredPerson({ profile: { email_verified: true }, account: { email } })
  const buyers = [await anonymousPerson(), await anonymousPerson()]
  for (const buyer of buyers) await begunChat({ seller, buyer })
  expect(await outboxOf(email)).toHaveLength(1)
  for (const way of ['email_verified', 'mobile_verified'])
    await begunChat({ seller, buyer: await registeredPerson({ profile: { [way]: true } }) })
  expect(await outboxOf(email)).toHaveLength(3)
})

test('whoever was added to the chats of others is mailed once an hour about all of them', async () => {
  const email = ownAddress().toLowerCase()
  const reader = await registeredPerson({ profile: { email_verified: true }, account: { email } })
  const known = { profile: { email_verified: true } }
  const seller = await registeredPerson(known)
  for (let count = 0; count < 2; count++) {
    const { buyer, write, chatId } = await begunChat({ seller, buyer: await registeredPerson(known) })
    await addToChat(seller, chatId, reader)
    await write(buyer, 'Call me')
  }
  expect(await outboxOf(email)).toHaveLength(1)
})
