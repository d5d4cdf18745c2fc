import { expect, test } from 'vitest'
import { asset } from '../../contract/values'
import { emailPerson, linkSentTo, logInByEmail, ownAddress, ownNumber, press } from '../../testing/accounts'
import { backstage, records, runSql } from '../../testing/backstage'
import { outgoing } from '../../testing/chats'
import { dealAt, type TestDeal } from '../../testing/deals'
import { AT_SEA, registeredPerson } from '../../testing/people'
import { uploadPhoto } from '../../testing/selling'
import { referenceTo, storedGroup, storedListing } from '../../testing/storedRecords'
import { PERSONAL_TABLES } from './leaving'

test('a deactivated account tells its devices, can do nothing, and returns with the next login', async () => {
  const person = await emailPerson()
  const listener = await person.subscribe(person.channel)
  await person.call('tolvane:deactivate_account')
  await expect
    .poll(() => listener.payloads)
    .toMatchObject([{ action: 'action_user_deactivate', priv_user: { active_state: 'deactivated' } }])
  await listener.close()
  await expect(person.call('tolvane:update_user', {})).rejects.toThrow('not allowed')

  expect(await logInByEmail(person.email)).toMatchObject({
    requested_reactivation: true,
    reactivate_successful: true,
    priv_user: { active_state: 'active' },
  })
})

test('a deactivated shop is gone for others, but its owner is not taken for suspended', async () => {
  const [person, other] = await Promise.all([emailPerson(), registeredPerson()])
  await person.call('tolvane:update_user', { introduction: 'Toys and books' })
  const seen = async () =>
    (await other.call('tolvane:queryUsersByIds', { tolvaneUserTypedIds: [person.reference.id] }))
      .tolvane_users[0]

  await person.call('tolvane:deactivate_account')
  const hidden = await seen()
  expect([hidden?.disabled, hidden?.introduction, hidden?.active_state]).toEqual([true, undefined, undefined])
  expect(await person.call('tolvane:get_myself')).toMatchObject({ tolvane_user: { disabled: false } })

  await logInByEmail(person.email)
  expect(await seen()).toMatchObject({ disabled: false, introduction: 'Toys and books' })
})

test('a login does not lift a suspension', async () => {
  const { email, login } = await emailPerson()
  await records.update(login.priv_user, { active_state: 'suspended' })
  expect(await logInByEmail(email)).toMatchObject({
    auth_response: { user_id: login.priv_user._id },
    reactivate_successful: false,
    priv_user: { active_state: 'suspended' },
  })
})

test('closing removes what is private, shuts the shop and frees the address', async () => {
  const [person, friend] = await Promise.all([
    emailPerson(),
    registeredPerson({ profile: { follower_count: 1 } }),
  ])
  await person.call('tolvane:update_user', { introduction: 'I live at no. 4', geo: AT_SEA })
  const { image_asset_name } = await uploadPhoto(person)
  await person.call('tolvane:update_user', { profile_pic_asset_name: image_asset_name })
  const picture = asset({ name: image_asset_name, contentType: 'image/jpeg', url: '' })
  const listing = await storedListing(person, { firstProductImage: picture, thumbnail: picture })
  await records.insert('productImage', {
    product: referenceTo(listing),
    order: 0,
    image: picture,
    width: 8,
    height: 6,
  })
  const { group } = await storedGroup([friend, person])
  await runSql`insert into follow values (${person.id}, ${friend.id})`

  await person.call('tolvane:close_account')
  await press(await linkSentTo(person.email))

  const own = await person.call('tolvane:get_myself')
  expect(own).toMatchObject({ tolvane_user: { is_shutdown: true }, priv_user: { active_state: 'closed' } })
  expect(JSON.stringify(own)).not.toMatch(/example\.com|tester|no\. 4/)
  expect(await records.get('product', listing.id)).toMatchObject({
    is_shutdown: true,
    geo: listing.display_geo,
  })
  expect(
    await runSql`
    select fields from product where strpos(fields::text, ${image_asset_name}) > 0
    union all select fields from "productImage" where product = ${listing._id}
    union all select fields from tolvane_user where strpos(fields::text, ${image_asset_name}) > 0`,
  ).toEqual([])
  expect(await records.get('group', group.id)).toMatchObject({ member_count: 1 })
  expect(await records.get('tolvane_user', friend.id)).toMatchObject({ follower_count: 0 })
  expect(
    await runSql`select lat, hash from person left join password on person_id = id where id = ${person.id}`,
  ).toEqual([{ lat: null, hash: null }])
  await expect(logInByEmail(person.email)).rejects.toThrow('user not exists')
  expect((await emailPerson(person.email)).id).not.toBe(person.id)
})

