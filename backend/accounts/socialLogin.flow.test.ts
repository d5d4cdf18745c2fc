import { randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import { SOCIAL_PROVIDERS, type SocialProvider } from '../../contract/people/account'
import { ErrorCode } from '../../contract/wire/errors'
import {
  codeSentTo,
  emailPerson,
  linkSentTo,
  logInByEmail,
  ownAddress,
  press,
  standInToken,
  verifyAddress,
} from '../../testing/accounts'
import { records, runSql } from '../../testing/backstage'
import { linkPayPal } from '../../testing/deals'
import { outboxOf, Person, registeredPerson, stranger } from '../../testing/people'

const logIn = (type: SocialProvider, access_token: string) =>
  stranger().call('tolvane:login_with_social', { type, access_token, country_code: '44' })

const logInAs = async (email: string, verified?: 'on') =>
  logIn('google', await standInToken('google', { name: 'Robin', email, ...(verified && { verified }) }))

test.each(SOCIAL_PROVIDERS)('the stand-in for %s makes an account and finds it again', async (provider) => {
  const name = randomUUID()
  const first = await logIn(provider, await standInToken(provider, { name }))
  expect(first).toMatchObject({
    is_new_user: true,
    tolvane_user: { [`${provider}_verified`]: true, email_verified: false, countryCode: '44' },
    priv_user: { login_channels: [provider] },
  })
  expect(await logIn(provider, await standInToken(provider, { name }))).toMatchObject({
    is_new_user: false,
    priv_user: { _id: first.priv_user._id },
  })
})

test("a token of the stand-in is refused for another provider and with another person's claims", async () => {
  const token = await standInToken('google', { name: 'Robin' })
  const other = await standInToken('google', { name: 'Kim' })
  const forged = other.slice(0, other.lastIndexOf('.')) + token.slice(token.lastIndexOf('.'))
  await expect(logIn('apple', token)).rejects.toMatchObject({ code: ErrorCode.WrongCredentials })
  await expect(logIn('google', forged)).rejects.toMatchObject({ code: ErrorCode.WrongCredentials })
})

test('only an address that the provider calls verified joins its account', async () => {
  const person = await emailPerson()
  await verifyAddress(person.email)
  const unproved = await logIn('apple', await standInToken('apple', { name: 'Robin', email: person.email }))
  expect(unproved.is_new_user).toBe(true)
  expect(unproved.priv_user.email).toBeUndefined()

  expect(await logInAs(person.email.toLowerCase(), 'on')).toMatchObject({
    is_new_user: false,
    priv_user: { _id: person.id, login_channels: ['email', 'google'] },
  })
  await expect(logInByEmail(person.email)).resolves.toBeDefined()
})

test('who signed up under an address without proving it is locked out when its owner comes', async () => {
  const squatter = await emailPerson()
  // The squatter's PayPal account must go too, or it would get the owner's money.
  await linkPayPal(squatter)
  expect(await logInAs(squatter.email, 'on')).toMatchObject({
    tolvane_user: { _id: squatter.id, email_verified: true },
    priv_user: { login_channels: ['google'], paypal_merchant_id: '' },
  })
  await expect(squatter.call('tolvane:get_myself')).rejects.toMatchObject({
    code: ErrorCode.AccessTokenNotAccepted,
  })
  await expect(logInByEmail(squatter.email)).rejects.toMatchObject({ code: ErrorCode.WrongCredentials })
})

test('a provider that vouches for the former address undoes nothing, and opens nothing', async () => {
  const person = await emailPerson()
  await verifyAddress(person.email)
  await person.call('tolvane:update_user', { email: ownAddress() })
  await expect(logInAs(person.email, 'on')).rejects.toThrow('was changed')
  await expect(person.call('tolvane:get_myself')).resolves.toBeDefined()
})

test.each([
  ['example.com', 'stays ended'],
  ['gmail.com', 'comes back'],
])(
  'a login by Google with an address at %s is mailed to its owner, and %s after a forgotten password',
  async (host, fate) => {
    const person = await emailPerson(`${randomUUID()}@${host}`)
    await verifyAddress(person.email)
    await logInAs(person.email, 'on')
    expect((await outboxOf(person.email))[0]?.subject).toContain('logged in to your account with Google')
    await stranger().call('tolvane:forgot_password', { email: person.email })
    await press(await linkSentTo(person.email), { password: 'battery staple' })
    const again = logInAs(person.email, 'on')
    if (fate === 'comes back') expect((await again).priv_user._id).toBe(person.id)
    else await expect(again).rejects.toThrow('has ended')
  },
)

test('whose only login and mailbox are gone confirms a new address after a month, from inside the account', async () => {
  const email = ownAddress()
  const person = new Person(await logInAs(ownAddress(), 'on'))
  await person.call('tolvane:update_user', { email })
  const link = await linkSentTo(email)
  await runSql`update former_address set created_at = now() - interval '31 days' where person_id = ${person.id}`
  await runSql`update session set created_at = now() - interval '31 days' where person_id = ${person.id}`
  await press(link)
  expect((await press(link, { proof: await codeSentTo(person.id) })).status).toBe(200)
})

test('a stranger who was suspended under an address does not keep out its owner', async () => {
  const squatter = await emailPerson()
  await records.update({ recordType: 'priv_user', _id: squatter.id }, { active_state: 'suspended' })
  expect(await logInAs(squatter.email, 'on')).toMatchObject({
    is_new_user: true,
    priv_user: { email: squatter.email, active_state: 'active' },
  })
})

test('an account with another way in loses an unproved address, and nothing else', async () => {
  const email = ownAddress()
  const typist = await registeredPerson({ account: { email, login_channels: ['mobile'] } })
  expect(await logInAs(email, 'on')).toMatchObject({ is_new_user: true, priv_user: { email } })
  expect((await typist.call('tolvane:get_myself')).priv_user).toMatchObject({
    email: '',
    login_channels: ['mobile'],
  })
})

test('whoever has only a social login confirms an address by logging in, with a code from inside the account', async () => {
  const email = ownAddress()
  const logInAgain = async () => logIn('facebook', await standInToken('facebook', { name: email }))
  const person = new Person(await logInAgain())
  await runSql`update session set created_at = now() - interval '2 hours' where person_id = ${person.id}`
  await person.call('tolvane:update_user', { email, full_name: 'Vera Victim' })
  const link = await linkSentTo(email)
  // A stranger may have given the account the name of the address's owner.
  expect((await press(link, { proof: 'Vera Victim' })).status).toBe(400)
  expect(await (await press(link)).text()).toContain('log in again')
  await logInAgain()
  await press(link)
  expect((await press(link, { proof: await codeSentTo(person.id) })).status).toBe(200)
  expect((await person.call('tolvane:get_myself')).tolvane_user.email_verified).toBe(true)
})
