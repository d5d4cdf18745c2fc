import { randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import { reference } from '../../contract/values'
import { keyPath, type Predicate, type Query } from '../../contract/wire/query'
import { records } from '../../testing/backstage'
import {
  anonymousPerson,
  backendOrigin,
  type Person,
  refusal,
  registeredPerson,
  stranger,
} from '../../testing/people'
import { referenceTo, storedGroup, storedListing, storedTopic } from '../../testing/storedRecords'

const people = () => Promise.all([registeredPerson(), registeredPerson(), registeredPerson()])
const idsOf = (found: { _id: string }[]) => found.map(({ _id }) => _id)

test('a query filters, sorts and pages; options need no session', async () => {
  const prefix = randomUUID()
  await records.insertMany(
    'options',
    ['a', 'b', 'c', 'd'].map((value) => ({ fields: { key: prefix + value, value } })),
  )
  const key = (comparison: 'eq' | 'neq' | 'gt' | 'lte', value: string): Predicate => [
    comparison,
    keyPath('key'),
    prefix + value,
  ]
  const values = async (query: Partial<Query<'options'>>) =>
    (await stranger().query('options', {}, { sort: [[keyPath('key'), 'desc']], ...query })).map(
      ({ value }) => value,
    )

  expect(await values({ predicate: ['or', key('eq', 'a'), key('eq', 'c')] })).toEqual(['c', 'a'])
  expect(await values({ predicate: ['and', key('gt', 'a'), key('lte', 'd'), key('neq', 'c')] })).toEqual([
    'd',
    'b',
  ])
  expect(await values({ predicate: ['and', key('gt', ''), key('lte', 'd')], offset: 1, limit: 2 })).toEqual([
    'c',
    'b',
  ])
  await expect(stranger().query('product', { _id: 'x' })).rejects.toMatchObject(
    refusal('AccessTokenNotAccepted'),
  )
})

test('only its owner sees where a listing really is', async () => {
  const [owner, fan] = await Promise.all([registeredPerson(), anonymousPerson()])
  const listing = await storedListing(owner, {
    grg_addr_components: { city: 'Leeds', route: 'Mill Lane' },
  })
  await records.insert('product_like', { product: referenceTo(listing), tolvane_user: fan.reference })
  const [[own], [seen]] = await Promise.all([
    owner.query('product', { _id: listing.id }),
    fan.query('product', { _id: listing._id }),
  ])

  expect(own).toMatchObject({ geo: listing.geo, interest_unchat_count: 0, isLikedByMe: false })
  expect(seen).toMatchObject({
    geo: listing.display_geo,
    isLikedByMe: true,
    $transient: { owner: { _id: owner.id } },
  })
  expect(seen?.grg_addr_components).toEqual({ city: 'Leeds' })
  expect(seen).not.toHaveProperty('interest_unchat_count')
  // It would tell who has just written to the owner.
  expect(seen).not.toHaveProperty('updatedBy')
  expect(seen?.firstProductImage?.url).toBe(`${backendOrigin()}/files/${listing.firstProductImage?.name}`)
})

test('nobody pages through all listings or filters by what is hidden', async () => {
  const person = await anonymousPerson()
  const byId: Predicate = ['eq', keyPath('_id'), 'x']
  for (const predicate of [
    ['neq', keyPath('_id'), 'x'],
    ['or', byId, ['and']],
    ['and', byId, ['gt', keyPath('geo'), 0]],
    ['and', ...Array.from({ length: 14_000 }, () => byId)],
  ] satisfies Predicate[]) {
    await expect(person.query('product', {}, { predicate })).rejects.toMatchObject(refusal('Malformed'))
  }
})

test('a chat is told to its members only, with its listing as each may see it', async () => {
  const [[owner, buyer, outsider], [teammate, guest]] = await Promise.all([people(), people()])
  const listing = await storedListing(owner)
  const topic = await storedTopic(listing, buyer)
  const { group } = await storedGroup([owner, teammate])
  await records.insert('product_team', { product: referenceTo(listing), group: referenceTo(group) })
  await records.insert('topic_tolvane_user', { topic: referenceTo(topic), tolvane_user: guest.reference })
  const pointSeenBy = async (person: Person) =>
    (await person.query('topic', { _id: topic._id }))[0]?.$transient?.product?.geo

  expect(await pointSeenBy(owner)).toEqual(listing.geo)
  for (const member of [buyer, teammate, guest])
    expect(await pointSeenBy(member)).toEqual(listing.display_geo)
  expect(await outsider.query('topic', { _id: topic._id })).toEqual([])
})

test("a listing's chats are listed for its owner, without the empty ones", async () => {
  const [owner, writer, looker] = await people()
  const listing = await storedListing(owner)
  const written = await storedTopic(listing, writer, { last_message_id: reference('message', 'any') })
  await storedTopic(listing, looker)

  expect(idsOf(await owner.query('topic', { product: referenceTo(listing) }))).toEqual([written._id])
  expect(await writer.query('topic', { product: referenceTo(listing) })).toEqual([])
})

test('outsiders see the name of a private group and none of its people', async () => {
  const [admin, member, outsider] = await people()
  const { group } = await storedGroup([admin, member], { branch_path: '/secret' })
  const ofGroup = { group: referenceTo(group) }
  await records.insert('group_blocked_tolvane_user', { ...ofGroup, tolvane_user: outsider.reference })
  const view = async (person: Person) => {
    const [seen] = await person.query('group', { _id: group._id })
    const members = await person.query('group_tolvane_user', ofGroup)
    const blocked = await person.query('group_blocked_tolvane_user', ofGroup)
    return [seen?.name, seen?.branch_path, members.length, blocked.length]
  }

  expect(await view(admin)).toEqual([group.name, '/secret', 2, 1])
  expect(await view(member)).toEqual([group.name, '/secret', 2, 0])
  expect(await view(outsider)).toEqual([group.name, undefined, 0, 0])
})

test('inbox rows, direct chats, blocks and accounts reach their own people only', async () => {
  const [left, right, outsider] = await people()
  const sides = { left_tolvane_user: left.reference, right_tolvane_user: right.reference }
  const chat = await records.insert('direct_topic', sides)
  const row = await records.insert('chat_feed', {
    feed_type: 'direct',
    tolvane_user: left.reference,
    direct_topic: referenceTo(chat),
    cached_message_count: 0,
    is_archived: false,
  })
  await records.insert('blocked_user', { block_by: left.id, block_user: right.id })
  const counts = async (person: Person) =>
    [
      await person.query('chat_feed', { _id: row._id }),
      await person.query('direct_topic', sides),
      await person.query('blocked_user', { block_by: left.id }),
      await person.query('priv_user', { _id: left.id }),
    ].map(({ length }) => length)

  expect(await Promise.all([left, right, outsider].map(counts))).toEqual([
    [1, 1, 1, 0],
    [0, 1, 1, 0],
    [0, 0, 0, 0],
  ])
  expect((await left.query('chat_feed'))[0]?.$transient?.direct_topic_right_tolvane_user?._id).toBe(right.id)
  const accounts = { database: 'privateDB', operation: 'query', query: { record_type: 'priv_user' } }
  expect(idsOf(await left.post('db', accounts))).toEqual([left.id])
})

test('an include brings the record that a reference names', async () => {
  const person = await registeredPerson()
  const { group } = await storedGroup([person], { last_updated_by: person.reference })
  const include = { last_updated_by: keyPath('last_updated_by') }
  const [seen] = await person.query('group', { _id: group._id }, { include })
  expect(seen?.$transient?.last_updated_by?._id).toBe(person.id)
})
