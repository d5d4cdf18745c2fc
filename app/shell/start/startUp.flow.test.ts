import { randomUUID } from 'node:crypto'
import { expect, onTestFinished, test, vi } from 'vitest'
import { ErrorCode } from '../../../contract/wire/errors'
import { ignore } from '../../../device/core/settling'
import { KeyUnreadMessageCount, TolvaneKeyValueStoreModule } from '../../../device/notifications/unreadCount'
import { alertAnswerer } from '../../../testing/app/appSession'
import { type Answer, intercept, replying, unreachable } from '../../../testing/app/scriptedBackend'
import { startApp } from '../../../testing/app/startApp'
import { backstage } from '../../../testing/backstage'
import { backendOrigin, ownPlace, type Person, registeredPerson } from '../../../testing/people'
import { samplePicture } from '../../../testing/sampleRecords'
import { storedListing } from '../../../testing/storedRecords'
import { logout } from '../../account/session/logout'
import { LocalDatabase } from '../../data/cache/LocalDatabase'
import { backendClient } from '../../data/road/backendClient'
import { pubsub } from '../../data/road/pubsub'
import { likeProduct } from '../../deal/likes'
import { translate } from '../../i18n/translate'
import { getCurrentRoute } from '../../navigation/navigation'
import { changeTab, pop, presentModalStack, push } from '../../navigation/navigationAction'
import { getMe, getMyTypelessId, isLoggedIn } from '../../store/currentUser'
import { getCategories } from '../../store/entities/entitySelectors'
import { eventBus } from '../../store/eventBus'
import {
  ACTION_BLOCKED_BY,
  ACTION_USER_ACCESSTOKEN_NOT_ACCEPTED,
  ACTION_USER_LOGIN,
} from '../../store/eventNames'
import { storage } from '../../store/storage/storage'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { loadPages } from '../laterPages'
import { startUp } from './startUp'

// Compiling every screen takes long on a busy machine, and is no part of any test's time.
await loadPages()

const member = () => registeredPerson({ profile: { profilePic: samplePicture('robin') } })

async function prepare(script: Parameters<typeof startApp>[0] = {}) {
  const place = await ownPlace()
  const app = await startApp({
    permissions: { location: 'PERMISSION_GRANTED' },
    location: { positions: [place], countryCode: 'GB' },
    ...script,
  })
  if (script.as) await storage.setProfileId(script.as.reference.id)
  const life = new AbortController()
  onTestFinished(() => life.abort())
  const answerAlert = alertAnswerer(app.device)
  return {
    ...app,
    place,
    start: () => startUp(app.store, life.signal),
    answerAlert,
    /** The logout is over when a visitor is signed up: one that comes later would take the next test's session. */
    async endsDeactivated() {
      await answerAlert('eactivated')
      await expect.poll(() => isLoggedIn(app.getState())).toBe(false)
      await expect.poll(() => getMyTypelessId(app.getState())).toBeTruthy()
    },
    screen: () => getCurrentRoute(app.getState()).routeName,
    splashCloses: () => expect.poll(() => app.getState().app.splashScreenDismissed).toBe(true),
    splashCalls: () =>
      app.device.calls.filter(({ facility }) => facility.includes('Splash')).map((call) => call.operation),
  }
}

test('a first start plays the splash and reaches the feed with a session, options and a place', async () => {
  const app = await prepare()
  await app.start()
  await app.splashCloses()

  const state = app.getState()
  expect(state.app.initialSceneName).toBe('FeedPage')
  expect(getMyTypelessId(state)).toBe(backendClient.currentUserId)
  expect(state.privUser).toMatchObject({ loggedIn: false, isLoadedFromRemote: true })
  expect(state.options.paypalCommission).toBeDefined()
  expect(getCategories(state).length).toBeGreaterThan(0)
  expect(state.geolocation.lastKnownGeolocation).toEqual(app.place)
  expect(state.app.imageCanFetchFromRemote).toBe(true)
  expect(app.splashCalls()).toEqual(['animateFirstPhase', 'animateThirdPhase'])
  expect(app.device.dialogs()).toEqual([])
})

const serverDown: Answer = () => new Response('Bad gateway', { status: 502 })
const tooMany: Answer = () =>
  Response.json({ error: { code: ErrorCode.TellThePerson, message: 'Too many devices' } }, { status: 400 })

test.each<[string, string, Answer, string]>([
  ['the version check', 'isVersionSupport', unreachable, 'internet connection'],
  ['the options', '"options"', serverDown, 'maintenance'],
  ['the session', 'get_myself', unreachable, 'internet connection'],
  ['the session', 'get_myself', tooMany, 'Too many devices'],
  ['everything', '', unreachable, 'internet connection'],
])('when %s failed, one alert offers a retry, and the account is kept', async (_, request, answer, said) => {
  const person = await member()
  const app = await prepare({ as: person })
  const mend = intercept(request, answer)
  const started = app.start()
  await expect.poll(() => app.device.dialogs().length).toBe(1)
  expect(app.getState().app.initialSceneName).toBeNull()

  mend()
  await app.answerAlert(said)
  await started
  expect(getMyTypelessId(app.getState())).toBe(person.id)
  expect(app.getState().options.paypalCommission).toBeDefined()
  expect(app.device.dialogs()).toEqual([])
})

