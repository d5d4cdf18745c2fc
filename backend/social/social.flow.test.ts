import { expect, onTestFinished, test } from 'vitest'
import type { PrivUser } from '../../contract/people/peopleRecords'
import type { EntityTypedId } from '../../contract/people/social'
import type { LatLng } from '../../contract/values'
import { ownNumber } from '../../testing/accounts'
import { matchContacts, numbersFrom } from '../../testing/addressBooks'
import { records, runSql } from '../../testing/backstage'
import { begunChat } from '../../testing/chats'
import { foundedGroup } from '../../testing/groups'
import { openMarket } from '../../testing/market'
import { logInOn, personOn } from '../../testing/ownBackend/ownShop'
import { startTestBackend } from '../../testing/ownBackend/testBackend'
import {
  anonymousPerson,
  outboxOf,
  ownPlace,
  type Person,
  refusal,
  registeredPerson,
} from '../../testing/people'
import { ALLOWANCES } from '../api/allowances'
import { sql } from '../database/sql'
import { pointFrom } from '../places/geometry'

const PAGE = { limit: 50, offset: 0 }

const someone = (account: Partial<PrivUser> = {}) => registeredPerson({ account })
const follow = (follower: Person, followed: Person) => follower.call('tolvane:followTolvaneUser', followed.id)
const block = (by: Person, other: Person) =>
  by.call('tolvane:block_user', { tolvane_user_typed_id: other.reference.id })
const idsOf = (users: { _id: string }[]) => users.map(({ _id }) => _id)
const pushesTo = async (person: Person) => (await outboxOf(person.id)).map(({ subject }) => subject)

async function countsOf({ id }: Person) {
  const user = await records.require('tolvane_user', id)
  return [user.follower_count, user.following_count, user.real_friend_count]
}

test('a follow counts and is announced once, makes friends when it is returned, and can be ended', async () => {
  const [ann, bob] = await Promise.all([someone(), someone()])
  await Promise.all([follow(ann, bob), follow(ann, bob)])
  expect([await countsOf(ann), await countsOf(bob)]).toEqual([
    [0, 1, 0],
    [1, 0, 0],
  ])
  expect(await outboxOf(bob.id)).toMatchObject([
    { subject: 'new_friend', text: 'Robin T. is now following you' },
  ])
  const friendsOfAnn = async () =>
    idsOf((await ann.call('tolvane:query_mutual_followed_tolvane_users', {})).tolvane_users)
  expect(await friendsOfAnn()).toEqual([])

  await follow(bob, ann)
  expect(await countsOf(ann)).toEqual([1, 1, 1])
  expect(await friendsOfAnn()).toEqual([bob.id])

  await ann.call('tolvane:unFollowTolvaneUser', bob.id)
  expect([await countsOf(ann), await countsOf(bob)]).toEqual([
    [1, 0, 0],
    [0, 1, 0],
  ])
  expect(await ann.call('tolvane:queryFollowingAndFollerTolvaneUserIds')).toEqual({
    following_tolvane_user_ids: [],
    follower_tolvane_user_ids: [bob.id],
  })
  await follow(ann, bob)
  expect(await outboxOf(bob.id)).toHaveLength(1)
})

test('many who follow one person at once are all counted', async () => {
  const star = await someone()
  const fans = await Promise.all(Array.from({ length: 8 }, () => someone()))
  await Promise.all(fans.flatMap((fan) => [follow(fan, star), follow(star, fan)]))
  expect(await countsOf(star)).toEqual([8, 8, 8])
})

test('nobody follows themselves, across a block, without an account or somebody without one', async () => {
  const [ann, bob, visitor] = await Promise.all([someone(), someone(), anonymousPerson()])
  await block(ann, bob)
  for (const [from, to] of [
    [ann, ann],
    [ann, bob],
    [bob, ann],
    [visitor, ann],
    [ann, visitor],
  ] as const)
    await expect(follow(from, to)).rejects.toMatchObject(refusal('NotAllowed'))
})

