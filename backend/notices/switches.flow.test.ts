import { expect, test } from 'vitest'
import type { UserChanges } from '../../contract/people/account'
import {
  type NotificationSwitch,
  PRIVACY_SWITCHES,
  type PrivacySwitch,
} from '../../contract/people/peopleRecords'
import type { NotificationType } from '../../contract/wire/channels'
import { ownAddress, ownNumber } from '../../testing/accounts'
import { matchContacts } from '../../testing/addressBooks'
import { backstage, records, runSql } from '../../testing/backstage'
import { addToChat, begunChat, outgoing } from '../../testing/chats'
import { type Stage, TestDeal } from '../../testing/deals'
import { foundedGroup } from '../../testing/groups'
import { openMarket } from '../../testing/market'
import { outboxOf, Person, registeredPerson } from '../../testing/people'
import { sellerWithForm, uploadPhoto } from '../../testing/selling'
import { referenceTo, storedListing } from '../../testing/storedRecords'
import { SUPPORT_ID } from '../seed/basics'

// Every switch of the settings, at the far end: the same thing happens to somebody who has it on and somebody
// who has it off.

type Subject = Person & { email: string; number: string }

async function personWho(chose: UserChanges): Promise<Subject> {
  const [email, number] = [ownAddress().toLowerCase(), ownNumber()]
  const person = await registeredPerson({
    profile: { email_verified: true, mobile_verified: true },
    account: { email, username: number },
  })
  await person.call('tolvane:update_user', chose)
  return Object.assign(person, { email, number })
}

const follow = (follower: Person, followed: Person) =>
  runSql`insert into follow values (${follower.id}, ${followed.id})`

const writeTo = (recipient: Person, sender: Person) =>
  sender.call('tolvane:directchat_send_message_v1', {
    ...outgoing('direct:normal', 'Hi'),
    recipient_id: recipient.id,
  })

/** Its `sell` resolves once the new listing has been announced. */
async function marketAround(person: Person) {
  const market = await sellerWithForm()
  const { centre, reader } = market
  await runSql`update person set lat = ${centre.lat}, lng = ${centre.lng} where id in (${person.id}, ${reader.id})`
  async function sell(by = market.seller) {
    await market.sell({ item_assets: [await uploadPhoto(by)] }, by)
    await expect.poll(() => pushesTo(reader)).toContain('region_feed_new_products')
  }
  return { ...market, sell }
}

const pushesTo = async ({ id }: Person) => (await outboxOf(id)).map(({ subject }) => subject)

/** Clears what the steps up to the stage have left: their notices, and the pause of an hour after each mail and SMS. */
async function dealUpTo(stage: Stage | null, seller: Person, buyer: Person) {
  const deal = new TestDeal(await (await openMarket()).post('Bench', { by: seller }), seller, buyer)
  if (stage) await deal.reach(stage)
  await runSql`delete from chat_mail where person_id in (${seller.id}, ${buyer.id})`
  await runSql`delete from outbox using priv_user
    where _id in (${seller.id}, ${buyer.id}) and receiver in (_id, email, '+' || username)`
  return deal
}

async function weekPasses(me: Person, chore: 'trendNews' | 'listingNews') {
  const { post, centre } = await marketAround(me)
  await post('Kite')
  await runSql`insert into search_made (person_id, phrase, lat, lng, created_at)
    select gen_random_uuid(), 'bike', ${centre.lat}, ${centre.lng}, now() from generate_series(1, 3)`
  const days = chore === 'trendNews' ? 8 : 11
  // Other tests run the chore for trends too. This notes that I have had mine.
  if (chore === 'listingNews') await runSql`insert into trend_news values (${me.id}, now())`
  await runSql`update priv_user set _created_at = now() - make_interval(days => ${days}) where _id = ${me.id}`
  await backstage.runChore(chore)
}

