import { randomUUID } from 'node:crypto'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import { ErrorCode } from '../contract/wire/errors'
import { emailPerson, ownAddress, ownNumber, PASSWORD, press } from '../testing/accounts'
import { TestDeal } from '../testing/deals'
import { foundedGroup } from '../testing/groups'
import { listingOn, personOn } from '../testing/ownBackend/ownShop'
import { startPublicBackend } from '../testing/ownBackend/publicBackend'
import { startTestBackend } from '../testing/ownBackend/testBackend'
import { anonymousPerson, Client, Person, refusal, stranger } from '../testing/people'
import { noteLogin } from './accounts/knownNetworks'
import { logIn } from './accounts/logIn'
import { ALLOWANCES, type SmsKind } from './api/allowances'
import { transactCall } from './api/answerCall'
import { servicesFor } from './context'
import { sql } from './database/sql'
import { attendToWaitingDeals } from './deals/timeouts'
import { deliverLetters } from './notices/delivery'
import { mailboxOf, trySms } from './notices/outbox'
import { createPerson } from './people/people'
import { identify, openSession } from './people/sessions'
import { personId, seller } from './seed/examplePeople'
import { readSettings } from './settings'

// The ways into a public server, whatever strangers try: codes, passwords, and the mails and SMS that they come by.

const { backend, origin, webhook, callFrom, useUp, confirm, stop } = await startPublicBackend()
afterAll(stop)

test.each([
  [{}, true],
  [{ PUBLIC_URL: 'http://localhost:9000' }, true],
  [{ PUBLIC_URL: 'https://example.org' }, false],
  [{ LISTEN_HOST: '0.0.0.0' }, false],
  [{ PUBLIC_URL: 'https://example.org', DEVELOPMENT: '1' }, true],
])('npm start with %j is in development: %s', (variables, development) => {
  expect(readSettings({ TRYING_OUT: '1', ...variables })).toMatchObject({
    development,
    exampleData: development,
  })
})

test('in public development the outbox and the stand-ins ask for the password, whoever seems to call', async () => {
  const open = await startTestBackend({ host: '0.0.0.0', examplePassword: 'printed' })
  onTestFinished(open.stop)
  // Behind the password PayPal's stand-in knows no such onboarding.
  const pages = { outbox: 200, 'outbox.json': 200, 'signin/google': 200, 'paypal/connect/none': 404 }
  for (const [path, status] of Object.entries(pages)) {
    const statusWith = async (password: string) =>
      (await fetch(open.url + path, { headers: { Authorization: `Basic ${btoa(`any:${password}`)}` } }))
        .status
    expect([await statusWith(''), await statusWith('guessed'), await statusWith('printed')]).toEqual([
      401,
      401,
      status,
    ])
  }
})

test('the pages of the sign-in stand-in are gone', async () => {
  const address = `${backend.url}signin/google`
  expect((await fetch(address)).status).toBe(404)
  expect((await press(address, { name: 'Robin' })).status).toBe(404)
})

test('sessions made in development, and the example people, get nobody in', async () => {
  const { auth_response } = await backend.services.transaction(async (context) => {
    const { priv_user } = await createPerson(context, { anonymous: false })
    return openSession({ ...context, settings: { ...context.settings, development: true } }, priv_user._id)
  })
  await expect(
    new Client(auth_response.access_token, origin).call('tolvane:get_myself'),
  ).rejects.toMatchObject(refusal('AccessTokenNotAccepted'))
  expect(
    await transactCall(backend.services, { caller: undefined, network: '' }, (call) =>
      logIn(call, personId(seller)),
    ),
  ).toMatchObject(refusal('WrongCredentials'))
})

