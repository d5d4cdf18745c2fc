import { randomUUID } from 'node:crypto'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { reference, typeless } from '../../../contract/values'
import type { NotificationData } from '../../../contract/wire/channels'
import type { DeepLinkParams } from '../../../device/outside/links'
import { startAppWithSession } from '../../../testing/app/appSession'
import { backstage, records, runSql } from '../../../testing/backstage'
import { begunChat, messagesOf, outgoing } from '../../../testing/chats'
import { foundedGroup, invitationTo } from '../../../testing/groups'
import { backendOrigin, type Person, registeredPerson } from '../../../testing/people'
import { storedListing, storedTopic } from '../../../testing/storedRecords'
import { LOGIN_DIALOG_REQUESTED } from '../../account/gates/authGate'
import { appAction } from '../../data/appLevel/appAction'
import { checkIsGroupJoined } from '../../groups/state/group'
import { searchAction } from '../../search/searchAction'
import { store } from '../../store/currentStore'
import { updateEntities } from '../../store/entities/entityActions'
import { eventBus } from '../../store/eventBus'
import { storage } from '../../store/storage/storage'
import { openAttributionLink } from './attributionLinks'
import { resumeJoinChatLink } from './chatInvitations'
import type { Opening } from './destinations'
import { resumeJoinGroupLink } from './groupInvitations'
import { openUri, resumeLink } from './inboundLinks'
import { openNotification } from './notificationRouting'

let me: Person
/** The cases write `$listing` for such an id. */
let ids: Record<string, string>

beforeAll(async () => {
  me = await registeredPerson()
  const seller = await registeredPerson()
  const [listing, mine, group] = await Promise.all([
    storedListing(seller),
    storedListing(me),
    foundedGroup([seller, me]),
  ])
  const [groupChat] = await records.find('group_topic', { group: reference('group', group._id) })
  const written = await seller.call('tolvane:directchat_send_message_v1', {
    ...outgoing('direct:normal', 'Hi'),
    recipient_id: me.id,
  })
  ids = {
    site: backendOrigin(),
    me: me.id,
    seller: seller.id,
    listing: listing._id,
    mine: mine._id,
    topic: (await storedTopic(listing, me))._id,
    group: group._id,
    groupchat: typeless(groupChat?.id ?? ''),
    direct: typeless(written.message_record.direct_topic?.id ?? ''),
    nothing: randomUUID(),
    bike: await backstage.giveWebName(listing, 'Bike'),
    shop: await backstage.giveWebName(seller.login.tolvane_user, 'Shop'),
  }
})

const filled = <Case>(given: Case): Case =>
  JSON.parse(JSON.stringify(given).replace(/\$([a-z]+)\b/g, (_, name) => ids[name] ?? ''))

/** The screens that lie over each other, each with the values of its parameters. */
function screens() {
  const { tabs, currentTab, modals } = store.getState().navigation
  return [...tabs[currentTab], ...modals.flatMap(({ routes }) => routes)]
    .map(({ routeName, params: { isAppRootTab: _, ...params } }) =>
      [routeName, ...Object.values(params)].join(' '),
    )
    .join(' > ')
}

async function expectToOpen(opening: Opening, expected: string | null) {
  expect(await store.dispatch(opening)).toBe(expected !== null)
  expect(screens()).toBe(filled(expected ?? 'FeedPage'))
}

const LISTING = 'FeedPage > ProductDetailsPage product/$listing'
const SELLER = 'FeedPage > ProfilePage tolvane_user/$seller url'
const CHAT = 'InboxPage > ITEM_CHAT_PAGE product/$listing topic/$topic'