test('a version that is no longer supported never gets past its alert', async () => {
  const app = await prepare()
  intercept('isVersionSupport', replying({ is_supported: false }))
  void app.start()
  await app.answerAlert(
    translate('app.alert.title.update_app'),
    translate('app.alert.button.go_to_app_store', { PLATFORM: 'android' }),
  )

  await expect.poll(() => app.device.dialogs().length).toBe(1)
  expect(app.device.calls.map(({ operation }) => operation)).toContain('goToStore')
  // The sign-up runs beside the check, and must not end in the next test.
  await expect.poll(() => app.getState().app.launchAppLog).toContain('TolvaneAppAll#initUser#resolve')
  expect(app.getState().app.initialSceneName).toBeNull()
})

test.each(['at the start', 'while the app runs'])(
  'a token refused %s ends in a new session',
  async (when) => {
    const person = await member()
    const app = await prepare({ as: person })
    if (when === 'at the start') {
      await person.logOut()
      void app.start()
    } else {
      await app.start()
      await person.logOut()
      await app.dispatch(likeProduct({ productTypedId: 'product/any' })).catch(ignore)
    }
    await app.answerAlert(translate('app.alert.content.cache_corrupted'))

    await app.splashCloses()
    await expect.poll(() => app.getState().privUser.isLoadedFromRemote).toBe(true)
    expect(isLoggedIn(app.getState())).toBe(false)
    expect(getMyTypelessId(app.getState())).not.toBe(person.id)
  },
)

test('a local database that will not open is done without', async () => {
  const app = await prepare()
  const opening = vi.spyOn(LocalDatabase, 'init').mockRejectedValue(new Error('Broken'))
  onTestFinished(() => opening.mockRestore())
  await app.start()
  expect(opening).toHaveBeenCalledTimes(2)
  expect(app.getState().app.initialSceneName).toBe('FeedPage')
})

const TAP = { initial: { tolvane_notification_type: 'trending_searches_push' } }
const LINK = { launch: 'tolvane://profile_item_list' }

test.each<[string, () => Promise<Person>, Parameters<typeof prepare>[0], string]>([
  ['a notification before all else', registeredPerson, { notifications: TAP }, 'SearchProductPage'],
  ['an unfinished profile before a link', registeredPerson, { links: LINK }, 'CreateProfilePage'],
  ['a link before unread messages', member, { links: LINK }, 'ProfilePage'],
  ['unread messages before the feed', member, {}, 'InboxPage'],
])('the first screen is %s, and the splash only fades', async (_, makePerson, script, screen) => {
  const app = await prepare({ as: await makePerson(), ...script })
  await TolvaneKeyValueStoreModule.setNonnegativeInt(KeyUnreadMessageCount, 2)
  await app.start()
  await app.splashCloses()
  expect(app.screen()).toBe(screen)
  expect(app.splashCalls()).toEqual(['animateDismiss'])
})

test.each<[string, Answer, string]>([
  ['is gone', replying({ tolvane_users: [] }), translate('interface.dead_link')],
  ['cannot be asked for', unreachable, 'internet connection'],
])(
  'a launch notification about somebody who %s says so, once, and the feed opens',
  async (_, answer, said) => {
    const initial = { tolvane_notification_type: 'new_friend', tolvane_tolvane_user_id: 'robin' } as const
    const app = await prepare({ notifications: { initial } })
    intercept('queryUsersByIds', answer)
    await app.start()
    await app.answerAlert(said)
    expect([app.screen(), app.device.dialogs()]).toEqual(['FeedPage', []])
  },
)

test('after a launch notification the parameters of a shared link are still followed', async () => {
  const launch = `tolvane://inbox#shareId=${(await member()).reference.id}`
  const app = await prepare({ notifications: TAP, links: { launch } })
  await app.start()
  expect(app.screen()).toBe('ProfilePage')
})

test('a link to what is not there says so, and one that names nothing does not', async () => {
  const app = await prepare({ links: { launch: `${backendOrigin()}/?utm_source=poster` } })
  await app.start()
  expect(app.device.dialogs()).toEqual([])
  for (const dead of ['nobody-has-this-name', `?v_ms_eid=product/${randomUUID()}`]) {
    app.device.links.open(`${backendOrigin()}/${dead}`)
    await app.answerAlert(translate('interface.dead_link'))
  }
  expect(app.screen()).toBe('FeedPage')
})

test('a link that waited for the profile opens when that is saved', async () => {
  const app = await prepare({ as: await registeredPerson(), links: LINK })
  await app.start()
  await app.splashCloses()
  eventBus.emit(ACTION_USER_LOGIN)
  await expect.poll(app.screen).toBe('ProfilePage')
  await expect.poll(() => app.splashCalls().slice(0, 2)).toEqual(['animateDismiss', 'showWithAnimation'])
})