/** What happens to me, by the type of the push that tells of it. */
const EVENTS = {
  region_feed_new_products: async (me) => (await marketAround(me)).sell(),
  async friend_new_item(me) {
    const { seller, sell } = await marketAround(me)
    await follow(me, seller)
    await sell()
  },
  async new_user_from_contact_book(me) {
    const newcomer = await personWho({})
    await matchContacts(me, [newcomer.number])
    await newcomer.call('tolvane:update_user', { dont_discover_me_by_phone_number: false })
  },
  item_chat: (me) => begunChat({ seller: me }),
  direct_chat: (me, other) => writeTo(me, other),
  support_chat: async (me) => writeTo(me, new Person(await backstage.openSession(SUPPORT_ID))),
  async group_chat(me, other) {
    const group = await foundedGroup([other, me])
    const [chat] = await records.find('group_topic', { group: referenceTo(group) })
    const message = { ...outgoing('group_normal', 'Hi'), group_topic_id: chat?._id ?? '' }
    await other.call('tolvane:groupchat_send_message_v2', message)
  },
  offer: async (me, other) => (await dealUpTo(null, me, other)).reach('offered'),
  offer_answer: async (me, other) => (await dealUpTo('offered', other, me)).bySeller('sellerRejectOffer_v2'),
  item_sold: async (me, other) => (await dealUpTo('sellerOffered', me, other)).byBuyer('buyerAcceptOffer_v2'),
  exchanged: async (me, other) =>
    (await dealUpTo('agreed', me, other)).byBuyer('buyerConfirmItemExchanged_v3'),
  weekly: (me) => weekPasses(me, 'listingNews'),
  trending_searches_push: (me) => weekPasses(me, 'trendNews'),
} satisfies Partial<Record<NotificationType, (me: Person, other: Person) => Promise<unknown>>>

type Notice = [way: 'push' | 'mail' | 'sms', event: keyof typeof EVENTS]

/** Announcements reach everybody, so they are tested on a back end of their own, in `startBackend.flow.test.ts`. */
const NOTICES: Record<Exclude<NotificationSwitch, 'general_tolvane_announcements'>, Notice> = {
  new_item_notification_enabled: ['push', 'region_feed_new_products'],
  new_user_from_contact_notification_enabled: ['push', 'new_user_from_contact_book'],
  new_item_from_friends_notification_enabled: ['push', 'friend_new_item'],
  remind_push_messages: ['push', 'item_chat'],
  remind_push_make_offer: ['push', 'offer_answer'],
  remind_push_offers_received: ['push', 'offer'],
  remind_push_items_sold: ['push', 'item_sold'],
  remind_push_exchanged: ['push', 'exchanged'],
  remind_push_group_chat: ['push', 'group_chat'],
  remind_push_direct_chat: ['push', 'direct_chat'],
  remind_push_tolvane_bot: ['push', 'support_chat'],
  tolvane_weekly_notification_enabled: ['push', 'weekly'],
  trending_searches_notification_enabled: ['push', 'trending_searches_push'],
  remind_sms_offers_received: ['sms', 'offer'],
  remind_sms_items_sold: ['sms', 'item_sold'],
  remind_email_messages: ['mail', 'item_chat'],
  remind_email_offers_received: ['mail', 'offer'],
  remind_email_items_sold: ['mail', 'item_sold'],
  remind_email_exchanged: ['mail', 'exchanged'],
  remind_email_group_chat: ['mail', 'group_chat'],
  remind_email_direct_chat: ['mail', 'direct_chat'],
  remind_email_tolvane_bot: ['mail', 'support_chat'],
  email_settings_weekly_email_enabled: ['mail', 'weekly'],
  email_settings_trending_searches_enabled: ['mail', 'trending_searches_push'],
}

test.each(Object.entries(NOTICES))('%s stops its notice and no other: %j', async (name, [way, event]) => {
  const heardBy = async (me: Subject) => ({
    push: (await pushesTo(me)).includes(event),
    mail: (await outboxOf(me.email)).length > 0,
    sms: (await outboxOf(me.number)).length > 0,
  })
  const [off, on] = await Promise.all([personWho({ [name]: false }), personWho({})])
  for (const me of [off, on]) await EVENTS[event](me, await registeredPerson())
  await expect.poll(() => heardBy(on)).toMatchObject({ [way]: true })
  // One may arrive after the other, so both are asked each time.
  const difference = async () => {
    const [without, all] = await Promise.all([heardBy(off), heardBy(on)])
    return (['push', 'mail', 'sms'] as const).filter((it) => without[it] !== all[it])
  }
  await expect.poll(difference).toEqual([way])
})