// biome-ignore format: one case a line
test.each<[uri: string, opens: string | null, os?: 'ios']>([
  ['tolvane://inbox', 'InboxPage'],
  ['tolvane://invite_user', 'FeedPage true'],
  ['tolvane://create_group', 'FeedPage > NewGroupPage'],
  ['tolvane://settings_edit_profile', 'SettingsPage > EditProfilePage'],
  ['tolvane://settings_data_usage', 'InboxPage > SettingsPage > DataUsageSettingPage', 'ios'],
  ['tolvane://profile_share', 'ProfilePage true'],
  ['tolvane://profile_feedback', 'FeedPage > TrustListPage tolvane_user/$me'],
  ['tolvane://profile/$seller', SELLER],
  ['tolvane://profile/$nothing', null],
  ['tolvane://product/$listing', LISTING],
  ['tolvane://product/42', null],
  ['tolvane://product/$nothing', null],
  ['tolvane://edit-product?product_id=$mine', 'FeedPage > EditProductPage product/$mine'],
  ['tolvane://remove-product?product_id=$mine', 'FeedPage > ProductDetailsPage product/$mine true'],
  ['tolvane://remove-product?product_id=$listing', null],
  ['tolvane://constructor', null],
  ['$site/i/$bike', `${LISTING} external source`],
  ['$site/$shop', SELLER],
  ['$site/open/product/$listing', `${LISTING} external source`],
  ['$site/?v_ms_eid=product/$listing', LISTING],
  ['$site/?v_ms_action=edit-product&product_id=$mine', 'FeedPage > EditProductPage product/$mine'],
  ['$site/cars/search?search_keyword=van', 'SearchProductPage'],
  ['$site/nobody-has-this-name', null],
  ['$site/i/%E0%A4%A', null],
  ['https://elsewhere.example/i/$bike', null],
])('the link %s opens %s', async (uri, opens, os) => {
  await startAppWithSession({ as: me, os })
  await expectToOpen(openUri({ uri: filled(uri) }), opens)
})

// biome-ignore format: one case a line
test.each([
  ['$site/bicycles/search?v_ms_action=search&search_keyword=red+bike&search_max_price=49.5', ['red bike'], ['bicycles'], 49.5],
  ['$site/search?search_keyword=van&search_max_price=lots', ['van'], [], undefined],
  ['tolvane://search/garden', [], ['garden'], undefined],
])('the link %s takes the place of the search', async (uri, searchKeywords, keys, endPrice) => {
  const { dispatch, getState } = await startAppWithSession({ as: me })
  dispatch(updateEntities(await me.query('category')))
  dispatch(searchAction.search({ searchKeyword: 'old', startPrice: 5, endPrice: 9, categoryKeys: ['toys'] }))
  await dispatch(openUri({ uri: filled(uri) }))
  const { categories, ...criteria } = getState().search.productInfo
  expect(criteria).toEqual({ searchKeywords, endPrice, isFromLink: true, product_status: 1 })
  expect(categories?.map(({ key }) => key)).toEqual(keys)
})

// biome-ignore format: one case a line
test.each<[DeepLinkParams, string | null]>([
  [{ shareId: 'product/$listing' }, `${LISTING} external source`],
  [{ shareId: 'tolvane_user/$seller' }, SELLER],
  [{ tolvane_type: 'topic', $canonical_identifier: 'topic/$topic' }, `${CHAT} branch_link`],
  [{ shareId: '$listing' }, null],
])('the shared link %j opens %s', async (params, opens) => {
  await startAppWithSession({ as: me })
  await expectToOpen(openAttributionLink(filled(params)), opens)
})

const FRIEND = { tolvane_notification_type: 'new_friend', tolvane_tolvane_user_id: '$seller' } as const

// biome-ignore format: one case a line
test.each<[Partial<NotificationData>, string | null]>([
  [{ ...FRIEND, topic_id: '$topic' }, SELLER],
  [{ ...FRIEND, tolvane_tolvane_user_is_anonymous: true, tolvane_product_id: '$listing' }, `${LISTING} external source`],
  [{ topic_id: '$topic', tolvane_product_id: '$listing' }, `${CHAT} notification`],
  [{ tolvane_product_id: '$nothing' }, null],
  [{ tolvane_group_id: 'g' }, 'FeedPage > GroupDetailPage group/g'],
  [{ tolvane_group_topic_id: '$nothing' }, null],
  [{ tolvane_direct_topic_id: '$nothing' }, null],
  [{ tolvane_notification_type: 'region_feed_new_products' }, 'FeedPage'],
  [{ tolvane_notification_type: 'weekly' }, 'FeedPage'],
  [{ tolvane_notification_type: 'announcement' }, null],
])('the notification %j opens %s', async (data, opens) => {
  await startAppWithSession({ as: me })
  await expectToOpen(openNotification(filled(data)), opens)
})