test.each([
  ['codesOfNetwork', 'signup_v3', () => ({ username: ownNumber(), countryCode: '44', platform: 'ios' })],
  [
    'wrongCodesOfNetwork',
    'login_v2',
    () => ({ username: ownNumber(), country_code: '44', password: '0000' }),
  ],
] as const)('%s holds for calls sent at once, whatever address they claim', async (name, call, argument) => {
  const sentence = ALLOWANCES[name].refusal
  // One line may have all the networks of a /48.
  const line = `2001:db8:${name.length}`
  await useUp(name, line, 2)
  const answers = await Promise.all(
    Array.from({ length: 5 }, (_, n) => callFrom(`198.51.100.${n}, ${line}:${n}::1`, call, argument())),
  )
  expect(answers.filter((answer) => answer === sentence)).toHaveLength(3)
  expect(await callFrom('203.0.113.1', call, argument())).not.toBe(sentence)

  await backend.services.database.query(
    sql`update allowance set ends_at = now() where key like ${`%${line}`}`,
  )
  expect(await callFrom(`${line}::1`, call, argument())).not.toBe(sentence)
})

test('a stranger who asks for codes and guesses locks nobody out where they have logged in before', async () => {
  const username = ownNumber()
  const ask = (network: string) =>
    callFrom(network, 'signup_v3', { username, countryCode: '44', platform: 'ios' })
  const enter = (network: string, password: string) =>
    callFrom(network, 'login_v2', { username, country_code: '44', password })
  const letters = () => webhook.delivered.filter(({ to }) => to === `+${username}`)
  const [home, away] = ['203.0.113.7', '198.51.100.7']
  const allHaveArrived = () =>
    expect
      .poll(() =>
        backend.services.database.query(sql`select from letter where content->>'to' = ${`+${username}`}`),
      )
      .toEqual([])
  const codeAt = async (network: string) => {
    // A code that arrives late would be taken for the new one.
    await allHaveArrived()
    expect(await ask(network)).toBe('OK')
    await allHaveArrived()
    return letters().at(-1)?.text.slice(0, 4) ?? ''
  }
  expect(await enter(home, await codeAt(home))).toBe('OK')

  const code = await codeAt(home)
  const guesses = []
  for (let n = 0; n < 30; n++) guesses.push(await enter(away, 'none'))
  expect(guesses.at(-1)).toBe(ALLOWANCES.wrongCodesOfReceiver.refusal)
  expect(await enter(home, code)).toBe('OK')
  const cafe = '203.0.113.9'
  const codeInCafe = await codeAt(cafe)
  expect(await enter(away, 'none')).toBe(ALLOWANCES.wrongCodesOfReceiver.refusal)
  expect(await enter(cafe, codeInCafe)).toBe('OK')
  for (const name of ['codesOfNetwork', 'wrongCodesOfNetwork'] as const) await useUp(name, home, 0)
  expect(await enter(home, await codeAt(home))).toBe('OK')
  const stranger = { username: ownNumber(), country_code: '44', password: '0000' }
  expect(await callFrom(home, 'login_v2', stranger)).toBe(ALLOWANCES.wrongCodesOfNetwork.refusal)
  // Whoever shares its address may be a machine.
  await useUp('codesOfKnown', home, 0)
  expect(await ask(home)).toBe(ALLOWANCES.codesOfKnown.refusal)
})

test('whoever was sent a code gets in with it, however much strangers have asked for and guessed', async () => {
  const [username, home] = [ownNumber(), '192.0.2.60']
  const ask = (network: string) =>
    callFrom(network, 'signup_v3', { username, countryCode: '44', platform: 'ios' })
  const letters = () => webhook.delivered.filter(({ to }) => to === `+${username}`)
  await useUp('codesToReceiver', `${username} `, 1)
  expect(await ask('198.51.100.60')).toBe('OK')
  await expect.poll(letters).toHaveLength(1)
  await backend.services.database.query(sql`
    update phone_code set created_at = created_at - interval '20 hours' where number = ${username}`)
  expect(await ask(home)).toBe('OK')

  await useUp('wrongCodesOfNetwork', home, 0)
  await useUp('wrongCodesOfReceiver', `${username} `, 0)
  const password = letters().at(-1)?.text.slice(0, 4) ?? ''
  expect(await callFrom(home, 'login_v2', { username, country_code: '44', password })).toBe('OK')
  expect(letters()).toHaveLength(1)
})

