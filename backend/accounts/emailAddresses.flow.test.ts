import { expect, test } from 'vitest'
import {
  codeSentTo,
  emailPerson,
  linkSentTo,
  logInByEmail,
  ownAddress,
  ownNumber,
  press,
  standInToken,
  verifyAddress,
} from '../../testing/accounts'
import { runSql } from '../../testing/backstage'
import { linkPayPal } from '../../testing/deals'
import { outboxOf, Person, refusal, registeredPerson, stranger } from '../../testing/people'

const forgot = (email: string) => stranger().call('tolvane:forgot_password', { email })
const isVerified = async (person: Person) =>
  (await person.call('tolvane:get_myself')).tolvane_user.email_verified

test('a stolen token does not become the account: the former address is told, and takes it back', async () => {
  const stolen = await emailPerson()
  await verifyAddress(stolen.email)
  const thiefs = ownAddress()
  await linkPayPal(stolen)
  expect((await outboxOf(stolen.email))[0]?.subject).toContain('PayPal account was linked')
  await stolen.call('tolvane:update_user', { email: thiefs })
  expect((await outboxOf(stolen.email))[0]?.subject).toContain('was changed')

  await expect(forgot(thiefs)).rejects.toThrow('not been confirmed')
  expect((await press(await linkSentTo(thiefs), { proof: 'a wild guess' })).status).toBe(400)
  await stolen.call('tolvane:close_account')
  expect(await linkSentTo(stolen.email)).toContain('close-account')
  await expect(logInByEmail(stolen.email)).resolves.toBeDefined()

  await forgot(stolen.email)
  await press(await linkSentTo(stolen.email), { password: 'battery staple' })
  await expect(stolen.call('tolvane:get_myself')).rejects.toMatchObject(refusal('AccessTokenNotAccepted'))
  expect(await logInByEmail(stolen.email, 'battery staple')).toMatchObject({
    priv_user: { email: stolen.email, paypal_merchant_id: '' },
    tolvane_user: { email_verified: true },
  })
})

test('a thief who knows the password does not stay in the account', async () => {
  const owner = await emailPerson()
  await verifyAddress(owner.email)
  const thief = new Person(await logInByEmail(owner.email))
  const thiefs = ownAddress()
  await thief.call('tolvane:update_user', { email: thiefs })
  await verifyAddress(thiefs)
  const logInWithGoogle = async () => {
    const access_token = await standInToken('google', { name: 'Thief', email: thiefs, verified: 'on' })
    return stranger().call('tolvane:login_with_social', { type: 'google', access_token, country_code: '44' })
  }
  expect((await logInWithGoogle()).priv_user._id).toBe(owner.id)
  // Else the mere session could end the rights of an address that the owner has just confirmed.
  for (const email of [ownAddress(), owner.email])
    await expect(thief.call('tolvane:update_user', { email })).rejects.toThrow('this week')

  await forgot(owner.email)
  await press(await linkSentTo(owner.email), { password: 'battery staple' })
  expect(await logInByEmail(owner.email, 'battery staple')).toMatchObject({
    priv_user: { _id: owner.id, email: owner.email },
  })
  await expect(thief.call('tolvane:get_myself')).rejects.toMatchObject(refusal('AccessTokenNotAccepted'))
  await expect(logInWithGoogle()).rejects.toThrow('has ended')
})

test('a thief who changes the address cannot end the link by which its owner comes back', async () => {
  const stolen = await emailPerson()
  await verifyAddress(stolen.email)
  await forgot(stolen.email)
  const link = await linkSentTo(stolen.email)
  const thiefs = ownAddress()
  await stolen.call('tolvane:update_user', { email: thiefs })
  await verifyAddress(thiefs)
  await forgot(thiefs)
  expect((await press(await linkSentTo(thiefs), { password: 'of a thief' })).status).toBe(200)
  expect((await press(link, { password: 'battery staple' })).status).toBe(200)
  expect((await logInByEmail(stolen.email, 'battery staple')).priv_user.email).toBe(stolen.email)
})

test('who has changed a verified address keeps the new one when the password is forgotten', async () => {
  const person = await emailPerson()
  await verifyAddress(person.email)
  const email = ownAddress()
  await person.call('tolvane:update_user', { email })
  await verifyAddress(email)
  await forgot(email)
  await press(await linkSentTo(email), { password: 'battery staple' })
  expect((await logInByEmail(email, 'battery staple')).priv_user.email).toBe(email)
})