test('the notification of another chat replaces the open one, unless a handler takes it over', async () => {
  const { dispatch } = await startAppWithSession({ as: me })
  const tapOn = (topic_id: string) => openNotification({ topic_id, tolvane_product_id: 'p' })
  await dispatch(tapOn('a'))
  await expectToOpen(tapOn('b'), 'InboxPage > ITEM_CHAT_PAGE product/p topic/b notification')
  dispatch(appAction.addOnClickNotificationHandler(() => true))
  await expectToOpen(tapOn('c'), 'InboxPage > ITEM_CHAT_PAGE product/p topic/b notification')
})

test.each([
  ['tolvane://profile_item_list', 'ProfilePage'],
  ['$site/open/topic/$topic', `${CHAT} universal_link`],
  ['$site/open/group_topic/$groupchat', 'InboxPage > GroupChatPage group/$group universal_link'],
  ['$site/open/direct_topic/$direct', 'InboxPage > DirectChatPage direct_topic/$direct universal_link'],
])('the link %s asks for the login and is resumed once after it', async (link, opens) => {
  const uri = filled(link)
  const asked = vi.fn()
  onTestFinished(eventBus.addListener(LOGIN_DIALOG_REQUESTED, asked).remove)
  await startAppWithSession()
  await expectToOpen(openUri({ uri }), 'FeedPage')
  expect(asked).toHaveBeenCalledWith({}, `uri-${uri}`)

  const kept = await storage.getLastOpenUriBeforeLogin()
  await startAppWithSession({ as: me })
  await storage.setLastOpenUriBeforeLogin(kept)
  await expectToOpen(resumeLink(), opens)
  expect(await store.dispatch(resumeLink())).toBe(false)
})

test('a link that waited for the login says when it leads nowhere', async () => {
  const { answerAlert } = await startAppWithSession({ as: me })
  await storage.setLastOpenUriBeforeLogin({ uri: filled('$site/open/topic/gone') })
  expect(await store.dispatch(resumeLink())).toBe(false)
  await answerAlert('link')
})

test('an invitation to a chat waits for the login, and is followed once after it', async () => {
  const { listing, buyer, chatId } = await begunChat()
  const [link] = await runSql<{
    parameters: DeepLinkParams
  }>`select parameters from deep_link where target = ${chatId}`
  await startAppWithSession()
  await expectToOpen(openAttributionLink(link?.parameters ?? {}), 'FeedPage')

  const kept = await storage.getJoinChatAfterSignup()
  await startAppWithSession({ as: me })
  if (kept) await storage.setJoinChatAfterSignup(kept)
  await expectToOpen(resumeJoinChatLink(), `InboxPage > ITEM_CHAT_PAGE ${listing.id} ${chatId} branch_link`)
  expect(await messagesOf(buyer, chatId)).toMatchObject([{ type: 'system:join_chat' }, {}])
  expect(await store.dispatch(resumeJoinChatLink())).toBe(false)
})

test.each([
  ['its invitation', false, true],
  ['its web name', true, true],
  ['its web name', false, false],
])('a group is opened by %s (public: %s, joined: %s)', async (way, is_public, isJoined) => {
  const group = await foundedGroup([await registeredPerson()], { is_public })
  const named = `${backendOrigin()}/groups/${await backstage.giveWebName(group, 'Club')}`
  await startAppWithSession({ as: me })
  await expectToOpen(
    openUri({ uri: way === 'its web name' ? named : invitationTo(group) }),
    `FeedPage > GroupDetailPage ${group.id}`,
  )
  expect(checkIsGroupJoined(store.getState(), group.id)).toBe(isJoined)
})

test('an invitation to a group waits for the login, and is followed once after it', async () => {
  const group = await foundedGroup([await registeredPerson()])
  await startAppWithSession()
  await expectToOpen(openUri({ uri: invitationTo(group) }), 'FeedPage')

  const kept = await storage.getJoinGroupAfterSignup()
  await startAppWithSession({ as: me })
  await storage.setJoinGroupAfterSignup(kept ?? '')
  await expectToOpen(resumeJoinGroupLink(), `FeedPage > GroupTabPage > GroupDetailPage ${group.id}`)
  expect(await store.dispatch(resumeJoinGroupLink())).toBe(false)
})
