import { randomUUID } from 'node:crypto'
import { describe, expect, test } from 'vitest'
import { makeRecord } from '../../contract/records'
import { keyPath } from '../../contract/wire/query'
import { backstage, records, runSql } from '../../testing/backstage'
import {
  anonymousPerson,
  backendOrigin,
  type Person,
  refusal,
  registeredPerson,
  stranger,
} from '../../testing/people'

const count = { name: 'tolvane:incrementRejectPushCount' }
const countOf = async ({ id }: Person) =>
  (await runSql<{ n: number }>`select rejected_push_count as n from person where id = ${id}`)[0]?.n

describe('repeats', () => {
  test('a call id is acted on once, whether its repeats overlap or follow', async () => {
    const [person, other] = await Promise.all([anonymousPerson(), anonymousPerson()])
    const callId = randomUUID()
    await Promise.all([person, person, other].map((sender) => sender.post('fn', count, callId)))
    await person.post('fn', count, callId)

    expect([await countOf(person), await countOf(other)]).toEqual([1, 1])
  })

  test('different calls that overlap lose nothing', async () => {
    const person = await anonymousPerson()
    await Promise.all(Array.from({ length: 25 }, () => person.post('fn', count)))
    expect(await countOf(person)).toBe(25)
  })

  test('calls get through while connections that come and go write to the same row', async () => {
    const person = await anonymousPerson()
    const often = async (step: () => Promise<unknown>) => {
      for (let round = 0; round < 10; round++) await step()
    }
    await Promise.all(
      Array.from({ length: 8 }, () => [
        often(() => person.post('fn', count)),
        often(async () => (await person.subscribe()).close()),
      ]).flat(),
    )
    expect(await countOf(person)).toBe(80)
  })

  test('a repeated sign-up answers the same session', async () => {
    const callId = randomUUID()
    const signUp = () => stranger().post('fn', { name: 'tolvane:a_user_signup' }, callId)
    expect(await signUp()).toEqual(await signUp())
  })

  test('a refusal is repeated although its reason is gone, until it is forgotten', async () => {
    const [person, id, callId] = [await anonymousPerson(), randomUUID(), randomUUID()]
    const ask = () => person.post('fn', { name: 'tolvane:get_user_last_active_diff', args: [id] }, callId)
    await expect(ask()).rejects.toMatchObject(refusal('NotFound'))
    await backstage.createPerson({ anonymous: true, id })
    await expect(ask()).rejects.toMatchObject(refusal('NotFound'))

    await runSql`update kept_answer set created_at = now() - interval '11 minutes' where status = 404`
    await backstage.runChore('keptAnswers')
    await expect(ask()).resolves.toMatchObject({ message: 'OK' })
  })
})

