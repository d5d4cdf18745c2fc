import { expect, test } from 'vitest'
import { ErrorCode } from '../../contract/wire/errors'
import { emailPerson, logInByEmail } from '../../testing/accounts'
import { backstage, records, runSql } from '../../testing/backstage'
import { anonymousPerson, Client, Person, refusal, registeredPerson, stranger } from '../../testing/people'

test('an anonymous person gets a session whose token is stored nowhere', async () => {
  const person = await anonymousPerson()
  const { tolvane_user, priv_user } = await person.call('tolvane:get_myself')

  expect(tolvane_user).toMatchObject({
    _id: person.id,
    display_full_name: 'Anonymous User',
    follower_count: 0,
  })
  expect(priv_user).toMatchObject({ _id: person.id, is_anonymous: true, active_state: 'active' })
  expect(
    await runSql`select 1 from session where strpos(session::text, ${person.token}) > 0
      union all select 1 from kept_answer where strpos(body, ${person.token}) > 0`,
  ).toEqual([])
})

test('a former anonymous person goes on only with their own token', async () => {
  const [person, other, account] = await Promise.all([
    anonymousPerson(),
    anonymousPerson(),
    registeredPerson(),
  ])
  const continues = async (client: Client, id: string) =>
    (await client.call('tolvane:a_user_signup', { old_skygear_user_id: id })).tolvane_user._id === id

  expect(await continues(person, person.id)).toBe(true)
  expect(await continues(other, person.id)).toBe(false)
  expect(await continues(stranger(), person.id)).toBe(false)
  expect(await continues(account, account.id)).toBe(false)
})

test('logging out ends the token and its connection, and always succeeds', async () => {
  const person = await anonymousPerson()
  const listener = await person.subscribe()
  await person.logOut()
  await listener.closed

  for (const client of [person, stranger(), new Client('made-up')]) {
    await expect(client.call('tolvane:get_myself')).rejects.toMatchObject(refusal('AccessTokenNotAccepted'))
    await expect(client.logOut()).resolves.toEqual({})
  }
})

test('no device comes back with a deactivated account, and a lost one is logged out after 90 days', async () => {
  const [person, idle] = [await emailPerson(), await registeredPerson()]
  const [used, lost] = [await backstage.openSession(idle.id), await backstage.openSession(idle.id)].map(
    (login) => new Person(login),
  )
  const elsewhere = new Person(await backstage.openSession(person.id))
  await person.call('tolvane:deactivate_account')
  expect((await elsewhere.call('tolvane:get_myself')).priv_user.active_state).toBe('deactivated')
  const returned = new Person(await logInByEmail(person.email))
  await runSql`update session set used_at = now() - interval '91 days' where person_id = ${idle.id}`
  await Promise.all([idle, used].map((device) => device?.call('tolvane:get_myself')))
  // Nobody waits for the note that a session was used.
  const noted = () => runSql`
    select from session where person_id = ${idle.id} and used_at > now() - interval '1 day'`
  await expect.poll(noted).toHaveLength(2)
  await backstage.runChore('unusedSessions')

  const isIn = (device?: Person) =>
    device?.call('tolvane:get_myself').then(
      () => true,
      ({ code }) => code !== ErrorCode.AccessTokenNotAccepted,
    )
  expect(await Promise.all([returned, elsewhere, idle, used, lost].map(isIn))).toEqual([
    true,
    false,
    true,
    true,
    false,
  ])
})

test('the token of an anonymous person who is gone says so', async () => {
  const person = await anonymousPerson()
  await records.delete(person.login.priv_user)
  await expect(person.call('tolvane:get_myself')).rejects.toMatchObject(refusal('DanglingAnonymousUser'))
})

test.each(['deactivated', 'suspended', 'closed'] as const)(
  'a %s person learns their state and can do nothing else',
  async (active_state) => {
    const person = await registeredPerson({ account: { active_state } })

    expect((await person.call('tolvane:get_myself')).priv_user.active_state).toBe(active_state)
    await expect(person.call('tolvane:online_ping')).rejects.toMatchObject(refusal('NotAllowed'))
    expect(await (await person.subscribe()).closed).toBe(1008)
  },
)
