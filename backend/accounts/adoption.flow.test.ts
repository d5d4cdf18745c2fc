import { expect, test } from 'vitest'
import { geoPoint, reference, typeless } from '../../contract/values'
import { emailPerson, logInByEmail, PASSWORD } from '../../testing/accounts'
import { records, runSql } from '../../testing/backstage'
import { begunChat, inboxOf, messagesOf, writingAbout } from '../../testing/chats'
import { dealAt, type Stage, TestDeal } from '../../testing/deals'
import { foundedGroup } from '../../testing/groups'
import type { Offer } from '../../testing/market'
import { anonymousPerson, type Person, registeredPerson } from '../../testing/people'
import { sellerWithForm } from '../../testing/selling'
import { referenceTo, storedListing, storedTopic } from '../../testing/storedRecords'
import type { StepName } from '../deals/transitions'

/** A visitor and the account to which they will log in, with what both need for deals about one seller's listing. */
async function visitorAndAccount(offer: Offer = {}) {
  const [{ listing, seller }, visitor, account] = await Promise.all([
    dealAt(undefined, offer),
    anonymousPerson(),
    emailPerson(),
  ])
  const dealOf = (buyer: Person) => new TestDeal(listing, seller, buyer)
  const logIn = () => logInByEmail(account.email, PASSWORD, visitor)
  return { listing, seller, visitor, account, dealOf, logIn, write: writingAbout(listing, account.id) }
}

test.each<[string, Stage, StepName]>([
  ['a purchase', 'agreed', 'sellerConfirmItemExchanged_v3'],
  ['a payment', 'paid', 'seller_exchanged_in_person'],
])(
  '%s made before the login goes on in the account, beside what that had written',
  async (_, stage, next) => {
    const { seller, visitor, account, dealOf, logIn, write } = await visitorAndAccount()
    await write(account, 'Is it still there?')
    const deal = await dealOf(visitor).reach(stage)
    const said = await deal.story()
    await logIn()
    const own = Object.assign(dealOf(account), { topicId: deal.topicId })
    expect(await own.story()).toEqual(said)
    for (const person of [account, seller])
      expect((await inboxOf(person)).filter(({ topic }) => topic)).toHaveLength(2)
    await own.bySeller(next)
    expect(await own.storedChat()).toMatchObject({ sold: true, product_buyer: account.reference })
    expect(await own.storedListing()).toMatchObject({ buyer: account.reference })
    await write(account, 'See you at six')
    expect((await own.story()).at(-1)).toBe('buyer normal See you at six')
  },
)

test('an offer made before the login goes on in the account, with what that had written', async () => {
  const { seller, visitor, account, dealOf, logIn, write } = await visitorAndAccount()
  await write(account, 'Is it still there?')
  await write(seller, 'It is')
  const deal = await dealOf(visitor).reach('offered')
  const said = await deal.story()
  const accountsPhone = await account.subscribe(account.channel)
  await logIn()
  const joined = expect.objectContaining({
    action: 'action_chats_joined',
    topic_typed_id: `topic/${deal.topicId}`,
  })
  await expect.poll(() => accountsPhone.payloads).toContainEqual(joined)
  await accountsPhone.close()

  const own = Object.assign(dealOf(account), { topicId: deal.topicId })
  expect(await own.story()).toEqual(['buyer normal Is it still there?', 'seller normal It is', ...said])
  const messages = await own.messages()
  expect(messages.map((message) => message.prev_message_id?.id)).toEqual([
    undefined,
    ...messages.slice(0, -1).map(({ id }) => id),
  ])
  expect(await inboxOf(account)).toMatchObject([{ topic: { id: `topic/${deal.topicId}` } }])
  expect(await inboxOf(seller)).toMatchObject([{ topic: { id: `topic/${deal.topicId}` } }])
  await own.bySeller('sellerAcceptOffer_v2')
  expect(await own.storedChat()).toMatchObject({ sold: true, product_buyer: account.reference })
  expect(await own.storedListing()).toMatchObject({ buyer: account.reference, topic_count: 1 })
  await write(account, 'See you at six')
  expect((await own.story()).at(-1)).toBe('buyer normal See you at six')
})

