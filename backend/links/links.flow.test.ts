import { randomUUID } from 'node:crypto'
import { describe, expect, test } from 'vitest'
import type { RecordFields } from '../../contract/records'
import { reference } from '../../contract/values'
import { ErrorCode } from '../../contract/wire/errors'
import { ownAddress } from '../../testing/accounts'
import { backstage, records, runSql } from '../../testing/backstage'
import { outgoing } from '../../testing/chats'
import { foundedGroup } from '../../testing/groups'
import {
  anonymousPerson,
  backendOrigin,
  outboxOf,
  type Person,
  registeredPerson,
  stranger,
} from '../../testing/people'

const open = (link: string) => fetch(new URL(link, backendOrigin()), { redirect: 'manual' })
const destinationOf = async (link: string) => new URL((await open(link)).headers.get('location') ?? '')
const fragmentOf = (address: URL) => Object.fromEntries(new URLSearchParams(address.hash.slice(1)))

const newGroup = () => records.insert('group', { name: 'Lane', is_public: true } as RecordFields['group'])

describe('short links', () => {
  test('a record has one, which carries the campaign into the app and counts visits', async () => {
    const [person, shop] = await Promise.all([anonymousPerson(), registeredPerson()])
    const shorten = async (utm_channel?: string) =>
      (await person.call('tolvane:shortenUrl', 'user', shop.id, { utm_channel, utm_campaign: 'ProfileLink' }))
        .short_url
    const [plain, tagged] = await Promise.all([shorten(), shorten('a&token=b')])

    expect(new URL(plain).search).toBe('?utm_campaign=ProfileLink')
    expect(new URL(plain).pathname).toBe(new URL(tagged).pathname)
    expect(fragmentOf(await destinationOf(tagged))).toEqual({
      shareId: shop.reference.id,
      '~campaign': 'ProfileLink',
      '~channel': 'a&token=b',
    })
    await open(plain)
    expect(await runSql`select visits from short_link where target = ${shop.reference.id}`).toEqual([
      { visits: 2 },
    ])
    expect(await stranger().call('tolvane:resolveUniversalLink', tagged)).toEqual({
      ok: { type: 'user', _id: shop.id },
    })
  })

  test('that of a group leads to an address that resolves to the group', async () => {
    const [person, group] = await Promise.all([anonymousPerson(), newGroup()])
    const { short_url } = await person.call('tolvane:shortenUrl', 'group', group._id, {
      utm_campaign: 'GroupLink',
    })
    const { ok } = await stranger().call(
      'tolvane:resolveUniversalLink',
      (await destinationOf(short_url)).href,
    )
    expect(ok).toEqual({ type: 'group', _id: group._id })
  })

  test('none is made for a record that does not exist', async () => {
    const person = await anonymousPerson()
    await expect(
      person.call('tolvane:shortenUrl', 'product', randomUUID(), { utm_campaign: 'x' }),
    ).rejects.toMatchObject({
      code: ErrorCode.NotFound,
    })
  })
})

test.each([
  '',
  'no link',
  'http://[',
  'tolvane://feed',
  'https://x.example/s/unknown',
  'https://x.example/i/bike',
  'https://x.example/open/product/none',
])('the link %j resolves to nothing, without an error', async (link) =>
  expect(await stranger().call('tolvane:resolveUniversalLink', link)).toEqual({}),
)