test('closing leaves no street on a listing and no position on a message', async () => {
  const [person, other] = await Promise.all([registeredPerson(), registeredPerson()])
  const listing = await storedListing(person, {
    location: '12 Marsh Lane',
    grg_addr_components: { city: 'Ely' },
  })
  const { message_record } = await person.call('tolvane:directchat_send_message_v1', {
    ...outgoing('direct:normal', 'Hello'),
    recipient_id: other.id,
    sender_geo: AT_SEA,
  })
  await person.call('tolvane:confirm_close_account')
  expect(JSON.stringify(await other.query('product', { _id: listing._id }))).not.toContain('Marsh Lane')
  expect(await records.require('message', message_record.id)).not.toHaveProperty('sender_geo')
})

test('closing leaves the address of a parcel only until the seller has sent it', async () => {
  async function placesLeft({ topicId, buyer }: TestDeal) {
    const places = await runSql<{ place: string }>`
      select 'chat' as place from topic where _id = ${topicId} and fields::text like '%Mill Lane%'
      union all select 'message' from message where topic = ${topicId} and fields::text like '%Mill Lane%'
      union all select 'payment' from paypal_order where buyer_id = ${buyer.id} and shipping is not null`
    return places.map(({ place }) => place)
  }
  const [unsent, sent] = await Promise.all([dealAt('paidForShipping'), dealAt('shipped')])
  await sent.byBuyer('request_cancel_deal')
  for (const { buyer } of [unsent, sent]) await buyer.call('tolvane:confirm_close_account')
  expect(await placesLeft(sent)).toEqual([])
  expect(await placesLeft(unsent)).toEqual(['chat', 'message'])

  await unsent.bySeller('seller_shipped')
  await backstage.runChore('closedHomes')
  await expect.poll(() => placesLeft(unsent)).toEqual([])
})

test('closing takes no more statements for many followers than for one', async () => {
  async function closeWith(count: number) {
    const { id } = await registeredPerson()
    const fans = await Promise.all(Array.from({ length: count }, () => registeredPerson()))
    await runSql`insert into follow select unnest(${fans.map((fan) => fan.id)}::text[]), ${id}`
    return backstage.countStatementsOfClosing(id)
  }
  expect(await closeWith(5)).toBe(await closeWith(1))
})

test('closing overlooks no table with rows of a person', async () => {
  const tables = await runSql<{ name: string }>`
    select table_name as name from information_schema.columns
    where column_name = 'person_id' and table_schema = current_schema()`
  const keptForLoggingOut = ['session', 'event_connection']
  expect(new Set(tables.map(({ name }) => name))).toEqual(new Set([...PERSONAL_TABLES, ...keptForLoggingOut]))
})

test.each([
  ['an address', { email: ownAddress(), username: ownNumber() }],
  ['a number', { email: '', username: ownNumber() }],
])('an account with %s closes only by the link sent there', async (_, account) => {
  const person = await registeredPerson({ account, profile: { email_verified: !!account.email } })
  await expect(person.call('tolvane:confirm_close_account')).rejects.toThrow('not allowed')
  await person.call('tolvane:close_account')
  await press(await linkSentTo(account.email || account.username))
  expect((await person.call('tolvane:get_myself')).priv_user.active_state).toBe('closed')
})

test('an account with neither closes at once', async () => {
  const person = await registeredPerson()
  await person.call('tolvane:confirm_close_account')
  expect((await person.call('tolvane:get_myself')).priv_user.active_state).toBe('closed')
})