test.each([
  ['codesToReceiver', ''],
  ['codesToReceiverOfNetwork', '192.0.2.63'],
] as const)(
  'with none left of %s the last code goes on working until somebody guesses at it',
  async (name, of) => {
    const [username, network] = [ownNumber(), '192.0.2.63']
    const ask = () => callFrom(network, 'signup_v3', { username, countryCode: '44', platform: 'ios' })
    await useUp(name, `${username} ${of}`, 1)
    expect([await ask(), await ask()]).toEqual(['OK', 'OK'])
    await callFrom(network, 'login_v2', { username, country_code: '44', password: 'none' })
    expect(await ask()).toBe(ALLOWANCES.codesToReceiver.refusal)
  },
)

test('one network takes only a part of the codes that a number gets, and then ends none', async () => {
  const [username, home, away] = [ownNumber(), '192.0.2.62', '198.51.100.62']
  const ask = (network: string) =>
    callFrom(network, 'signup_v3', { username, countryCode: '44', platform: 'ios' })
  const letters = () => webhook.delivered.filter(({ to }) => to === `+${username}`)
  await useUp('codesToReceiverOfNetwork', `${username} ${away}`, 0)
  expect(await ask(home)).toBe('OK')
  await expect.poll(letters).toHaveLength(1)
  expect(await ask(away)).toBe(ALLOWANCES.codesToReceiverOfNetwork.refusal)
  await useUp('wrongCodesOfReceiver', `${username} `, 0)
  const password = letters().at(-1)?.text.slice(0, 4) ?? ''
  expect(await callFrom(home, 'login_v2', { username, country_code: '44', password })).toBe('OK')
})

test('a network that enters its codes may ask for more', async () => {
  const home = '192.0.2.61'
  await useUp('codesOfNetwork', home, 1)
  const ask = (username: string) =>
    callFrom(home, 'signup_v3', { username, countryCode: '44', platform: 'ios' })
  const numbers = [ownNumber(), ownNumber()]
  for (const username of numbers) {
    // A code that another network has asked for, which must not be given back to this one.
    await backend.services.database.query(sql`
      insert into phone_code (id, number, digest, tries_left, lane) values (${randomUUID()}, ${username}, '', 0, 'at home')`)
    expect(await ask(username)).toBe('OK')
    const letter = () => webhook.delivered.find(({ to }) => to === `+${username}`)
    await expect.poll(letter).toBeDefined()
    const password = letter()?.text.slice(0, 4) ?? ''
    expect(await callFrom(home, 'login_v2', { username, country_code: '44', password })).toBe('OK')
  }
  expect([await ask(ownNumber()), await ask(ownNumber())]).toEqual(['OK', ALLOWANCES.codesOfNetwork.refusal])
})

test('whoever guesses codes and passwords leaves the owner the road over a link, and goes on guessing in vain', async () => {
  const person = await emailPerson(ownAddress(), stranger(origin))
  const { email } = person
  const username = ownNumber()
  await confirm(person)
  await backend.services.transaction(({ records }) =>
    records.update({ recordType: 'priv_user', _id: person.id }, { username }),
  )
  await useUp('codesToReceiver', `${username} `, 0)
  const enter = (network: string, password: string) =>
    callFrom(network, 'login_with_email', { email, password })
  const guess = () => Promise.all(Array.from({ length: 11 }, () => enter('198.51.100.8', 'a wild guess')))
  await guess()
  const [cafe, password] = ['203.0.113.8', 'battery staple']
  expect(await callFrom(cafe, 'signup_v3', { username, countryCode: '44', platform: 'ios' })).toContain(
    'use your e-mail address',
  )
  expect(await enter(cafe, PASSWORD)).toContain('Forgot password')

  expect(await callFrom(cafe, 'forgot_password', { email })).toBe('OK')
  const letters = () => webhook.delivered.filter(({ to, text }) => to === email && /reset/.test(text))
  await expect.poll(letters).toHaveLength(1)
  const [link = ''] = /http\S+/.exec(letters()[0]?.text ?? '') ?? []
  await fetch(link, {
    method: 'POST',
    headers: { 'X-Forwarded-For': cafe },
    body: new URLSearchParams({ password }),
  })
  await guess()
  expect(await enter(cafe, password)).toBe('OK')
})

