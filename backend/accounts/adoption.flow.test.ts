import { expect, test } from 'vitest'
import { geoPoint, reference } from '../../contract/values'
import { emailPerson, logInByEmail, PASSWORD } from '../../testing/accounts'
import { records } from '../../testing/backstage'
import { begunChat, inboxOf, messagesOf, writingAbout } from '../../testing/chats'
import { anonymousPerson, registeredPerson } from '../../testing/people'
import { referenceTo, storedListing, storedTopic } from '../../testing/storedRecords'

test('a login takes the item chats along, except where the account is a side already', async () => {
  const [visitor, account, seller] = await Promise.all([anonymousPerson(), emailPerson(), registeredPerson()])
  const a_user = reference('a_user', visitor.id)
  const fresh = await storedTopic(await storedListing(seller), visitor)
  const known = await storedListing(seller)
  await writingAbout(known, account.id)(account, 'Hello')
  const staying = [
    await storedTopic(known, visitor),
    await storedTopic(await storedListing(account), visitor),
  ]

  const topic = referenceTo(fresh)
  const question = await records.insert('message', { topic, type: 'text', a_user_sender: a_user })
  const answer = await records.insert('message', { topic, type: 'text', sender: seller.reference })
  const row = {
    feed_type: 'normal',
    topic,
    product_buyer: visitor.reference,
    cached_message_count: 1,
    is_archived: false,
  } as const
  const ownRow = await records.insert('chat_feed', { ...row, tolvane_user: visitor.reference, a_user })
  const sellersRow = await records.insert('chat_feed', { ...row, tolvane_user: seller.reference })

  await logInByEmail(account.email, PASSWORD, visitor)

  const me = account.reference
  expect(await account.query('topic', { _id: fresh._id })).toMatchObject([
    { product_buyer: me, product_buyer_id: account.id },
  ])
  expect(await records.get('message', question.id)).toMatchObject({ sender: me })
  expect(await records.get('chat_feed', ownRow.id)).toMatchObject({ tolvane_user: me, product_buyer: me })
  expect(await records.get('chat_feed', sellersRow.id)).toMatchObject({
    tolvane_user: seller.reference,
    product_buyer: me,
  })
  for (const record of [answer, ...staying])
    expect(await records.get(record.recordType, record.id)).toEqual(record)
})

test('a begun chat takes the place of an empty one, with its preview, and blocks follow both ways', async () => {
  const [visitor, account, pest] = await Promise.all([anonymousPerson(), emailPerson(), registeredPerson()])
  const { seller, listing, chatId } = await begunChat({ buyer: visitor })
  await storedTopic(listing, account)
  await visitor.call('tolvane:block_user', { tolvane_user_typed_id: pest.id })
  await seller.call('tolvane:block_user', { tolvane_user_typed_id: visitor.id })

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
