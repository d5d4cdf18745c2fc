import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { makeRecord } from '../../contract/records'
import { asset, NO_ID, reference } from '../../contract/values'
import { emailPerson, logInByEmail, ownAddress, PASSWORD, standInReturn } from '../../testing/accounts'
import { inboxOf, messagesOf, outgoing, writingAbout } from '../../testing/chats'
import { TestDeal } from '../../testing/deals'
import { foundedGroup } from '../../testing/groups'
import { listingOn, personOn } from '../../testing/ownBackend/ownShop'
import { startTestBackend } from '../../testing/ownBackend/testBackend'
import { AT_SEA, Person, refusal, stranger } from '../../testing/people'
import { uploadPhoto } from '../../testing/selling'
import { sql } from '../database/sql'
import { attendToWaitingDeals } from '../deals/timeouts'
import { SUPPORT_ID } from '../seed/basics'
import type { Backend } from '../startBackend'
import { commands } from './commands'

let backend: Backend

beforeAll(async () => {
  backend = await startTestBackend()
})

afterAll(() => backend.stop())

const linkTo = (path = '') => new URL(path, backend.url).href

async function offerHelp(person: Person) {
  const { image_asset_name: picture } = await uploadPhoto(person)
  const { mutual_aid } = await person.call('tolvane:mutual_aid:submit_mutual_aid', {
    geo: AT_SEA,
    screenshot: picture,
    screenshot_share: picture,
    help_with_shopping: true,
    help_with_mail: false,
    help_with_chat: false,
    help_with_supplies: false,
    detailed_location: {},
  })
  return mutual_aid
}

test('a listing that is closed is gone for others, its owner cannot put it back, and undone it is on sale', async () => {
  const [owner, buyer] = [await personOn(backend), await personOn(backend)]
  const listing = await listingOn(backend, owner)
  const { short_url } = await buyer.call('tolvane:shortenUrl', 'product', listing._id, { utm_campaign: '' })
  const write = () => writingAbout(listing, buyer.id)(buyer, 'Hello')
  await write()
  const relist = () =>
    owner.call('tolvane:relistProduct_v2', {
      product_id: listing._id,
      ctx_topic_id: null,
      ctx_relist_system_message_id: randomUUID(),
    })
  const standing = async () => {
    const [product] = await buyer.query('product', { _id: listing._id })
    const [topic] = await buyer.query('topic', { product_buyer: buyer.id })
    return [product?.sellingStatus, topic?.state]
  }

  expect(await commands.close(backend.services, short_url)).toMatch('"Garden bench" is taken down')
  expect(await standing()).toEqual([0, 'state_product_removed'])
  await expect(relist()).rejects.toThrow('product_disabled')

  await commands.close(backend.services, short_url, true)
  expect(await standing()).toEqual([1, 'state_listing'])
})

test('what is closed shows neither its words nor its pictures, but for those that a copy shows too', async () => {
  const [owner, reader] = [await personOn(backend), await personOn(backend)]
  const listing = await listingOn(backend, owner, { description: 'Stolen' })
  const copy = await listingOn(backend, owner)
  const names = await Promise.all([1, 2].map(async () => (await uploadPhoto(owner)).image_asset_name))
  const images = names.map((name) => asset({ name, contentType: 'image/jpeg', url: '' }))
  const show = ({ _id }: typeof listing, shown: typeof images) =>
    backend.services.transaction(({ records }) =>
      records.insertMany(
        'productImage',
        shown.map((image, order) => ({
          fields: { product: reference('product', _id), order, image, width: 8, height: 6 },
        })),
      ),
    )
  await show(listing, images)
  await show(copy, images.slice(1))
  const seen = async () => {
    const [product] = await reader.query('product', { _id: listing._id })
    const pictures = names.flatMap((name) => [`files/${name}`, `cs420/s50x50/files/${name}`])
    const statuses = pictures.map(async (path) => (await fetch(linkTo(path))).status)
    return [product?.name, product?.description, ...(await Promise.all(statuses))]
  }
  const atFirst = await seen()
  expect(atFirst).toEqual(['Garden bench', 'Stolen', 200, 200, 200, 200])

  // A former release closed listings without withholding their pictures.
  await backend.services.transaction(({ records }) => records.update(listing, { is_shutdown: true }))
  await commands.close(backend.services, linkTo(`open/${listing.id}`))
  await backend.services.backgroundDone()
  expect(await seen()).toEqual(['', '', 404, 404, 200, 200])
  await show(await listingOn(backend, owner), images)
  await commands.close(backend.services, linkTo(`open/${listing.id}`), true)
  await backend.services.backgroundDone()
  expect(await seen()).toEqual(atFirst)
})

test('a group that is closed takes no words and no newcomers, and an offer of help cannot be made anew', async () => {
  const [owner, other] = [await personOn(backend), await personOn(backend)]
  const group = await foundedGroup([owner], { is_public: true })
  const offer = await offerHelp(owner)
  const tries = () =>
    Promise.allSettled([
      other.save(
        makeRecord('group_tolvane_user', randomUUID(), {
          group: reference('group', group._id),
          tolvane_user: other.reference,
          role: 'member',
        }),
      ),
      other.call('tolvane:mutual_aid:start_direct_topic', { mutual_aid_id: offer._id }),
      offerHelp(owner),
    ])
  const outcomes = async () => (await tries()).map(({ status }) => status)
  for (const link of [group.branch_path, offer.branch_path])
    await commands.close(backend.services, linkTo(link))
  await owner.call('tolvane:mutual_aid:delete_mutual_aid')
  expect(await outcomes()).toEqual(['rejected', 'rejected', 'rejected'])
  expect(await inboxOf(owner)).toEqual([])

  for (const link of [group.branch_path, offer.branch_path])
    await commands.close(backend.services, linkTo(link), true)
  expect(await inboxOf(owner)).toMatchObject([{ feed_type: 'group' }])
  expect(await outcomes()).toEqual(['fulfilled', 'fulfilled', 'fulfilled'])
})

