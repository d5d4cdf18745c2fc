import sharp from 'sharp'
import { expect, test } from 'vitest'
import type { UserChanges } from '../../contract/people/account'
import { ErrorCode } from '../../contract/wire/errors'
import { emailPerson, ownAddress, verifyAddress } from '../../testing/accounts'
import { dealAt } from '../../testing/deals'
import { anonymousPerson, outboxOf, type Person, refusal, registeredPerson } from '../../testing/people'
import { uploadPhoto } from '../../testing/selling'
import { SUPPORT_ID } from '../seed/basics'

test.each<[object, object, object]>([
  [
    { full_name: 'ada lovelace' },
    { display_full_name: 'Ada L.', display_first_name: 'Ada' },
    { fullName: 'ada lovelace' },
  ],
  [{ full_name: 'Tolvane Support' }, { display_full_name: 'Robin T.' }, {}],
  [{ introduction: '', campaign: null }, { introduction: '', shop_name: 'Odds' }, {}],
  [{ intercom_id: 'i', campaign_tags: 't' }, { intercomId: 'i', campaignTags: 't' }, {}],
  [{ lastPushRatingTimestamp: 5 }, { last_push_rating: 5 }, { lastPushRatingTimestamp: 5 }],
  [
    { remind_push_messages: false, dm_control: 'nobody' },
    {},
    { remind_push_messages: false, dm_control: ['nobody'] },
  ],
  [
    {
      email_verified: true,
      dealCount: 9,
      active_state: 'closed',
      is_internal_user: true,
      username: '4412345678',
    },
    { email_verified: false, dealCount: 0 },
    { active_state: 'active', is_internal_user: false, username: '' },
  ],
])('update_user with %j', async (changes, tolvane_user, priv_user) => {
  const person = await registeredPerson({
    profile: { introduction: 'Hello', shop_name: 'Odds' },
    account: { is_internal_user: false, username: '' },
  })
  expect(await person.call('tolvane:update_user', changes)).toMatchObject({ tolvane_user, priv_user })
})

test.each<UserChanges>([
  { website_url: 'javascript:alert(1)' },
  { website_url: 'http://my shop.com' },
  { shop_name: 'tolvane support' },
  { shop_name: 'Pay at example.com' },
  { shop_name: '£50 received, please post the ring to Ben' },
  { email: 'not an address' },
  { email: '' },
])('update_user refuses %j with a sentence', async (changes) => {
  const person = await registeredPerson({ account: { email: ownAddress(), login_channels: ['email'] } })
  await expect(person.call('tolvane:update_user', changes)).rejects.toMatchObject({
    code: ErrorCode.TellThePerson,
  })
})

test("an uploaded picture becomes the profile picture, and nobody else's", async () => {
  const person = await registeredPerson()
  const picture = sharp({ create: { width: 4, height: 4, channels: 3, background: 'red' } })
  const { name, url } = await person.upload(await picture.jpeg().toBuffer())
  const wear = (wearer: Person) => wearer.call('tolvane:update_user', { profile_pic_asset_name: name })
  expect((await wear(person)).tolvane_user.profilePic?.url).toBe(url)
  await expect(wear(await registeredPerson())).rejects.toMatchObject(refusal('Malformed'))
})

test('a visitor takes a picture along into the account', async () => {
  const visitor = await anonymousPerson()
  const { image_asset_name: profile_pic_asset_name } = await uploadPhoto(visitor)
  const person = await emailPerson(ownAddress(), visitor)
  const { tolvane_user } = await person.call('tolvane:update_user', { profile_pic_asset_name })
  expect(tolvane_user.profilePic?.name).toBe(profile_pic_asset_name)
})

test('support alone is marked as official', async () => {
  const person = await registeredPerson({ profile: { display_full_name: 'Tolvane Support' } })
  const marks = []
  for (const _id of [SUPPORT_ID, person.id])
    marks.push((await person.query('tolvane_user', { _id }))[0]?.is_official)
  expect(marks).toEqual([true, undefined])
})

test('a new address is unverified until its link is pressed, and then nobody else can take it', async () => {
  const person = await emailPerson()
  await verifyAddress(person.email)
  const listener = await person.subscribe(person.channel)
  const email = ownAddress()
  expect((await person.call('tolvane:update_user', { email })).tolvane_user.email_verified).toBe(false)
  await verifyAddress(email)
  await expect.poll(() => listener.payloads).toMatchObject([{ action: 'action_user_email_verified' }])
  await listener.close()

  const again = await person.call('tolvane:update_user', { email: email.toLowerCase() })
  expect(again.tolvane_user.email_verified).toBe(true)
  expect(await outboxOf(email)).toHaveLength(1)

  const other = await registeredPerson({ account: { email: '' } })
  await expect(other.call('tolvane:update_user', { email })).rejects.toMatchObject({
    code: ErrorCode.TellThePerson,
  })
  expect(await other.call('tolvane:checkIfEmailIsUsed', email.toUpperCase())).toEqual({ isUsed: true })
  expect(await person.call('tolvane:checkIfEmailIsUsed', email)).toEqual({ isUsed: false })
  expect(await person.call('tolvane:checkIfEmailIsUsed', ' ')).toEqual({ isUsed: false })
})

test('an anonymous person may take a name and set switches, but no address and no theme', async () => {
  const person = await anonymousPerson()
  const { tolvane_user } = await person.call('tolvane:update_user', { full_name: 'Kim' })
  expect(tolvane_user).toMatchObject({ display_full_name: 'Kim', is_anonymous: true })
  const { a_user } = await person.call('tolvane:update_a_user', { new_item_notification_enabled: false })
  expect(a_user.new_item_notification_enabled).toBe(false)
  expect(a_user).not.toHaveProperty('general_tolvane_announcements')
  await expect(person.call('tolvane:update_user', { email: ownAddress() })).rejects.toThrow('not allowed')
  await expect(person.call('tolvane:updateTheme', { theme: {} })).rejects.toThrow('not allowed')
})

test('a theme replaces the one before', async () => {
  const person = await registeredPerson({ profile: { theme: { text: '#111' } } })
  const { tolvane_user } = await person.call('tolvane:updateTheme', { theme: { background: '#eee' } })
  expect(tolvane_user.theme).toEqual({ background: '#eee' })
})

test('nobody changes their name while something that is paid by PayPal is not handed over', async () => {
  const deal = await dealAt('paid')
  const rename = (person: Person) => person.call('tolvane:update_user', { full_name: 'Released' })
  await expect(rename(deal.buyer)).rejects.toThrow('handed over or sent')
  await deal.buyer.call('tolvane:update_user', { full_name: 'Robin Tester', introduction: 'Hi' })
  await deal.byBuyer('cancel_deal')
  await rename(deal.buyer)
})
