import { expect, test } from 'vitest'
import { ownAddress } from '../../testing/accounts'
import { runSql } from '../../testing/backstage'
import { begunChat } from '../../testing/chats'
import { anonymousPerson, outboxOf, registeredPerson } from '../../testing/people'

test('a mail repeats no word of a stranger until the other side has answered', async () => {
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
})