/** How many SMS the server has sent within a day. */
const haveSent = (used: number) =>
  backend.services.database.query(sql`
    insert into allowance values ('smsOfServer', ${used}, now() + interval '1 hour')
    on conflict (key) do update set used = excluded.used`)

test("the last of a day's SMS are codes for those who are known and news of money, and none goes to a satellite", async () => {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { most, refusal } = ALLOWANCES.smsOfServer
  onTestFinished(async () => {
    warned.mockRestore()
    await haveSent(0)
  })
  const ask = (username: string) =>
    callFrom('192.0.2.50', 'signup_v3', { username, countryCode: '44', platform: 'ios' })
  const admin = await emailPerson(ownAddress(), stranger(origin))
  const group = await foundedGroup([admin])
  const invite = () =>
    admin.call('tolvane:inviteUsersToGroupAndSendSMS', group._id, [`+${ownNumber()}`], '').catch(String)
  expect(await invite()).toContain('log in with a phone number')
  await confirm(admin, 'mobile_verified')

  expect(await ask('881612345678')).toContain('cannot send')
  await haveSent(most / 4 - 1)
  expect(await invite()).not.toContain(refusal)
  expect(await invite()).toContain(refusal)
  await haveSent(most / 2 - 1)
  expect([await ask(ownNumber()), await ask(ownNumber())]).toEqual(['OK', refusal])
  const tell = (kind: SmsKind = 'news') =>
    backend.services.transaction((context) => trySms(context, { to: ownNumber(), text: 'Sold' }, kind))
  await haveSent(most * 0.75 - 1)
  expect([await tell(), await tell()]).toEqual([undefined, refusal])
  const username = ownNumber()
  await backend.services.transaction((context) =>
    createPerson(context, { anonymous: false, account: { username } }),
  )
  await haveSent(most * 0.9 - 1)
  expect([await ask(username), await ask(username)]).toEqual(['OK', refusal])
  await noteLogin(backend.services.database, username, '192.0.2.50')
  await haveSent(most * 0.95 - 1)
  expect([await ask(username), await ask(username)]).toEqual(['OK', refusal])
  await haveSent(most - 1)
  expect([await tell('stepWithMoney'), await tell('stepWithMoney')]).toEqual([undefined, refusal])
  expect(await tell('vitalNews')).toBeUndefined()
  const warning = [expect.stringContaining('SMS_PER_DAY')]
  await expect.poll(() => warned.mock.calls).toEqual([warning, warning])
})

