import { expect, test } from 'vitest'
import { ErrorCode } from '../../contract/wire/errors'
import { codeSentTo, ownNumber } from '../../testing/accounts'
import { runSql } from '../../testing/backstage'
import { outboxOf, registeredPerson, stranger } from '../../testing/people'

const askForCode = (username: string) =>
  stranger().call('tolvane:signup_v3', { username, countryCode: '44', platform: 'android' })

const loginRequest = (username: string, password: string) => ({ country_code: '44', username, password })
const logIn = (username: string, code: string) =>
  stranger().call('tolvane:login_v2', loginRequest(username, code))

async function numberWithCode(number = ownNumber()) {
  await askForCode(number)
  return { number, code: await codeSentTo(number) }
}

const age = (number: string, minutes: number) =>
  runSql`update phone_code set created_at = created_at - ${minutes}::integer * interval '1 minute' where number = ${number}`

const guess = (number: string, times: number) =>
  Promise.allSettled(Array.from({ length: times }, () => logIn(number, 'none')))

test('the first code makes an account without a name, the next one comes back to it', async () => {
  const { number, code } = await numberWithCode()
  expect((await outboxOf(number))[0]?.text.split('\n').at(-1)).toBe(`@localhost #${code}`)
  const first = await logIn(number, code)
  expect(first).toMatchObject({
    is_new_user: true,
    tolvane_user: { mobile_verified: true, countryCode: '44', is_anonymous: false },
    priv_user: { username: number, fullName: '', login_channels: ['mobile'] },
  })
  expect(await logIn(number, (await numberWithCode(number)).code)).toMatchObject({
    is_new_user: false,
    auth_response: { user_id: first.priv_user._id },
  })
})

async function replace(number: string, code: string) {
  // A new code may be the old one by chance.
  if ((await numberWithCode(number)).code === code) await replace(number, code)
}

test.each<[string, boolean, (number: string, code: string) => Promise<unknown>]>([
  ['four wrong tries', true, (number) => guess(number, 4)],
  ['five wrong tries at once', false, (number) => guess(number, 5)],
  ['nine minutes', true, (number) => age(number, 9)],
  ['ten minutes', false, (number) => age(number, 10)],
  ['a login with it', false, logIn],
  ['a new code', false, replace],
])('after %s the code works: %s', async (_, works, happen) => {
  const { number, code } = await numberWithCode()
  await happen(number, code)
  if (works) await expect(logIn(number, code)).resolves.toMatchObject({ is_new_user: true })
  else await expect(logIn(number, code)).rejects.toMatchObject({ code: ErrorCode.WrongCredentials })
})

test('the repeats of one wrong try count once', async () => {
  const { number, code } = await numberWithCode()
  const call = { name: 'tolvane:login_v2', args: [loginRequest(number, 'none')] }
  for (let arrival = 0; arrival < 6; arrival++)
    await expect(stranger().post('fn', call, number)).rejects.toThrow()
  await expect(logIn(number, code)).resolves.toBeDefined()
})

test('a suspended number is told so and gets no code', async () => {
  const username = ownNumber()
  await registeredPerson({ account: { username, active_state: 'suspended' } })
  expect(await askForCode(username)).toEqual({ message: 'suspended' })
  expect(await outboxOf(username)).toEqual([])
})
