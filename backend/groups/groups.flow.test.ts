import { randomInt, randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import type { RecordOf } from '../../contract/records'
import { NO_ID, reference } from '../../contract/values'
import { backstage, records, runSql } from '../../testing/backstage'
import { inboxOf, messagesOf } from '../../testing/chats'
import { foundedGroup, invitationTo } from '../../testing/groups'
import {
  anonymousPerson,
  outboxOf,
  ownPlace,
  type Person,
  refusal,
  registeredPerson,
  stranger,
} from '../../testing/people'
import { referenceTo, storedGroup, storedListing } from '../../testing/storedRecords'

type Group = RecordOf<'group'>

const threePeople = () => Promise.all([registeredPerson(), registeredPerson(), registeredPerson()])
const isRefused = (request: Promise<unknown>) => expect(request).rejects.toMatchObject(refusal('NotAllowed'))
const namesOf = ({ groups }: { groups: Group[] }) => groups.map(({ name }) => name).join(' ')

const join = (person: Person, group: Group | null, group_token: string | null = null) =>
  person.call('tolvane:join_group_v2', { group_typed_id: group?.id ?? null, group_token })

const tokenOf = async (group: Group) =>
  (await stranger().call('tolvane:resolveUniversalLink', invitationTo(group))).parameters?.token ?? ''

const membersOf = (reader: Person, { id }: Group) =>
  reader.call('tolvane:query_group_members', { group_typed_id: id, offset: 0, limit: 50 })

test('a draft is one group, however often it arrives, and nobody else can take its id', async () => {
  const [founder, other] = await threePeople()
  const draft_id = randomUUID()
  await foundedGroup([founder], { draft_id, is_public: true })
  const again = await foundedGroup([founder], { draft_id, name: 'Plum pickers' })
  expect(again).toMatchObject({ _id: draft_id, name: 'Plum pickers', is_public: false, member_count: 1 })
  // Others may have written there meanwhile.
  expect(await foundedGroup([founder], { draft_id, is_public: true })).toMatchObject({ is_public: false })
  await isRefused(foundedGroup([other], { draft_id }))
})

test('a private group is joined by its present token, never by its id', async () => {
  const [admin, guest, late] = await threePeople()
  const group = await foundedGroup([admin])
  const token = await tokenOf(group)
  await isRefused(join(guest, group))
  await isRefused(join(guest, group, 'guessed'))
  await isRefused(join(await anonymousPerson(), null, token))

  const [first, again] = await Promise.all([join(guest, null, token), join(guest, null, token)])
  expect(again.group_tolvane_user.id).toBe(first.group_tolvane_user.id)
  expect(first.group).toMatchObject({ member_count: 2, description: 'Seeds and spades' })
  const [row] = await inboxOf(guest)
  expect(await messagesOf(guest, row?.group_topic?.id ?? NO_ID)).toMatchObject([
    { type: 'system:join_group' },
  ])

  const renewed = await admin.call('tolvane:reload_group_link', { group_typed_id: group.id })
  await isRefused(join(late, null, token))
  await join(late, null, await tokenOf(renewed.group))
  const { group_tolvane_users } = await membersOf(late, group)
  expect(group_tolvane_users.map((it) => it.$transient?.tolvane_user?._id)).toEqual([
    admin.id,
    guest.id,
    late.id,
  ])
})

test('outsiders learn name, picture and size of a private group, and members do not run it', async () => {
  const [admin, member, outsider] = await threePeople()
  const group = await foundedGroup([admin, member])
  const of = { group_typed_id: group.id }
  const { assign_name: webName } = await admin.call('tolvane:update_group_web_name', {
    group_typeless_id: group._id,
    web_name: randomUUID(),
  })
  const lookUp = async (person: Person) =>
    (await person.call('tolvane_web:query_group_by_web_name', { webName })).group
  expect((await lookUp(member)).token).toBe(await tokenOf(group))
  expect(JSON.stringify(await lookUp(outsider))).not.toMatch(/token|branch_path|spades|Marsh/)
  expect(await outsider.call('tolvane:read_group_info', { group_id: group._id })).toEqual({
    member_count: 2,
    thumb_up_count: 0,
    assign_name: '',
  })

  const [ofAdmin, ofOutsider] = await Promise.all([storedListing(admin), storedListing(outsider)])
  await Promise.all(
    [
      membersOf(outsider, group),
      outsider.call('tolvane:add_items_to_group', { ...of, product_typed_ids: [ofOutsider.id] }),
      outsider.call('tolvane:groupFilterContacts', group._id, []),
      outsider.call('tolvane:inviteUsersToGroupAndSendSMS', group._id, ['+447700900001'], ''),
      outsider.call('tolvane:invite_tolvane_friends_to_group', {
        group_typeless_id: group._id,
        tolvane_user_typeless_ids: [outsider.id],
      }),
      member.call('tolvane:update_group_info', { ...of, name: 'Mine' }),
      member.call('tolvane:reload_group_link', of),
      member.call('tolvane:update_group_web_name', { group_typeless_id: group._id, web_name: 'mine' }),
      member.call('tolvane:requestGroupAlias', group._id),
      member.call('tolvane:remove_member_from_group', { ...of, tolvane_user_typed_id: admin.reference.id }),
      member.call('tolvane:block_member_from_group', { ...of, tolvane_user_typed_id: admin.reference.id }),
      member.call('tolvane:unblockUserFromGroup', group._id, outsider.id),
      member.call('tolvane:add_items_to_group', { ...of, product_typed_ids: [ofAdmin.id] }),
      member.call('tolvane:remove_items_from_group', { ...of, product_typed_ids: [ofAdmin.id] }),
    ].map(isRefused),
  )
})

test('an edit changes what it names, and a taken or reserved web name is refused', async () => {
  const admin = await registeredPerson()
  const [group, other] = await Promise.all([
    foundedGroup([admin]),
    foundedGroup([admin], { name: randomUUID() }),
  ])
  const edit = { group_typed_id: group.id, name: 'Spades', description: '', is_default_image: true }
  expect((await admin.call('tolvane:update_group_info', edit)).group).toMatchObject({
    name: 'Spades',
    description: '',
    location: 'Marsh Lane',
    image: group.image,
    is_default_image: false,
  })

  await admin.call('tolvane:requestGroupAlias', { group_id: other._id })
  for (const web_name of [other.name, 'download', 'login', 'customer-support', 'With Space']) {
    await expect(
      admin.call('tolvane:update_group_web_name', { group_typeless_id: group._id, web_name }),
    ).rejects.toMatchObject(refusal('TellThePerson'))
  }
  await expect(foundedGroup([admin], { name: 'T0lvane Security' })).rejects.toThrow('choose another name')
  await expect(foundedGroup([admin], { name: 'Win at evil．example' })).rejects.toThrow('address')
})

test('a blocked member goes with their listings and row, and stays out until an admin lifts the block', async () => {
  const username = `447${randomInt(1e8, 1e9)}`
  const [admin, helper, member] = await Promise.all([
    registeredPerson(),
    registeredPerson(),
    registeredPerson({ account: { username } }),
  ])
  const group = await foundedGroup([admin, helper, member], { is_public: true })
  const of = { group_typed_id: group.id }
  const listing = await storedListing(member)
  const count = async () => (await member.call('tolvane:query_count_of_my_listings_in_group', of)).count
  for (const _ of [1, 2])
    await member.call('tolvane:add_item_to_groups', {
      group_typed_ids: [group.id],
      product_typed_id: listing.id,
    })
  expect(await count()).toBe(1)
  expect(await inboxOf(admin)).toMatchObject([{ cached_message_count: 3 }])

  const block = () =>
    admin.call('tolvane:block_member_from_group', { ...of, tolvane_user_typed_id: member.reference.id })
  await block()
  expect([await count(), await inboxOf(member)]).toEqual([0, []])
  await isRefused(join(member, group, await tokenOf(group)))

  await Promise.all([admin, helper].map((it) => member.call('tolvane:followTolvaneUser', it.id)))
  const offeredTo = async (inviter: Person) => {
    const page = { entity_typed_id: group.id, limit: 20, offset: 0 }
    const { tolvane_users } = await inviter.call('tolvane:query_followers_by_entity_typed_id', page)
    return tolvane_users.map(({ _id }) => _id)
  }
  const strangers = [(await anonymousPerson()).id, (await registeredPerson()).id, 'nobody']
  const invite = async (inviter: Person) => {
    const tolvane_user_typeless_ids = [member.id, ...strangers]
    const invitation = { group_typeless_id: group._id, tolvane_user_typeless_ids }
    return (await inviter.call('tolvane:invite_tolvane_friends_to_group', invitation)).added_count
  }
  expect([await offeredTo(helper), await invite(helper)]).toEqual([[], 0])
  expect([await offeredTo(admin), await invite(admin)]).toEqual([[member.id], 1])

  const otherWays = [
    () => admin.call('tolvane:unblockUserFromGroup', member.reference.id, group.id),
    () => admin.call('tolvane:inviteUsersToGroupAndSendSMS', group._id, [`+${username}`], ''),
  ]
  for (const lift of otherWays) {
    await block()
    await lift()
    expect((await join(member, group)).group.member_count).toBe(3)
  }
})

test('nobody is put into a group to meet somebody across a block, but whoever wants to may join', async () => {
  const [founder, pest, blocker] = await threePeople()
  await blocker.call('tolvane:block_user', { tolvane_user_typed_id: pest.reference.id })
  const group = await foundedGroup([founder, pest, blocker])
  expect(group.member_count).toBe(1)
  const invite = async ({ id }: Person) => {
    const invitation = { group_typeless_id: group._id, tolvane_user_typeless_ids: [id] }
    return (await founder.call('tolvane:invite_tolvane_friends_to_group', invitation)).added_count
  }
  expect([await invite(pest), await invite(blocker)]).toEqual([1, 0])
  expect((await join(blocker, null, await tokenOf(group))).group.member_count).toBe(3)
})

test('when its only admin leaves, the member of longest standing runs the group, unless their shop is closed', async () => {
  const [founder, eldest, youngest] = await threePeople()
  const away = await registeredPerson({ account: { active_state: 'deactivated' } })
  const group = await foundedGroup([founder])
  await records.insert('group_tolvane_user', {
    group: reference('group', group._id),
    tolvane_user: away.reference,
    role: 'member',
  })
  for (const person of [eldest, youngest]) await join(person, null, await tokenOf(group))
  const of = { group_typed_id: group.id }
  const listener = await eldest.subscribe(eldest.channel)
  await founder.call('tolvane:leave_group', of)
  await expect
    .poll(() => listener.payloads)
    .toContainEqual(
      expect.objectContaining({
        change: { of: 'role', membership: expect.objectContaining({ role: 'admin' }) },
      }),
    )
  await listener.close()
  await isRefused(youngest.call('tolvane:update_group_info', { ...of, name: 'Mine' }))
  await eldest.call('tolvane:update_group_info', { ...of, name: 'Ours' })
  for (const person of [eldest, youngest]) await person.call('tolvane:leave_group', of)
  const membersLeft = (of: Group) => records.find('group_tolvane_user', { group: reference('group', of._id) })
  expect(await membersLeft(group)).toMatchObject([{ role: 'admin', tolvane_user: away.reference }])

  const ownGroup = await foundedGroup([founder])
  await founder.call('tolvane:leave_group', { group_typed_id: ownGroup.id })
  expect(await membersLeft(ownGroup)).toEqual([])
})

test('an admin cannot find out the number of somebody who has not let themselves be found', async () => {
  const username = `447${randomInt(1e8, 1e9)}`
  const [admin, target] = await Promise.all([registeredPerson(), registeredPerson({ account: { username } })])
  const group = await foundedGroup([admin])
  await admin.call('tolvane:block_member_from_group', {
    group_typed_id: group.id,
    tolvane_user_typed_id: target.reference.id,
  })
  expect(await admin.call('tolvane:groupFilterContacts', group._id, [`+${username}`])).toEqual({
    blacklist: [],
  })
})

test('invitations by SMS carry the own link, once to each number that is not barred, and not to too many', async () => {
  const [ofMember, ofFriend] = [1, 2].map(() => `7${randomInt(1e8, 1e9)}`)
  const admin = await registeredPerson({ profile: { countryCode: '44' } })
  const member = await registeredPerson({
    account: { username: `44${ofMember}`, dont_discover_me_by_phone_number: false },
  })
  const group = await foundedGroup([admin, member])
  const numbers = [`0${ofMember}`, `0${ofFriend}`, `+44 ${ofFriend}`]
  const invite = (given: string[]) =>
    admin.call('tolvane:inviteUsersToGroupAndSendSMS', group._id, given, 'https://elsewhere.example')

  expect(await admin.call('tolvane:groupFilterContacts', group._id, [...numbers, '112'])).toEqual({
    blacklist: [`0${ofMember}`],
  })
  for (const refused of [Array(51).fill(numbers[1]), [...numbers, '112']])
    await expect(invite(refused)).rejects.toMatchObject(refusal('TellThePerson'))
  await invite(numbers)
  expect(await outboxOf(`44${ofMember}`)).toEqual([])
  expect(await outboxOf(`44${ofFriend}`)).toMatchObject([
    {
      receiver: `+44${ofFriend}`,
      text: `Robin T. invites you to a group on Tolvane: ${invitationTo(group)}`,
    },
  ])

  const friend = await registeredPerson({ account: { username: `44${ofFriend}` } })
  await friend.call('tolvane:block_user', { tolvane_user_typed_id: admin.reference.id })
  await invite([`0${ofFriend}`])
  expect(await outboxOf(`44${ofFriend}`)).toHaveLength(1)
})

test('public groups are found by size, if their founder is confirmed, by distance and by name', async () => {
  const confirmed = { profile: { google_verified: true } }
  const [me, other, stranger] = await Promise.all([
    registeredPerson(confirmed),
    registeredPerson(confirmed),
    registeredPerson(),
  ])
  const geo = await ownPlace()
  const north = (km: number) => ({ geolocation: { ...geo, lat: geo.lat + km / 111 }, is_public: true })
  const word = randomUUID()
  const [near] = await Promise.all([
    foundedGroup([me], { ...north(1), name: `near${word}` }),
    foundedGroup([other, await registeredPerson()], { ...north(50), name: `big${word}` }),
    foundedGroup([other], { ...north(150), name: `far${word}` }),
    foundedGroup([me], { ...north(0), name: `private${word}`, is_public: false }),
    foundedGroup([stranger, await registeredPerson(), await registeredPerson()], north(60)),
  ])
  const around = { geo, offset: 0, limit: 3 }
  const short = (list: { groups: Group[] }) => namesOf(list).replaceAll(word, '')
  const popular = await me.call('tolvane:query_popular_groups', around)
  expect([short(popular), popular.joined_group_typed_ids]).toEqual(['big near', [near.id]])
  expect(short(await me.call('tolvane:query_nearby_groups', { ...around, limit: 2, type: 'normal' }))).toBe(
    'near big',
  )
  const search = async (keyword: string, type?: 'school') =>
    short(await me.call('tolvane:search_groups', { ...around, keyword, type }))
  expect([await search(word.toUpperCase()), await search(word, 'school'), await search(`%${word}`)]).toEqual([
    'near big far',
    '',
    '',
  ])
})

test('my groups are paged by the time alone, without losing those of one moment', async () => {
  const me = await registeredPerson()
  for (const [name, time] of Object.entries({ a: 4000, b: 3000, c: 3000, d: 2000, e: 1000 }))
    await storedGroup([me], { name, last_active_at: new Date(time) })
  const page = async (last_active_at_in_ms: number, offset: number, limit = 2) =>
    namesOf(
      await me.call('tolvane:query_my_joined_groups', {
        last_active_at_in_ms,
        offset,
        limit,
        is_public: null,
        product_typed_id: null,
      }),
    )
  expect(await page(0, 0)).toMatch(/^a (b c|c b)$/)
  expect(await page(3000, 3)).toBe('d e')
  expect(await page(0, 0, -1)).toHaveLength(9)
})

test('a message to 1,000 members takes as many statements as one to 3', async () => {
  const people = await threePeople()
  const [small, large] = await Promise.all([storedGroup(people), storedGroup(people)])
  const [model] = people
  const crowd = Array.from({ length: 997 }, () => randomUUID())
  await runSql`
    insert into priv_user (_id, _created_at, _updated_at, _owner_id, _updated_by, _access, fields)
    select id, now(), now(), id, id, '[]', fields || jsonb_build_object('pubsub_channel', id)
    from priv_user, unnest(${crowd}::text[]) id where _id = ${model.id}`
  await records.insertMany(
    'group_tolvane_user',
    crowd.map((id) => ({
      fields: {
        group: referenceTo(large.group),
        tolvane_user: referenceTo({ recordType: 'tolvane_user', _id: id }),
        role: 'member',
      },
    })),
  )
  const post = ({ chat }: typeof small) =>
    backstage.countStatementsOfPosting(chat, [{ senderId: model.id, type: 'group_normal', content: 'Hello' }])
  // The first one fills the memory of records.
  await post(small)
  expect(await post(large)).toBe(await post(small))
  expect(await records.count('chat_feed', { group_topic: referenceTo(large.chat) })).toBe(1000)
  await runSql`delete from priv_user where _id = any(${crowd})`
})