test('a list of followers is oldest first, with listings and shared followers, and hides blocks', async () => {
  const { seller, reader, post } = await openMarket()
  const [star, second, blocker, gone] = await Promise.all([someone(), someone(), someone(), someone()])
  for (const name of ['A', 'B', 'C', 'D', 'E']) await post(name)
  await post('Taken down', { disabled: true, createdAt: new Date() })
  for (const fan of [seller, blocker, gone, second]) await follow(fan, star)
  await Promise.all([
    follow(second, seller),
    follow(second, reader),
    follow(star, seller),
    block(blocker, reader),
  ])
  await records.update(await records.require('priv_user', gone.id), { active_state: 'deactivated' })

  const ofStar = { tolvane_user_typeless_id: star.id, ...PAGE }
  const { results } = await reader.call('tolvane:user_followers_v2', ofStar)
  expect(
    results.map((card) => [
      card.tolvane_user._id,
      card.mutual_follower_count,
      card.products.map(({ name }) => name),
    ]),
  ).toEqual([
    [seller.id, 1, ['A', 'B', 'C', 'D']],
    [second.id, 0, []],
  ])
  expect(await reader.call('tolvane:user_followers_v2', { ...ofStar, offset: 1 })).toMatchObject({
    results: [{ tolvane_user: { _id: second.id } }],
  })
  expect(await (await anonymousPerson()).call('tolvane:user_followings_v2', ofStar)).toMatchObject({
    results: [{ tolvane_user: { _id: seller.id } }],
  })
})

test('the followers who can be written to are those whom the permission check lets through', async () => {
  const [star, stranger] = await Promise.all([someone(), someone()])
  const fans = await Promise.all([
    someone(),
    someone({ dm_control: ['my_followers'] }),
    someone({ dm_control: ['nobody'] }),
  ])
  for (const fan of fans) await follow(fan, star)
  const reachableBy = async (sender: Person) =>
    idsOf(
      (
        await sender.call('tolvane:queryDMableTolvaneUserFollowers', {
          tolvane_user_typeless_id: star.id,
          ...PAGE,
        })
      ).dmable_followers,
    )
  expect(await reachableBy(star)).toEqual([fans[0].id, fans[1].id])
  expect(await reachableBy(stranger)).toEqual([fans[0].id])
})

test('a group or a chat offers the followers who may come in, and only to its members', async () => {
  const [{ seller, buyer, chatId }, member, stranger, outcast] = await Promise.all([
    begunChat(),
    someone(),
    someone(),
    someone(),
  ])
  for (const fan of [buyer, member, outcast]) await follow(fan, seller)
  await block(buyer, outcast)
  const group = await foundedGroup([seller, member])
  const offered = async (entity_typed_id: EntityTypedId, to = seller) =>
    idsOf(
      (await to.call('tolvane:query_followers_by_entity_typed_id', { entity_typed_id, ...PAGE }))
        .tolvane_users,
    )

  expect(await offered(chatId)).toEqual([member.id])
  expect(await offered(group.id)).toEqual([buyer.id, outcast.id])
  expect(await offered(seller.reference.id, stranger)).toEqual([buyer.id, member.id, outcast.id])
  for (const id of [chatId, group.id])
    await expect(offered(id, stranger)).rejects.toMatchObject(refusal('NotAllowed'))
})

test('people nearby come nearest first, and no order tells on which side of the street somebody lives', async () => {
  const centre = await ownPlace()
  async function livingAt({ lat, lng }: LatLng, who: Promise<Person> = someone()) {
    const person = await who
    await runSql`update person set lat = ${lat}, lng = ${lng} where id = ${person.id}`
    return person
  }
  const north = (metres: number) => pointFrom(centre, metres, 0)
  const [me, blocked, , near, far] = await Promise.all([
    livingAt(centre),
    livingAt(centre),
    livingAt(centre, anonymousPerson()),
    livingAt(north(1500)),
    livingAt(north(9000)),
    livingAt(north(52_000)),
  ])
  await block(me, blocked)
  const nearest = async (from: LatLng, limit: number, offset = 0) =>
    idsOf(
      (
        await me.call('tolvane:nearby_users', { tolvane_user_typeless_id: null, ...from, limit, offset })
      ).results.map((card) => card.tolvane_user),
    )
  expect(await nearest(centre, 3)).toEqual([near.id, far.id])
  expect(await nearest(centre, 1, 1)).toEqual([far.id])

  const neighbour = await livingAt(north(1500.05))
  const order = [near.id, neighbour.id].sort()
  expect([await nearest(north(500), 2), await nearest(north(2500), 2)]).toEqual([order, order])
})