test('a link is no way around an unfinished profile, and opens when that is saved', async () => {
  const app = await prepare({ as: await registeredPerson() })
  await app.start()
  app.device.links.open('tolvane://inbox')
  await app.splashCloses()
  expect(app.screen()).toBe('CreateProfilePage')
  eventBus.emit(ACTION_USER_LOGIN)
  await expect.poll(app.screen).toBe('InboxPage')
})

test.each([
  ['the unfinished profile', registeredPerson, 'CreateProfilePage'],
  ['the sell form', member, 'SellItemPage'],
])('a tapped notification waits until %s has closed', async (_, makePerson, form) => {
  const app = await prepare({ as: await makePerson() })
  await app.start()
  if (makePerson === member)
    app.dispatch(presentModalStack([{ routeName: PAGE_NAMES.SELL_ITEM_PAGE }], {}, 'SELL_MODAL'))
  app.device.notifications.tap(TAP.initial)
  await app.splashCloses()
  expect(app.screen()).toBe(form)
  app.dispatch(pop())
  await expect.poll(app.screen).toBe('SearchProductPage')
})

test('a link that arrives during the start is opened, and one with parameters opens only what they name', async () => {
  const seller = await member()
  const app = await prepare()
  const started = app.start()
  app.device.links.open('tolvane://search')
  await started
  expect(app.screen()).toBe('SearchProductPage')

  app.device.links.open(`tolvane://inbox#shareId=${seller.reference.id}`)
  await expect.poll(app.screen).toBe('ProfilePage')
  expect(app.getState().navigation.tabs.FeedPage).toHaveLength(2)
})

test('a notification that is tapped during the start, or after it, is opened', async () => {
  const listing = await storedListing(await member())
  const app = await prepare()
  const started = app.start()
  app.device.notifications.tap(TAP.initial)
  await started
  expect(app.screen()).toBe('SearchProductPage')

  app.device.notifications.tap({ tolvane_product_id: listing._id })
  await expect.poll(app.screen).toBe('ProductDetailsPage')
})

/** Publishes until the app has heard it, since subscribing takes a moment. Anything sent before has arrived then. */
async function heardOnChannel(person: Pick<Person, 'id'>) {
  const heard = vi.fn()
  onTestFinished(eventBus.addListener(ACTION_BLOCKED_BY, heard).remove)
  const publish = () =>
    backstage.publishToPerson(person.id, { action: ACTION_BLOCKED_BY, blocked_by: 'somebody' })
  await expect.poll(() => publish().then(() => heard.mock.calls)).not.toEqual([])
}

test('the own channel brings neither foreign records nor session events, but the end of the account', async () => {
  const [me, other] = await Promise.all([member(), member()])
  const app = await prepare({ as: me })
  await app.start()
  await heardOnChannel(me)

  await backstage.publishToPerson(me.id, {
    action: 'action_user_deactivate',
    tolvane_user: other.login.tolvane_user,
    priv_user: { ...me.login.priv_user, active_state: 'deactivated' },
  })
  await backstage.publishToPerson(me.id, { action: ACTION_USER_ACCESSTOKEN_NOT_ACCEPTED } as never)
  await heardOnChannel(me)
  expect(getMe(app.getState())?._id).toBe(me.id)
  expect(await storage.getProfileId()).toBe(me.reference.id)
  expect(app.device.dialogs()).toEqual([])

  await me.call('tolvane:deactivate_account')
  await app.endsDeactivated()
})

test('a phone that was out of reach during a deactivation learns of it as soon as it is back', async () => {
  const me = await member()
  const app = await prepare({ as: me })
  await app.start()
  pubsub.suspend()
  await me.call('tolvane:deactivate_account')
  pubsub.connect()
  await app.endsDeactivated()
})

test('after a logout, screens, channel and notifications are no longer those of the person before', async () => {
  const me = await member()
  const app = await prepare({ as: me })
  const send = (to: string, text: string) =>
    backstage.sendPush({ to, data: { tolvane_notification_type: 'new_friend', tolvane_message_ios: text } })
  const pushUntilShown = (to: string, alert: string) =>
    expect
      .poll(() => send(to, alert).then(() => JSON.stringify(app.device.notifications.shown)))
      .toContain(alert)
  await app.start()
  await pushUntilShown(me.id, 'before')
  app.dispatch(changeTab('InboxPage'))
  app.dispatch(push('ArchivedChatFeedListPage'))

  await app.dispatch(logout())
  expect(app.getState().navigation.tabs.InboxPage).toHaveLength(1)
  const next = getMyTypelessId(app.getState()) ?? ''
  await heardOnChannel({ id: next })
  await send(me.id, 'private')
  await pushUntilShown(next, 'after')
  expect(JSON.stringify(app.device.notifications.shown)).not.toContain('private')
})