test('who is suspended hears of it, is shut out on every device and at every login, until it is undone', async () => {
  const swindler = await emailPerson(ownAddress(), stranger(new URL(backend.url).origin))
  const link = linkTo(`open/${swindler.reference.id}`)
  const other = await personOn(backend)
  await swindler.call('tolvane:update_user', { introduction: 'Pay me first' })
  const deal = await new TestDeal(await listingOn(backend, swindler), swindler, other).reach('agreed')
  const listener = await swindler.subscribe(swindler.channel)
  await swindler.call('tolvane:close_account')
  const stateAtLogin = async () =>
    (await logInByEmail(swindler.email, PASSWORD, stranger(swindler.origin))).priv_user.active_state

  await commands.suspend(backend.services, link)
  await listener.closed
  expect(listener.payloads).toMatchObject([
    { action: 'action_user_deactivate', priv_user: { active_state: 'suspended' } },
  ])
  await expect(offerHelp(swindler)).rejects.toMatchObject(refusal('NotAllowed'))
  expect(await stateAtLogin()).toBe('suspended')
  const [seen] = await other.query('tolvane_user', { _id: swindler.id })
  expect(seen).toMatchObject({ disabled: true })
  expect(seen?.introduction).toBeUndefined()
  // Nobody goes to meet them.
  await attendToWaitingDeals(backend.services)
  expect(await other.query('topic', { _id: `${deal.topicId}` })).toMatchObject([{ sold: false }])
  // A closed account would free its address for a new one.
  expect(
    await backend.services.database.query(sql`select from account_link where person_id = ${swindler.id}`),
  ).toEqual([])

  await commands.suspend(backend.services, link, true)
  expect(await stateAtLogin()).toBe('active')
})

test('the end of a suspension does not bring back a shop that its owner had closed for a while', async () => {
  const person = await personOn(backend)
  await person.call('tolvane:deactivate_account')
  for (const isUndone of [false, true])
    await commands.suspend(backend.services, linkTo(`open/${person.reference.id}`), isUndone)
  expect((await person.call('tolvane:get_myself')).priv_user.active_state).toBe('deactivated')
})

test('support logs in with its password alone, and who was support has no way back in', async () => {
  const [former, other] = [ownAddress(), ownAddress()]
  const client = stranger(new URL(backend.url).origin)
  const passwordFor = async (email: string) =>
    /\S+$/m.exec(await commands.support(backend.services, email))?.[0] ?? ''
  const logInWithGoogle = async () => {
    const form = { name: 'Robin', email: former, verified: 'on' } as const
    const back = await standInReturn(linkTo('signin/google?state=any'), form)
    const [, access_token = ''] = /token=([\w.-]+)/.exec(back) ?? []
    return client.call('tolvane:login_with_social', { type: 'google', access_token, country_code: '44' })
  }
  const login = await logInByEmail(former, await passwordFor(former), client)
  await expect(logInWithGoogle()).rejects.toThrow('password alone')
  const support = new Person(login, client.origin)
  expect(support.id).toBe(SUPPORT_ID)
  await support.call('tolvane:update_user', { email: other })

  for (const replace of [
    () => passwordFor(ownAddress()),
    () => commands.support(backend.services, '', true),
  ]) {
    await replace()
    for (const email of [former, other])
      await expect(client.call('tolvane:forgot_password', { email })).rejects.toThrow('user not exists')
  }
  expect((await logInWithGoogle()).tolvane_user._id).not.toBe(SUPPORT_ID)
  await expect(commands.support(backend.services, 'no address')).rejects.toThrow('no e-mail address')
})

test('support logs in, finds a report with its link, and answers it', async () => {
  const [reporter, owner] = [await personOn(backend), await personOn(backend)]
  const listing = await listingOn(backend, owner)
  await reporter.save(
    makeRecord('flaggedProduct', randomUUID(), { product: reference('product', listing._id) }),
  )

  const email = ownAddress()
  const squatter = { email, full_name: 'Robin', password: PASSWORD }
  await stranger(reporter.origin).call('tolvane:signup_with_email', squatter)
  const [password = ''] = /\S+$/m.exec(await commands.support(backend.services, email)) ?? []
  const logIn = async () =>
    new Person(await logInByEmail(email, password, stranger(reporter.origin)), reporter.origin)
  const support = await logIn()
  const [row] = await inboxOf(support)
  expect(row).toMatchObject({ cached_message_count: 1 })
  const [report] = await messagesOf(support, row?.direct_topic?.id ?? NO_ID)
  const [link = ''] = /http\S+/.exec(report?.content ?? '') ?? []
  expect(await commands.close(backend.services, link)).toMatch(listing.name)

  await support.call('tolvane:directchat_send_message_v1', {
    ...outgoing('direct:normal', 'It is gone.'),
    recipient_id: reporter.id,
  })
  expect(await inboxOf(reporter)).toMatchObject([{ cached_message_count: 1 }])
  await commands.support(backend.services, '', true)
  await expect(support.call('tolvane:get_myself')).rejects.toMatchObject(refusal('AccessTokenNotAccepted'))
  await expect(logIn()).rejects.toThrow()
})
