import { describe, expect, test } from 'vitest'
import { emailPerson, linkSentTo, ownAddress, PASSWORD, press, verifyAddress } from '../../testing/accounts'
import { records, runSql } from '../../testing/backstage'
import type { Person } from '../../testing/people'

const fields = { password: 'battery staple', proof: PASSWORD }

describe.each<[string, (person: Person, email: string) => Promise<unknown>]>([
  ['verify-email', (person) => person.call('tolvane:resend_verification_email')],
  ['reset-password', (person, email) => person.call('tolvane:forgot_password', { email })],
  ['close-account', (person) => person.call('tolvane:close_account')],
])('a link to %s', (purpose, ask) => {
  async function personWithLink() {
    const person = await emailPerson(`o'${ownAddress()}`)
    await ask(person, person.email)
    return { person, link: await linkSentTo(person.email) }
  }

  test('does nothing when it is opened, and works on one press only', async () => {
    const { person, link } = await personWithLink()
    const before = await records.require('priv_user', person.id)
    expect(await (await fetch(link)).text()).toContain('<strong>o&#39;Robin')
    expect(await records.require('priv_user', person.id)).toEqual(before)

    const presses = await Promise.all([press(link, fields), press(link, fields)])
    expect(presses.map(({ status }) => status).sort()).toEqual([200, 410])
    expect(await records.require('priv_user', person.id)).not.toEqual(before)
  })

  test.each<[string, (person: Person) => Promise<unknown>]>([
    [
      '24 hours',
      ({ id }) =>
        runSql`update account_link set created_at = now() - interval '24 hours' where person_id = ${id}`,
    ],
    [
      'its address, once another one is verified',
      async (person) => {
        const email = ownAddress()
        await person.call('tolvane:update_user', { email })
        await verifyAddress(email)
      },
    ],
  ])('ends with %s', async (_, happen) => {
    const { person, link } = await personWithLink()
    await happen(person)
    expect((await press(link, fields)).status).toBe(410)
  })

  test('serves no other purpose', async () => {
    const { link } = await personWithLink()
    const other = purpose === 'close-account' ? 'reset-password' : 'close-account'
    expect((await press(link.replace(purpose, other), fields)).status).toBe(410)
  })
})