test('a mistyped address has no rights once it is corrected', async () => {
  const person = await emailPerson()
  const email = ownAddress()
  await person.call('tolvane:update_user', { email })
  await expect(forgot(person.email)).rejects.toThrow('user not exists')
  expect((await emailPerson(person.email)).id).not.toBe(person.id)
  await forgot(email)
  await press(await linkSentTo(email), { password: 'battery staple' })
  expect((await logInByEmail(email, 'battery staple')).priv_user._id).toBe(person.id)
})

test('whoever returns to an address that was never verified gets a link that works', async () => {
  const person = await emailPerson()
  await person.call('tolvane:update_user', { email: ownAddress() })
  await person.call('tolvane:update_user', { email: person.email })
  await verifyAddress(person.email)
  expect(await isVerified(person)).toBe(true)
})

test("the owner's press on the link gives a squatter nothing", async () => {
  const squatter = await emailPerson()
  expect((await press(await linkSentTo(squatter.email))).status).toBe(400)
  expect(await isVerified(squatter)).toBe(false)
})

test('an account with a number proves itself by a code to its phone, whoever has chosen its password', async () => {
  const [username, email] = [ownNumber(), ownAddress()]
  const person = await registeredPerson({ account: { username, login_channels: ['mobile'] } })
  await runSql`insert into password values (${person.id}, 'of a thief')`
  await person.call('tolvane:update_user', { email })
  const link = await linkSentTo(email)
  const asksForCode = async (answer: Promise<Response>) => (await (await answer).text()).includes('Your code')
  expect([
    await asksForCode(fetch(link)),
    await asksForCode(press(link)),
    await asksForCode(press(link, { proof: 'none' })),
  ]).toEqual([false, true, true])
  expect(await isVerified(person)).toBe(false)
  await press(link, { proof: await codeSentTo(username) })
  expect(await isVerified(person)).toBe(true)
})

test('coming back by number after a pause leaves nobody else in the account', async () => {
  const [username, email] = [ownNumber(), ownAddress()]
  const owner = await registeredPerson({
    account: { username, email, login_channels: ['mobile'] },
    profile: { email_verified: true },
  })
  await forgot(email)
  await press(await linkSentTo(email), { password: 'battery staple' })
  const thief = new Person(await logInByEmail(email, 'battery staple'))
  await thief.call('tolvane:update_user', { email: ownAddress() })
  await thief.call('tolvane:deactivate_account')
  await stranger().call('tolvane:signup_v3', { username, countryCode: '44', platform: 'android' })
  const login = { country_code: '44', username, password: await codeSentTo(username) }
  expect((await stranger().call('tolvane:login_v2', login)).priv_user._id).toBe(owner.id)
  await expect(thief.call('tolvane:get_myself')).rejects.toMatchObject(refusal('AccessTokenNotAccepted'))
  await expect(logInByEmail(email, 'battery staple')).rejects.toThrow('password')
  await expect(forgot(email)).rejects.toThrow('not been confirmed')
})

test('the number has the last word about the address of an account', async () => {
  const [username, thiefs, own] = [ownNumber(), ownAddress(), ownAddress()]
  const owner = await registeredPerson({ account: { username, login_channels: ['mobile'] } })
  const confirmBySms = async (email: string) => {
    await owner.call('tolvane:update_user', { email })
    const link = await linkSentTo(email)
    await press(link)
    return press(link, { proof: await codeSentTo(username) })
  }
  // Somebody has the unlocked phone for a minute.
  await confirmBySms(thiefs)
  await forgot(thiefs)
  const wayBack = await linkSentTo(thiefs)
  expect((await confirmBySms(own)).status).toBe(200)
  expect((await press(wayBack, { password: 'battery staple' })).status).toBe(410)
  await expect(forgot(thiefs)).rejects.toThrow('user not exists')
})

test('whoever has lost the number of an account changes its address by a code to the former one', async () => {
  const [username, former, email] = [ownNumber(), ownAddress(), ownAddress()]
  const person = await registeredPerson({
    account: { username, email: former, login_channels: ['mobile'] },
    profile: { email_verified: true },
  })
  await person.call('tolvane:update_user', { email })
  await expect(forgot(former)).resolves.toBeDefined()
  const link = await linkSentTo(email)
  await press(link)
  await press(link, { proof: await codeSentTo(former) })
  expect(await isVerified(person)).toBe(true)
})

test("an address typed into a phone account does not block its owner's sign-up", async () => {
  const email = ownAddress()
  const typist = await registeredPerson({
    account: { email, username: ownNumber(), login_channels: ['mobile'] },
  })
  expect((await emailPerson(email)).login.is_new_user).toBe(true)
  expect((await typist.call('tolvane:get_myself')).priv_user.email).toBe('')
  expect((await outboxOf(typist.id))[0]?.text).toContain(`${email}, which was not confirmed`)
})