test('offers bring only so many SMS to a number, and never use up those that tell of the end of a deal', async () => {
  const [told, other] = [await personOn(backend), await personOn(backend)]
  const username = ownNumber()
  await backend.services.transaction(({ records }) =>
    records.update({ recordType: 'priv_user', _id: told.id }, { username }),
  )
  const arrived = () => webhook.delivered.flatMap(({ to, text }) => (to === `+${username}` ? [text] : []))
  await useUp('newsToNumber', username, 1)
  for (const _ of ['told', 'not told'])
    await new TestDeal(await listingOn(backend, told), told, other).reach('offered')
  await (await new TestDeal(await listingOn(backend, other), other, told).reach('agreed')).relist()
  const deal = await new TestDeal(await listingOn(backend, other), other, told).reach('agreed')
  // This server has no PayPal with which the buyer could have paid.
  const paid = {
    state: 'seller_shipped',
    has_paypal_order: true,
    paypal_order_status: { transaction_id: 'paid' },
  }
  await backend.services.database.query(
    sql`update topic set fields = fields || ${JSON.stringify(paid)}::jsonb where _id = ${deal.topicId}`,
  )
  await useUp('vitalNewsToNumber', username, 1)
  await deal.bySeller('request_cancel_deal')
  await deal.byBuyer('reject_cancel_deal')
  // The answer to this would be the second SMS.
  await deal.byBuyer('request_cancel_deal')
  await deal.bySeller('reject_cancel_deal')
  await backend.services.backgroundDone()
  await expect
    .poll(arrived)
    .toEqual([
      expect.stringContaining('Somebody offered £30'),
      expect.stringContaining('has been cancelled'),
      expect.stringContaining('asked to cancel your deal'),
    ])

  // Nobody can pay and cancel so often that the clock falls silent.
  await useUp('vitalNewsToNumber', username, 2)
  await haveSent(ALLOWANCES.smsOfServer.most)
  onTestFinished(() => void haveSent(0))
  await deal.bySeller('request_cancel_deal')
  await backend.services.database.query(
    sql`update deal_clock set due_at = now() where topic_id = ${deal.topicId}`,
  )
  await attendToWaitingDeals(backend.services)
  await backend.services.backgroundDone()
  await expect.poll(arrived).toHaveLength(4)
  expect(arrived()[3]).toContain('by itself')
})

test.each(['mails', 'linksToReceiver'] as const)(
  'whoever signs up with none left of %s gets an account all the same, and asks for the mail later',
  async (name) => {
    const [network, email] = ['192.0.2.70', ownAddress()]
    const { visitor, visitorsOfNetwork } = ALLOWANCES.mails
    if (name === 'mails') await useUp(name, network, visitor - visitorsOfNetwork)
    else await useUp(name, `verify-email ${email.toLowerCase()} ${network}`, 0)
    const person = await emailPerson(email, stranger(origin, network))
    const mails = () => webhook.delivered.filter(({ to }) => to === email)
    expect(mails()).toEqual([])
    await new Person(person.login, origin, '192.0.2.71').call('tolvane:resend_verification_email')
    await expect.poll(mails).toHaveLength(1)
  },
)

test('whoever signs up with many addresses of one mailbox fills it no sooner, and with nothing that sounds like its owner’s', async () => {
  const seller = await emailPerson(ownAddress(), stranger(origin))
  const name = ownAddress().replace(/@.*/, '').toLowerCase()
  await useUp('linksToReceiver', mailboxOf(`${name}@example.com`), 1)
  for (const part of ['+a', '+b', '.']) {
    const buyer = await emailPerson(`${name}${part}@example.com`, stranger(origin))
    const deal = await new TestDeal(await listingOn(backend, seller), seller, buyer).reach('agreed')
    await deal.relist()
  }
  await backend.services.backgroundDone()
  const news = webhook.delivered.filter(({ to, text }) => to.startsWith(name) && text.includes('cancelled'))
  expect(news).toMatchObject([{ subject: 'News for an account that is not confirmed' }])
})

test('an account sends only so many mails, however often it changes its address, and strangers none of them', async () => {
  const person = await emailPerson(ownAddress(), stranger(origin))
  const [typed, neighbours] = [ownAddress(), ownAddress()]
  const change = (email: string) => person.call('tolvane:update_user', { email }).then(() => 'OK', String)
  for (const email of [neighbours, typed, neighbours, typed]) expect(await change(email)).toBe('OK')
  const to = (email: string) => webhook.delivered.filter((mail) => mail.to === email)
  await expect.poll(() => to(neighbours)).toHaveLength(2)

  await useUp('mails', person.id, 0)
  expect(await change(ownAddress())).toBe('OK')
  await expect(person.call('tolvane:resend_verification_email')).rejects.toThrow(ALLOWANCES.mails.refusal)
})

