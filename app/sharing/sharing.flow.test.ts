import { expect, onTestFinished, test, vi } from 'vitest'
import { makeRecord, type RecordFields } from '../../contract/records'
import { toWire } from '../../contract/wire/wire'
import { startAppWithSession } from '../../testing/app/appSession'
import { replying, scriptBackend } from '../../testing/app/scriptedBackend'
import { records } from '../../testing/backstage'
import { openMarket } from '../../testing/market'
import { backendOrigin } from '../../testing/people'
import { sampleCategory, samplePicture, sampleProduct, sampleTopic } from '../../testing/sampleRecords'
import { generateDeepLinkCacheKey, invalidateDeepLink, v2_getLink } from '../data/shareLinks'
import { updateChatFeedBranchPath, updateEntities } from '../store/entities/entityActions'
import { shareAction } from './shareAction'

/** The seller's app, which has loaded one listing of theirs and one of the reader's. */
async function sellerApp(script: Parameters<typeof startAppWithSession>[0] = {}) {
  const { seller, reader, post } = await openMarket()
  const [mine, theirs] = await Promise.all([post('Fish & <b>chips</b>'), post('Kite', { by: reader })])
  const app = await startAppWithSession({ as: seller, ...script })
  app.dispatch(updateEntities([mine, theirs]))
  // Tracking never becomes ready here, so every report waits in the store.
  const reports = () =>
    app.getState().trackEvent.events.flatMap(({ event }) => (/share|invite/i.test(event) ? event : []))
  return { ...app, seller, reader, mine, theirs, reports }
}

function countRequests() {
  const fetching = vi.spyOn(globalThis, 'fetch')
  onTestFinished(() => fetching.mockRestore())
  return () => fetching.mock.calls.filter((call) => JSON.stringify(call).includes('shortenUrl')).length
}

test.each([
  ['user', 'ProfileLink', 1],
  ['group', 'GroupLink', 1],
  ['product', 'ProductLink', 2],
] as const)('a %s has one short link, of which only the query changes', async (type, campaign, asked) => {
  const { reader, mine } = await sellerApp()
  const group = await records.insert('group', { name: 'Gardeners', member_count: 1, is_public: true })
  const item = { user: { _id: reader.id }, group, product: mine }[type]
  const requests = countRequests()

  const first = await v2_getLink({ type, item, channel: 'sms' })
  const second = await v2_getLink({ type, item, channel: 'email' })
  const [path] = first.split('?')
  expect(first).toBe(`${path}?utm_channel=sms&utm_campaign=${campaign}`)
  expect(second).toBe(`${path}?utm_channel=email&utm_campaign=${campaign}`)
  expect(requests()).toBe(asked)
})

test("dropping one person's link asks for that one again, and for no other", async () => {
  const { dispatch, seller, reader } = await sellerApp()
  const requests = countRequests()
  const links = () =>
    Promise.all([seller, reader].map(({ id }) => v2_getLink({ type: 'user', item: { _id: id } })))

  const before = await links()
  dispatch(invalidateDeepLink(generateDeepLinkCacheKey('user', seller.id)))
  expect(await links()).toEqual(before)
  expect(new Set(before).size).toBe(2)
  expect(requests()).toBe(3)
})

test('a listing is worded by whose it is, and its link leads to it', async () => {
  const { dispatch, device, mine, theirs } = await sellerApp()
  await dispatch(shareAction.shareProduct('email', mine.id))
  await dispatch(shareAction.shareProduct('sms', theirs.id))
  expect(await dispatch(shareAction.shareProduct('sms', 'product/unknown'))).toEqual({ completed: false })

  const [mail, text] = device.shared
  expect(device.shared).toHaveLength(2)
  expect(mail?.html).not.toContain('<b>')
  expect(mail?.text).toContain(`Fish & <b>chips</b>\n${mail?.url}`)
  expect(mail?.title).toBe("I've shared this on Tolvane!")
  expect(text?.text).toBe(`I found this on Tolvane! What do you think?\n${text?.url}`)
  const visit = await fetch(text?.url ?? '', { redirect: 'manual' })
  expect(visit.headers.get('location')).toContain(theirs._id)
})

