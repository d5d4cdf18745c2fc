import { describe, expect, test } from 'vitest'
import { ErrorCode } from '../../contract/wire/errors'
import {
  emailPerson,
  linkSentTo,
  logInByEmail,
  ownAddress,
  ownNumber,
  PASSWORD,
  press,
} from '../../testing/accounts'
import { records, runSql } from '../../testing/backstage'
import { linkPayPal } from '../../testing/deals'
import { Person, registeredPerson, stranger } from '../../testing/people'

const wrong = { code: ErrorCode.WrongCredentials }
const loggedOut = { code: ErrorCode.AccessTokenNotAccepted }

const forgot = (email: string) => stranger().call('tolvane:forgot_password', { email })

describe('signing up by e-mail', () => {
  test('makes an account that is found again whatever the case of the address', async () => {
    const { id, email, login } = await emailPerson()
    expect(login).toMatchObject({
      is_new_user: true,
      tolvane_user: { display_full_name: 'Robin T.', display_first_name: 'Robin', email_verified: false },
      priv_user: {
        email,
        fullName: 'robin tester',
        login_channels: ['email'],
        should_blocked_for_not_email_verified: false,
      },
    })
    expect((await logInByEmail(email.toUpperCase())).auth_response?.user_id).toBe(id)
    await expect(emailPerson(email.toLowerCase())).rejects.toThrow('user duplicated')
    await expect(logInByEmail(ownAddress())).rejects.toThrow('user not exists')
  })

  test('twice at once makes one account', async () => {
    const email = ownAddress()
    await Promise.allSettled([emailPerson(email), emailPerson(email)])
    expect(await records.count('priv_user', { email })).toBe(1)
  })

  test('keeps equal passwords as different hashes', async () => {
    const ids = (await Promise.all([emailPerson(), emailPerson()])).map(({ id }) => id)
    const rows = await runSql`select distinct hash from password where person_id = any(${ids})`
    expect(rows).toHaveLength(2)
    expect(JSON.stringify(rows)).not.toContain(PASSWORD)
  })

  test.each([
    [{ full_name: ' tolvane SUPPORT ' }, ErrorCode.TellThePerson],
    [{ full_name: '  ' }, ErrorCode.Malformed],
    [{ password: ' 1234567 ' }, ErrorCode.Malformed],
    [{ email: 'a@example.com\nBcc: b@example.com' }, ErrorCode.Malformed],
    [{ profile_pic_asset_name: 'never-uploaded.jpg' }, ErrorCode.Malformed],
  ])('is refused with %j', async (fault, code) => {
    const request = { email: ownAddress(), full_name: 'Robin', password: PASSWORD, ...fault }
    await expect(stranger().call('tolvane:signup_with_email', request)).rejects.toMatchObject({ code })
  })
})

test('ten wrong passwords, even sent at once, lock the account for a quarter of an hour', async () => {
  const { id, email } = await emailPerson()
  const refusals = await Promise.all(
    Array.from({ length: 12 }, () => logInByEmail(email, 'a wild guess').catch((error) => error.message)),
  )
  expect(refusals.filter((message) => message === 'wrong password')).toHaveLength(10)
  await expect(logInByEmail(email)).rejects.toThrow('Forgot password')
  await runSql`update wrong_password set created_at = now() - interval '15 minutes' where person_id = ${id}`
  await expect(logInByEmail(email)).resolves.toBeDefined()
})

test('changing the password needs the old one, and ends the other sessions and what they have linked', async () => {
  const here = await emailPerson()
  const elsewhere = new Person(await logInByEmail(here.email))
  const change = (old_password: string) =>
    here.post('client', { operation: 'change_password', old_password, new_password: 'battery staple' })

  await linkPayPal(elsewhere)
  await expect(change('a wild guess')).rejects.toMatchObject(wrong)
  await change(PASSWORD)
  expect((await here.call('tolvane:get_myself')).priv_user.paypal_merchant_id).toBe('')
  await expect(elsewhere.call('tolvane:get_myself')).rejects.toMatchObject(loggedOut)
  await expect(logInByEmail(here.email)).rejects.toMatchObject(wrong)
  await expect(logInByEmail(here.email, 'battery staple')).resolves.toBeDefined()
})

describe('a forgotten password', () => {
  test('is replaced on the page of the mailed link, by one that the account never had, and ends every session', async () => {
    const person = await emailPerson()
    const change = { operation: 'change_password', old_password: PASSWORD, new_password: 'of a thief' }
    await new Person(await logInByEmail(person.email)).post('client', change)
    await forgot(person.email)
    const link = await linkSentTo(person.email)
    for (const password of ['short', PASSWORD, 'of a thief'])
      expect((await press(link, { password })).status).toBe(400)
    expect((await press(link, { password: 'battery staple' })).status).toBe(200)

    await expect(person.call('tolvane:get_myself')).rejects.toMatchObject(loggedOut)
    await expect(logInByEmail(person.email)).rejects.toMatchObject(wrong)
    expect((await logInByEmail(person.email, 'battery staple')).tolvane_user.email_verified).toBe(true)
  })

  test('is no way into an account into which the address was merely typed', async () => {
    const email = ownAddress()
    await registeredPerson({ account: { email, username: ownNumber(), login_channels: ['mobile'] } })
    await expect(forgot(email)).rejects.toThrow('not been confirmed')
    for (const address of [ownAddress(), '']) await expect(forgot(address)).rejects.toThrow('user not exists')
  })
})