test('the account’s own offer outlasts what the visitor said, and an older one', async () => {
  const { seller, account, visitor, dealOf, logIn } = await visitorAndAccount()
  const ended = await dealOf(visitor).reach('offered')
  const own = await dealOf(account).reach('payPalOffered')
  const sellersPhone = await seller.subscribe(seller.channel)
  await logIn()
  await expect
    .poll(() => sellersPhone.payloads)
    .toContainEqual({
      action: 'action_chats_joined',
      ended_typed_id: `topic/${ended.topicId}`,
      topic_typed_id: `topic/${own.topicId}`,
    })
  await sellersPhone.close()
  expect(await own.story()).toEqual([
    'buyer offer 30',
    'buyer paypal_offer 30',
    'buyer paypal_benefits 10',
    'buyer cancel_offer 30',
  ])
  await own.bySeller('sellerAcceptOffer_v2')
  expect(await own.storedChat()).toMatchObject({ state: 'accepted_with_paypal', sold: true })
})

test('two deals about one listing both stay within reach', async () => {
  const { seller, account, visitor, dealOf, logIn } = await visitorAndAccount({
    inventory_state: 'ever_green',
  })
  const earlier = await dealOf(account).reach('paid')
  const later = await dealOf(visitor).reach('paid')
  await logIn()
  expect(new Set((await inboxOf(account)).map(({ topic }) => topic?.id))).toEqual(
    new Set([earlier, later].map(({ topicId }) => `topic/${topicId}`)),
  )
  await writingAbout(earlier.listing, account.id)(account, 'The second one, please')
  expect((await later.story()).at(-1)).toMatch(/The second one/)

  const topic = { topicId: later.topicId }
  await Object.assign(dealOf(account), topic).byBuyer('buyer_exchanged_in_person')
  await earlier.byBuyer('cancel_deal')
  const orders =
    await runSql`select state from paypal_order where product_id = ${later.listing._id} order by created_at`
  expect(orders).toEqual([{ state: 'refunded' }, { state: 'paid' }])
  expect(await records.get('tolvane_user', seller.id)).toMatchObject({ preexchange_product_count: 1 })
})

test.each<Offer>([{ inventory_state: 'ever_green' }, {}])(
  'a deal about %o takes in nothing that may be about another piece, and remains the only one',
  async (offer) => {
    const { account, visitor, dealOf, logIn } = await visitorAndAccount(offer)
    if (offer.inventory_state) await dealOf(visitor).reach('offered')
    const deal = await dealOf(account).reach('paid')
    await writingAbout(deal.listing, visitor.id)(visitor, 'Have you another one? I pay for it now')
    const said = await deal.story()
    await logIn()
    expect(await deal.story()).toEqual(said)
    const chats = (await inboxOf(account)).map(({ topic }) => typeless(`${topic?.id}`))
    expect(chats).toHaveLength(2)
    const again = Object.assign(dealOf(account), { topicId: chats.find((id) => id !== deal.topicId) })
    expect(await again.storedChat()).toMatchObject({ sold: false, is_earlier_deal: true })
    await expect(again.byBuyer('buyerProposeOffer_v2', { price: 30 })).rejects.toThrow()
    await expect(again.bySeller('sellerQuickBuy_v2', { price: 30 })).rejects.toThrow(
      /in this chat|product_sold/,
    )
  },
)

test('two deals about one listing keep a rating each', async () => {
  const { account, visitor, dealOf, logIn } = await visitorAndAccount({ inventory_state: 'ever_green' })
  await dealOf(account).reach('ended')
  const later = await dealOf(visitor).reach('sellerRated')
  await logIn()
  const { topicId } = later
  await Object.assign(dealOf(account), { topicId }).byBuyer('buyerRate_v3', { comment: 'Again a good one' })
  const ratings = await records.find('rating', { product: reference('product', later.listing._id) })
  expect(ratings.map(({ content }) => content)).toEqual(['', '', '', 'Again a good one'])
  for (const { _id, other_rating } of ratings)
    expect(ratings.find((it) => it.id === other_rating?.id)?.other_rating?.id).toBe(`rating/${_id}`)
})

test('nobody buys from themselves: an offer on the account’s own listing ends with the login', async () => {
  const [visitor, account] = await Promise.all([anonymousPerson(), emailPerson()])
  const deal = await new TestDeal(await storedListing(account), account, visitor).reach('offered')
  await logInByEmail(account.email, PASSWORD, visitor)
  expect(await deal.storedChat()).toMatchObject({ state: 'state_listing', counterValue: 0 })
})

test('saved and seen listings follow, each once', async () => {
  const { listing, seller, visitor, account, logIn } = await visitorAndAccount()
  const [second, own] = [await storedListing(seller), await storedListing(account)]
  for (const [person, liked] of [
    [account, listing],
    [visitor, listing],
    [visitor, second],
    [visitor, own],
  ] as const)
    await person.call('tolvane:likeProduct', liked._id)
  await visitor.call('tolvane:saveProductViewHistory_v2', {
    product_view_histories: [{ product_typed_id: second.id, viewed_at: Date.now(), is_my_product: false }],
  })
  const { tolvane_user } = await logIn()
  expect(tolvane_user.product_like_count).toBe(2)
  const counts = await Promise.all([listing, second, own].map(({ id }) => records.get('product', id)))
  expect(counts.map((product) => product?.likeCount)).toEqual([1, 1, 0])
  expect(await runSql`select product_id from product_view where person_id = ${account.id}`).toEqual([
    { product_id: second._id },
  ])
})