test('a share is reported as completed only when it was', async () => {
  const { dispatch, reports } = await sellerApp({ share: { sms: false } })
  await dispatch(shareAction.shareTolvaneWithLink('sms', 'settings_page'))
  expect(reports()).toEqual(['General app invite users'])
  await dispatch(shareAction.shareTolvaneWithLink('email', 'settings_page'))
  expect(reports().slice(1)).toEqual(['General app invite users', 'General app invited users'])
})

test('a profile goes to Instagram once the person has read that its link must be pasted', async () => {
  const { dispatch, device, reader, answerAlert, reports } = await sellerApp()
  const sharing = dispatch(
    shareAction.shareUser('instagram', await records.require('tolvane_user', reader.id)),
  )
  await expect.poll(device.dialogs).toHaveLength(1)
  expect(device.opened).toEqual([])
  await answerAlert('copy the link', 'Open Instagram')
  await sharing
  expect(device.copied).toEqual([expect.stringContaining('utm_channel=instagram')])
  expect(reports()).toEqual(['Share user profile', 'Shared user profile'])
})

test('a listing goes to Instagram as its picture, with a caption on the clipboard', async () => {
  const picture = samplePicture('bike.jpg')
  const { dispatch, device, answerAlert } = await sellerApp({
    location: { address: { locality: 'Bath' } },
    files: { downloads: { [picture.url ?? '']: new Blob(['picture']) } },
  })
  const bike = sampleProduct('bike', { firstProductImage: picture })
  dispatch(updateEntities([bike, sampleCategory('sports')]))

  const sharing = dispatch(shareAction.shareProductFirstMediaViaInstagram({ productTypedId: bike.id }))
  await answerAlert('copied a caption', 'Open Instagram')
  await sharing
  expect(device.copied).toEqual([expect.stringMatching(/'Bicycle' for €40.* #bath #sports /)])
  expect(device.shared).toMatchObject([{ channel: 'picture' }])
})

test('groups and chats are shared by their invitation links', async () => {
  const { dispatch, device, reports } = await sellerApp()
  const group = makeRecord('group', 'g', { name: 'Gardeners', member_count: 1, branch_path: '/l/group' })
  const topic = sampleTopic('t')
  dispatch(updateEntities([group, topic, sampleProduct('bike')]))
  dispatch(updateChatFeedBranchPath(topic.id, '/l/chat'))

  await dispatch(shareAction.shareGroup('copy_link', group.id))
  await dispatch(shareAction.shareChat('sms', topic.id, 'product/bike'))
  await dispatch(shareAction.shareChat('sms', null, 'product/without-a-chat'))
  expect(device.copied).toEqual([`${backendOrigin()}/l/group`])
  expect(device.shared).toMatchObject([
    { url: `${backendOrigin()}/l/chat`, text: expect.stringContaining('‘Bicycle’') },
  ])
  expect(reports()).not.toContain('Successfully shared a group')
})

test('an offer of help is fetched for its link, and one that is gone is not shared', async () => {
  const { dispatch, device, seller, reports } = await sellerApp()
  const offer = { owner: seller.reference, branch_path: '/l/help' } as RecordFields['mutual_aid']
  scriptBackend(replying(toWire(makeRecord('mutual_aid', 'm', offer))), replying({}))

  expect(await dispatch(shareAction.shareMutualAid('copy_link', 'product/m'))).toBe(true)
  expect(await dispatch(shareAction.shareMutualAid('copy_link', 'product/m'))).toBe(false)
  expect(device.copied).toEqual([`${backendOrigin()}/l/help`])
  expect(reports()).toEqual(['Shared my mutual aid'])
})