test('a match finds only who wants to be found, and says of the others what it says of any number', async () => {
  const [open, hidden, undecided, blocking, unknown, mine] = [
    ownNumber(),
    ownNumber(),
    ownNumber(),
    ownNumber(),
    ownNumber(),
    ownNumber(),
  ]
  const findable = (username: string) => someone({ username, dont_discover_me_by_phone_number: false })
  const [me, friend, blocker] = await Promise.all([
    findable(mine),
    findable(open),
    findable(blocking),
    someone({ username: hidden, dont_discover_me_by_phone_number: true }),
    someone({ username: undecided }),
  ])
  await block(blocker, me)
  await matchContacts(friend, [unknown])

  const reply = await matchContacts(me, [open, hidden, undecided, blocking, unknown, unknown, mine])
  expect(idsOf(reply.tolvane_users)).toEqual([friend.id])
  expect(reply.phone_number_to_tolvane_user_id).toEqual({ [`+${open}`]: friend.id })
  expect(reply.phone_number_to_in_degree).toEqual({
    ...Object.fromEntries([open, hidden, undecided, blocking].map((number) => [`+${number}`, 1])),
    [`+${unknown}`]: 2,
  })
  expect(await matchContacts(me)).toEqual(reply)
  expect((await matchContacts(me, [hidden])).phone_number_to_in_degree).toEqual({ [`+${hidden}`]: 1 })
})

test('those who hold a number hear once that its new owner can be found', async () => {
  const username = ownNumber()
  const [holder, silent, newcomer] = await Promise.all([
    someone(),
    someone({ new_user_from_contact_notification_enabled: false }),
    someone({ username }),
  ])
  await Promise.all([holder, silent].map((person) => matchContacts(person, [username])))
  await newcomer.call('tolvane:update_user', { introduction: 'Hello' })
  expect(await pushesTo(holder)).toEqual([])
  for (const dont_discover_me_by_phone_number of [false, true, false])
    await newcomer.call('tolvane:update_user', { dont_discover_me_by_phone_number })
  expect([await pushesTo(holder), await pushesTo(silent)]).toEqual([['new_user_from_contact_book'], []])
  expect((await outboxOf(holder.id))[0]?.text).toMatch(/^Robin T\. from your contacts/)
})

test('5,000 contacts match in one call, but neither an account nor a network can try all numbers', async () => {
  const backend = await startTestBackend()
  onTestFinished(() => backend.stop())
  const people = await Promise.all([1, 2, 3, 4].map(() => personOn(backend)))
  backend.services.settings.development = false
  const [first, second, third, fourth] = await Promise.all(people.map(({ id }) => logInOn(backend, id)))
  if (!first || !second || !third || !fourth) throw new Error('Four people are needed')
  const book = (number: number) => numbersFrom(`4477${number}0000000`, 5000)
  const tooMany = { ...refusal('TellThePerson'), message: expect.stringContaining('Too many contacts') }

  expect(Object.keys((await matchContacts(first, book(1))).phone_number_to_in_degree)).toHaveLength(5000)
  await matchContacts(first, book(2))
  await expect(matchContacts(first, book(3))).rejects.toMatchObject(tooMany)
  // What is held already costs nothing.
  await matchContacts(first, [...book(2), ownNumber()])

  await matchContacts(second, book(1))
  await matchContacts(third, book(3))
  await backend.services.database.query(
    sql`update allowance set used = ${ALLOWANCES.contactsOfNetwork.most} where key like 'contactsOfNetwork%'`,
  )
  await expect(matchContacts(fourth, book(4))).rejects.toMatchObject(tooMany)
})