test('what a login overtakes goes along all the same', async () => {
  await Promise.all(
    Array.from({ length: 6 }, async (_, round) => {
      const { listing, visitor, account, dealOf, logIn, write } = await visitorAndAccount()
      if (round % 2) await write(account, 'Hello')
      const loggingIn = logIn()
      // In half of the rounds the visitor's calls arrive only after the login.
      if (round < 3) await loggingIn
      await Promise.all([
        loggingIn,
        dealOf(visitor).byBuyer('buyerProposeOffer_v2', { price: 30 }),
        visitor.call('tolvane:likeProduct', listing._id),
      ])
      const chats = await records.find('topic', { product: referenceTo(listing) })
      expect(chats).toMatchObject([{ state: 'state_counter_offering', product_buyer: account.reference }])
      expect(await records.find('product_like', { product: referenceTo(listing) })).toMatchObject([
        { tolvane_user: account.reference },
      ])
    }),
  )
})

test('long after a login nobody speaks for the account with the token that the visitor had', async () => {
  const { visitor, account, listing, logIn } = await visitorAndAccount()
  await logIn()
  await runSql`update session set created_at = now() - interval '3 minutes' where person_id = ${account.id}`
  await expect(writingAbout(listing, visitor.id)(visitor, 'Send it to 5 Crook Road')).rejects.toThrow(
    'reload',
  )
  expect(await records.find('topic', { product: referenceTo(listing) })).toEqual([])
})

test('a begun chat takes the place of an empty one, with its preview, and blocks follow both ways', async () => {
  const [visitor, account, pest] = await Promise.all([anonymousPerson(), emailPerson(), registeredPerson()])
  const { seller, listing, chatId } = await begunChat({ buyer: visitor })
  await storedTopic(listing, account)
  await visitor.call('tolvane:block_user', { tolvane_user_typed_id: pest.reference.id })
  await seller.call('tolvane:block_user', { tolvane_user_typed_id: visitor.reference.id })

  await logInByEmail(account.email, PASSWORD, visitor)

  const rows = await inboxOf(account)
  expect(rows).toMatchObject([{ topic: { id: chatId }, branch_path: expect.any(String) }])
  expect(
    JSON.stringify([rows, await messagesOf(account, chatId)], (key, value) =>
      /By$|ownerID/.test(key) ? undefined : value,
    ),
  ).not.toContain(visitor.id)
  expect(await account.query('blocked_user')).toMatchObject([
    { block_by: account.id, block_user: pest.id },
    { block_by: seller.id, block_user: account.id },
  ])
})

test('a login takes the search alerts along, without doubling one', async () => {
  const [visitor, account] = await Promise.all([anonymousPerson(), emailPerson()])
  const storeAlert = (search_keyword: string, holder: object) =>
    records.insert('search_alert', {
      ...holder,
      search_keyword,
      categories: [],
      enabled: true,
      price_enabled: false,
      category_enabled: false,
      min_price: null,
      max_price: null,
      geo_location: geoPoint({ lat: -30, lng: -20 }),
      geo_text: 'At sea',
      geo_radius_type: 'far',
      custom_radius: null,
      geo_distance: 100_000,
    })
  await storeAlert('lamp', { owner: account.reference })
  for (const keyword of ['lamp', 'sofa'])
    await storeAlert(keyword, { a_owner: reference('a_user', visitor.id) })

  const { tolvane_user } = await logInByEmail(account.email, PASSWORD, visitor)
  expect(tolvane_user.search_alert_count).toBe(2)
  const alerts = await account.query('search_alert', { owner: account.reference })
  expect(alerts.map(({ search_keyword }) => search_keyword).sort()).toEqual(['lamp', 'sofa'])
})

test('nobody gives a listing, a group or a message the id of a person, which changes at a login', async () => {
  const { visitor, seller, write } = await visitorAndAccount()
  const { sell } = await sellerWithForm()
  await expect(sell({ draft_id: visitor.id })).rejects.toThrow('taken')
  await expect(foundedGroup([seller], { draft_id: visitor.id })).rejects.toThrow('taken')
  await expect(write(seller, 'Hi', visitor.id)).rejects.toThrow('taken')
})