test('an invitation keeps its token in the fragment, tells its chat to members only, and dies when replaced', async () => {
  const [owner, buyer, outsider] = await Promise.all([
    registeredPerson(),
    registeredPerson(),
    registeredPerson(),
  ])
  const topic = await records.insert('topic', {
    product: reference('product', randomUUID()),
    product_owner: owner.reference,
    product_buyer: buyer.reference,
  } as RecordFields['topic'])
  const invitation = {
    shareId: topic.id,
    tolvane_chat: true,
    token: 'se+cret',
    invited_by: owner.reference.id,
  } as const
  const link = backendOrigin() + (await backstage.issueBranchPath(invitation))

  const destination = await destinationOf(link)
  expect(destination.pathname + destination.search).toBe('/')
  expect(fragmentOf(destination)).toEqual({ ...invitation, tolvane_chat: 'true' })
  const parameters = { ...invitation, tolvane_chat: true }
  expect(await buyer.call('tolvane:resolveUniversalLinkAuth', link)).toEqual({
    ok: { type: 'topic', _id: topic._id },
    parameters,
  })
  expect(await outsider.call('tolvane:resolveUniversalLinkAuth', link)).toEqual({ parameters })
  expect(await buyer.call('tolvane:resolveUniversalLink', link)).toEqual({ parameters })

  await backstage.issueBranchPath({ ...invitation, invited_by: buyer.reference.id })
  expect((await open(link)).status).toBe(302)
  await backstage.issueBranchPath(invitation)
  expect((await open(link)).status).toBe(404)
})

test('the mail about a message leads to its chat, and only for those who are in it', async () => {
  const email = ownAddress().toLowerCase()
  const [writer, outsider, reader] = await Promise.all([
    registeredPerson(),
    registeredPerson(),
    registeredPerson({ profile: { email_verified: true }, account: { email } }),
  ])
  const group = await foundedGroup([writer, reader])
  const [groupChat] = await records.find('group_topic', { group: reference('group', group._id) })
  await writer.call('tolvane:groupchat_send_message_v2', {
    ...outgoing('group_normal', 'Hi'),
    group_topic_id: groupChat?._id ?? '',
  })
  await writer.call('tolvane:directchat_send_message_v1', {
    ...outgoing('direct:normal', 'Hi'),
    recipient_id: reader.id,
  })

  const linkOf = ({ text }: { text: string }) => text.split('\n').at(-1) ?? ''
  await expect.poll(() => outboxOf(email)).toHaveLength(2)
  const links = (await outboxOf(email)).map(linkOf)
  const resolve = (person: Person) =>
    Promise.all(links.map((link) => person.call('tolvane:resolveUniversalLinkAuth', link)))
  const chats = (await resolve(reader)).map(({ ok }) => ok?.type)
  expect(chats.sort()).toEqual(['direct_topic', 'group_topic'])
  expect(await resolve(outsider)).toEqual([{}, {}])
})

describe('web names', () => {
  const someone = (recordType: 'tolvane_user' | 'group') => ({ recordType, _id: randomUUID() })

  test('people and groups share them, and each keeps the one it got', async () => {
    const mark = randomUUID().slice(0, 8)
    const [person, group] = [someone('tolvane_user'), someone('group')]
    expect(await backstage.giveWebName(person, `Zoë’s Café ${mark}!`)).toBe(`zoes-cafe-${mark}`)
    expect(await backstage.giveWebName(group, `Zoes cafe ${mark}`)).toBe(`zoes-cafe-${mark}-2`)
    expect(await backstage.giveWebName(person, 'Another')).toBe(`zoes-cafe-${mark}`)
    expect(await stranger().query('web_root_name', { assign_name: `zoes-cafe-${mark}` })).toMatchObject([
      { entity_id: person._id },
    ])
  })

  test.each([
    ['Download', /^shop-download/],
    ['Searchlight', /^shop-searchlight/],
    ['小店', /^shop/],
  ])('%s gets one that the app can open', async (wish, name) => {
    expect(await backstage.giveWebName(someone('tolvane_user'), wish)).toMatch(name)
  })
})

test('the list of policies leads to each of them', async () => {
  const links = (await (await open('/uk/support/')).text()).match(/\/uk\/support\/[a-z-]+/g) ?? []
  expect(links.map((link) => link.split('/').pop())).toEqual([
    'terms-of-use',
    'privacy-policy',
    'cookies-policy',
    'acceptable-use-policy',
  ])
  for (const link of [...links, '/download']) expect((await open(`${link}?from=tolvaneapp`)).status).toBe(200)
  expect((await open('/uk/support/constructor')).status).toBe(404)
})