describe('bad input', () => {
  const query = (members: object) => ({ database: 'publicDB', operation: 'query', query: members })

  test.each<[string, string, unknown, RegExp]>([
    ['broken JSON', 'fn', '{"name":', /JSON/],
    ['no object', 'fn', 'null', /object/],
    ['endless nesting', 'fn', '['.repeat(100_000) + ']'.repeat(100_000), /JSON/],
    ['nesting that is too deep to store', 'crash', `${'{"a":'.repeat(500)}1${'}'.repeat(500)}`, /deep/],
    [
      'a query of endless empty conditions',
      'db',
      query({ record_type: 'options', predicate: ['and', ...Array(50_000).fill(['or'])] }),
      /too large/,
    ],
    ['a broken date', 'fn', '{"args":[{"$type":"date","$date":"soon"}]}', /date/],
    ['a body beyond the limit', 'fn', ' '.repeat(5_000_000), /too large/],
    ['an unknown function', 'fn', { name: 'constructor' }, /unknown function/],
    [
      'a mistyped argument',
      'fn',
      { name: 'tolvane:queryUsersByIds', args: [{ tolvaneUserTypedIds: [7] }] },
      /Ids\[0\]/,
    ],
    ['an unknown action', 'raw', { action: 'auth:login' }, /action/],
    ['an unknown operation', 'client', { operation: 'toString' }, /unknown operation/],
    ['a made-up device', 'client', { operation: 'register_device', token: 'x', platform: 'ios' }, /token/],
    ['an unknown request', 'nothing', {}, /unknown request/],
    ['a table that holds no records', 'db', query({ record_type: 'session' }), /unknown record type/],
    [
      'SQL as a field',
      'db',
      query({ record_type: 'options', sort: [[keyPath('1; drop table x'), 'asc']] }),
      /searched/,
    ],
    ['an upload that is no form', 'asset', 'picture', /form/],
  ])('%s is refused with a reason', async (_, path, body, reason) => {
    await expect((await anonymousPerson()).post(path, body)).rejects.toMatchObject({
      ...refusal('Malformed'),
      message: expect.stringMatching(reason),
    })
  })

  test('texts that the database cannot hold lose only what it cannot hold', async () => {
    const person = await anonymousPerson()
    const survey = makeRecord('nps_survey', randomUUID(), { rating: 9, comment: 'a\0b\ud83d 😀 \\u0000' })

    expect((await person.save(survey)).comment).toBe('ab 😀 \\u0000')
    expect(await person.query('options', { key: '\0\ud83d' })).toEqual([])
    expect(await person.query('options', { key: 3, _created_at: 'yesterday' })).toEqual([])
  })

  test('what the database would drop from a text slips past no rule', async () => {
    const person = await registeredPerson()
    await expect(
      person.call('tolvane:block_user', { tolvane_user_typed_id: `${person.reference.id}\0` }),
    ).rejects.toMatchObject(refusal('NotAllowed'))

    const survey = makeRecord('nps_survey', `${randomUUID()}\ud800`, { rating: 9 })
    expect(await person.save(survey)).toEqual(await person.save(survey))
  })

  test('a position too close to zero to compute with is taken as zero', async () => {
    const person = await anonymousPerson()
    await person.call('tolvane:update_user', { geo: { lat: 5e-324, lng: -5e-324 } })
    expect(await runSql`select lat, lng from person where id = ${person.id}`).toEqual([{ lat: 0, lng: 0 }])
  })
})

test("the app's page may call from another origin, and read a refusal; the pages of others may not", async () => {
  const address = `${backendOrigin()}/api/fn`
  const preflight = await fetch(address, { method: 'OPTIONS' })
  const refused = await fetch(address, { method: 'POST', body: '' })
  const foreign = { 'Sec-Fetch-Site': 'cross-site', Origin: 'https://other.example' }
  const { status } = await fetch(address, { method: 'POST', body: '', headers: foreign })
  expect([refused.status, status]).toEqual([400, 403])

  expect(preflight.headers.get('access-control-allow-headers')).toMatch(/Authorization.*X-Api-Key.*X-Call-Id/)
  expect(refused.headers.get('access-control-allow-origin')).toBe('*')
})

test('reports are stored with their sender and without the token', async () => {
  const person = await anonymousPerson()
  await person.post('track', { name: 'opened', attributes: { page: 'feed' } })
  await person.post('crash', { message: `failed with ${person.token}` })

  expect(await runSql`select kind, content from report where person_id = ${person.id} order by id`).toEqual([
    { kind: 'track', content: { name: 'opened', attributes: { page: 'feed' } } },
    { kind: 'crash', content: { message: 'failed with [token]' } },
  ])
})

test('the token of a deactivated account, which works again later, stays out of reports too', async () => {
  const [person, mark] = [await registeredPerson({ account: { active_state: 'deactivated' } }), randomUUID()]
  await person.post('crash', { mark, message: person.token })
  expect(await runSql`select content from report where content->>'mark' = ${mark}`).toEqual([
    { content: { mark, message: '[token]' } },
  ])
})

test('a person who stays away is snoozed until their next call', async () => {
  const [absent, present] = await Promise.all([registeredPerson(), registeredPerson()])
  const isSnoozed = async ({ id }: Person) => (await records.require('tolvane_user', id)).is_snoozed
  await runSql`update person set last_seen_at = now() - interval '31 days' where id = ${absent.id}`
  await backstage.runChore('snooze')
  expect([await isSnoozed(absent), await isSnoozed(present)]).toEqual([true, false])

  await absent.call('tolvane:online_ping')
  expect(await isSnoozed(absent)).toBe(false)
})