test('"Forgot password" mails an owner only so often, from however many networks, whatever a thief uses up', async () => {
  const owner = await emailPerson(ownAddress().replace('@', '+shop@'), stranger(origin))
  await confirm(owner)
  // A thief has signed up with other addresses of her mailbox.
  await useUp('linksToReceiver', `reset-password ${mailboxOf(owner.email)}`, 0)
  const change = (email: string) => owner.call('tolvane:update_user', { email })
  await change(ownAddress())
  await useUp('mails', owner.id, 0)
  const answers = []
  for (let n = 0; n < 12; n++)
    answers.push(await callFrom(`192.0.2.${n}`, 'forgot_password', { email: owner.email }))
  expect(answers.filter((answer) => answer === 'OK')).toHaveLength(ALLOWANCES.linksToReceiver.most)
  await change(owner.email)
  await expect(change(ownAddress())).rejects.toThrow(ALLOWANCES.mails.refusal)
})

test('a message that the webhook turns down is tried again, and then forgotten', async () => {
  const username = ownNumber()
  webhook.failOnce.add(`+${username}`)
  expect(await callFrom('192.0.2.99', 'signup_v3', { username, countryCode: '44', platform: 'ios' })).toBe(
    'OK',
  )
  const arrived = () => webhook.delivered.filter(({ to }) => to === `+${username}`)
  await expect.poll(arrived).toHaveLength(1)
  const kept = () =>
    backend.services.database.query(sql`select from letter where content->>'to' = ${`+${username}`}`)
  await expect.poll(kept).toEqual([])
})

test('after an outage of the gateway the code arrives that still works, and none of those before it', async () => {
  const username = ownNumber()
  const to = `+${username}`
  const askForCode = () =>
    callFrom('192.0.2.98', 'signup_v3', { username, countryCode: '44', platform: 'ios' })
  webhook.failOnce.add(to)
  expect(await askForCode()).toBe('OK')
  await expect.poll(() => webhook.failOnce.has(to)).toBe(false)
  expect(await askForCode()).toBe('OK')

  const { query } = backend.services.database
  await expect.poll(() => webhook.delivered.filter((sms) => sms.to === to)).toHaveLength(1)
  // The row of a delivered SMS goes a moment after the SMS has arrived.
  await expect.poll(() => query(sql`select from letter where content->>'to' = ${to}`)).toHaveLength(1)
  await query(sql`update letter set due_at = now() where content->>'to' = ${to}`)
  await deliverLetters(backend.services)
  expect(webhook.delivered.filter((sms) => sms.to === to)).toHaveLength(1)
})

test('a network that calls with made-up sessions by the hundred holds up nobody else', async () => {
  const answered: string[] = []
  const call = async (network: string) => {
    await identify(servicesFor(backend.services, network), randomUUID())
    answered.push(network)
  }
  await Promise.all([...Array(1000).fill('192.0.2.80'), '192.0.2.81'].map(call))
  expect(answered.indexOf('192.0.2.81')).toBeLessThan(500)
})

test('support finds a refused call in the log, by its person', async () => {
  const line = vi.spyOn(console, 'info').mockReturnValue()
  onTestFinished(() => line.mockRestore())
  const visitor = await anonymousPerson(origin)
  const request = { operation: 'change_password', old_password: 'a', new_password: 'a new secret' }
  await expect(visitor.post('client', request, 'my-call')).rejects.toMatchObject(refusal('NotAllowed'))
  expect(line.mock.calls).toContainEqual([
    expect.stringContaining(
      `/api/client was refused with ${ErrorCode.NotAllowed} to ${visitor.id}, call my-call`,
    ),
  ])
})