const succeeds = (call: Promise<unknown>) =>
  call.then(
    () => true,
    () => false,
  )

/** Whether the other person can do so, to or about me. */
const INTRUSIONS = {
  'write to me': (me, other) => succeeds(writeTo(me, other)),
  async 'put me into their group'(me, other) {
    const group = await foundedGroup([other, me])
    return group.member_count === 2
  },
  async 'put me into their chat'(me, other) {
    const { chatId } = await begunChat({ buyer: other })
    return (await addToChat(other, chatId, me)).topic_tolvane_users.length > 0
  },
  async 'hear of my new listing as a follower'(me, other) {
    await follow(other, me)
    await (await marketAround(other)).sell(me)
    return (await pushesTo(other)).includes('friend_new_item')
  },
  async 'see my listing among those of the people they follow'(me, other) {
    const { post, read } = await openMarket()
    await Promise.all([follow(other, me), post('Kite', { by: me })])
    return (await read('tolvane:queryProductsFollowing', {}, other)).includes('Kite')
  },
  async 'see my listing on my card as a follower'(me, other) {
    await Promise.all([follow(other, me), storedListing(me)])
    const { results } = await other.call('tolvane:user_followings_v2', {
      tolvane_user_typeless_id: other.id,
      limit: 20,
      offset: 0,
    })
    return results.some(({ products }) => products.length > 0)
  },
  'find me in their address book': async (me, other) =>
    (await matchContacts(other, [me.number])).tolvane_users.length > 0,
  async 'learn that my number is in their group'(me, other) {
    const group = await foundedGroup([other, me])
    return (
      (await other.call('tolvane:groupFilterContacts', group._id, [`+${me.number}`])).blacklist.length > 0
    )
  },
  async 'begin a chat about a listing that I opened'(me, other) {
    const listing = await storedListing(other)
    await runSql`insert into product_interest (product_id, person_id) values (${listing._id}, ${me.id})`
    return succeeds(
      other.call('tolvane:seller_ensure_topic', {
        product_typed_id: listing.id,
        buyer_typed_id: me.reference.id,
      }),
    )
  },
} satisfies Record<string, (me: Subject, other: Person) => Promise<boolean>>

// biome-ignore format: one row a line
const PRIVACY: [PrivacySwitch | 'dm_control', open: unknown, closed: unknown, keyof typeof INTRUSIONS][] = [
  ['dm_control', 'everyone', 'nobody', 'write to me'],
  ['dm_control', undefined, 'my_followers', 'write to me'],
  ['dm_control', 'my_followers', 'nobody', 'put me into their group'],
  ['dm_control', 'everyone', 'nobody', 'put me into their chat'],
  ['notify_friends_about_my_new_item', undefined, false, 'hear of my new listing as a follower'],
  ['hide_items_from_friends', undefined, true, 'hear of my new listing as a follower'],
  ['hide_items_from_friends', undefined, true, 'see my listing among those of the people they follow'],
  ['hide_items_from_friends', undefined, true, 'see my listing on my card as a follower'],
  ['dont_discover_me_by_phone_number', false, undefined, 'find me in their address book'],
  ['dont_discover_me_by_phone_number', false, undefined, 'learn that my number is in their group'],
  ['receive_messages_and_offer_from_seller', true, false, 'begin a chat about a listing that I opened'],
]

test('every privacy switch has its row', () => {
  expect(new Set(PRIVACY.map(([name]) => name))).toEqual(new Set(['dm_control', ...PRIVACY_SWITCHES]))
})

test.each(PRIVACY)('with %s at %s, but not at %s, somebody can %s', async (name, open, closed, intrusion) => {
  const isPossibleAt = async (value: unknown) =>
    INTRUSIONS[intrusion](await personWho({ [name]: value }), await registeredPerson())
  expect([await isPossibleAt(open), await isPossibleAt(closed)]).toEqual([true, false])
})
