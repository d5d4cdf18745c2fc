import { expect, onTestFinished, test, vi } from 'vitest'
import { ignore } from '../../device/core/settling'
import { deliver } from '../../device/notifications/push'
import type { DeviceScript } from '../../device/testing'
import { ownNumber } from '../../testing/accounts'
import { restartApp, startAppWithSession } from '../../testing/app/appSession'
import { holdReplies } from '../../testing/app/scriptedBackend'
import { runSql } from '../../testing/backstage'
import { type Person, registeredPerson } from '../../testing/people'
import { logout } from '../account/session/logout'
import { initUser } from '../account/session/session'
import { backendClient } from '../data/road/backendClient'
import { watchFriends } from '../shell/watchers/friends'
import { action } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { permissionAction } from '../store/appLevel/permissionAction'
import { store } from '../store/currentStore'
import { getEntity } from '../store/entities/entitySelectors'
import { storage } from '../store/storage/storage'
import { addressBookReader } from './contacts/addressBookReader'
import { followedBySomeone, queryFollowersByEntityTypedId } from './following/following'
import { storedFollows } from './following/storedFollows'
import {
  amIFollowedBy,
  amIFollowing,
  getAddressBookName,
  getFollowersFetchStateByEntityTypedId,
} from './friends'
import { friendsAction } from './friendsAction'
import { fetchTolvaneUser } from './profileAction'

const { followTolvaneUser, unfollowTolvaneUser, fetchMyTolvaneFriendsIds, fetchBuildTabInviteList } =
  friendsAction

const setNetwork = (connectivityType: 'none' | 'wifi') =>
  store.dispatch(action(ActionTypes.APP_SYNC_NET_INFO, { connectivityType }))

function watchCalls() {
  const calls = vi.spyOn(backendClient, 'lambda')
  onTestFinished(() => calls.mockRestore())
  return calls
}

const followedBy = async (person: Person) =>
  (await person.call('tolvane:queryFollowingAndFollerTolvaneUserIds')).following_tolvane_user_ids

/** The app of somebody whom `fan` follows. */
async function followedApp() {
  const [me, fan] = await Promise.all([registeredPerson(), registeredPerson()])
  await fan.call('tolvane:followTolvaneUser', me.id)
  const app = await startAppWithSession({ as: me })
  await Promise.all([
    app.dispatch(fetchMyTolvaneFriendsIds()),
    app.dispatch(fetchTolvaneUser(fan.reference.id)),
  ])
  const user = ({ reference }: Person) => getEntity(app.getState(), 'tolvane_user', reference.id)
  /** All that tells whether I follow the fan: 1 for yes, 0 for no. */
  const signs = () => [
    Number(amIFollowing(app.getState(), fan.id)),
    app.getState().tolvaneUser.tolvaneUserIdsToFollowingsFetchState[me.reference.id]?.itemHeap.length ?? 0,
    user(me)?.following_count,
    user(me)?.real_friend_count,
    user(fan)?.follower_count,
    user(fan)?.real_friend_count,
  ]
  return { ...app, me, fan, user, shown: () => [...new Set(signs())] }
}

test('a follow and an unfollow show at once, and are taken back when they fail', async () => {
  const { me, fan, dispatch, shown } = await followedApp()
  async function tap(change: typeof followTolvaneUser) {
    const done = dispatch(change(fan.reference.id))
    const atOnce = shown()
    await done.catch(ignore)
    return atOnce
  }
  setNetwork('none')
  expect([await tap(followTolvaneUser), shown()]).toEqual([[1], [0]])
  setNetwork('wifi')
  await tap(followTolvaneUser)
  await expect.poll(shown).toEqual([1])
  expect(await followedBy(me)).toEqual([fan.id])
  setNetwork('none')
  expect([await tap(unfollowTolvaneUser), shown()]).toEqual([[0], [1]])
})

test.each(['wifi', 'none'] as const)(
  'quick taps end where the back end is (network: %s)',
  async (network) => {
    const { me, fan, dispatch, shown } = await followedApp()
    setNetwork(network)
    const taps = [followTolvaneUser, followTolvaneUser, unfollowTolvaneUser]
    await Promise.allSettled(taps.map((change) => dispatch(change(fan.reference.id))))
    expect([shown(), await followedBy(me)]).toEqual([[0], []])
  },
)

test('a follow right after the login outlasts the lists that were on their way', async () => {
  const { fan, dispatch, getState } = await followedApp()
  await Promise.all([dispatch(fetchMyTolvaneFriendsIds()), dispatch(followTolvaneUser(fan.reference.id))])
  expect(amIFollowing(getState(), fan.id)).toBe(true)
})

test('so does a new follower', async () => {
  const [{ me, user, dispatch, getState }, other] = await Promise.all([followedApp(), registeredPerson()])
  const { held, deliver } = holdReplies('queryFollowingAndFoller')
  const loading = dispatch(fetchMyTolvaneFriendsIds())
  await expect.poll(() => held).toHaveLength(1)
  await other.call('tolvane:followTolvaneUser', me.id)
  const following = dispatch(followedBySomeone(other.reference.id))
  await expect.poll(() => user(other)).toBeTruthy()
  deliver()
  await Promise.all([loading, following])
  expect(amIFollowedBy(getState(), other.id)).toBe(true)
})

test('an unfollow outlasts the lists that were on their way', async () => {
  const { fan, dispatch, getState, shown } = await followedApp()
  const { held, deliver } = holdReplies('tolvane:user_follow')
  await dispatch(followTolvaneUser(fan.reference.id))
  await expect.poll(() => held).toHaveLength(2)
  await dispatch(unfollowTolvaneUser(fan.reference.id))
  deliver()
  const lists = () => {
    const { tolvaneUserIdsToFollowersFetchState, tolvaneUserIdsToFollowingsFetchState } =
      getState().tolvaneUser
    return Object.values({ ...tolvaneUserIdsToFollowersFetchState, ...tolvaneUserIdsToFollowingsFetchState })
  }
  await expect.poll(() => lists().map((list) => list.isFetching)).toEqual([false, false])
  await expect.poll(shown).toEqual([0])
})

test("the device's follows show without a connection, but never replace those of the back end", async () => {
  const { me, fan } = await followedApp()
  const { dispatch, getState } = restartApp()
  await dispatch(initUser())
  setNetwork('none')
  await dispatch(fetchMyTolvaneFriendsIds())
  await expect.poll(() => amIFollowedBy(getState(), fan.id)).toBe(true)

  setNetwork('wifi')
  await runSql`delete from follow where followed_id = ${me.id}`
  let answerLate = () => {}
  vi.spyOn(storedFollows, 'load').mockReturnValueOnce(
    new Promise((resolve) => {
      answerLate = () => resolve({ following: [], followers: [fan.id] })
    }),
  )
  await dispatch(fetchMyTolvaneFriendsIds())
  answerLate()
  expect(await storedFollows.load(me.id)).toEqual({ following: [], followers: [] })
  expect(amIFollowedBy(getState(), fan.id)).toBe(false)
})

test('pushes count a new follower once, and follow a contact who has joined', async () => {
  const [{ me, user }, other] = await Promise.all([followedApp(), registeredPerson()])
  onTestFinished(watchFriends(store))
  const push = (tolvane_notification_type: string) =>
    deliver({ alert: '', data: { tolvane_notification_type, tolvane_tolvane_user_id: other.id } })
  await other.call('tolvane:followTolvaneUser', me.id)
  await Promise.all([push('new_friend'), push('new_friend')])
  await expect.poll(() => amIFollowedBy(store.getState(), other.id)).toBe(true)
  expect([user(me)?.follower_count, user(other)?.following_count]).toEqual([2, 1])

  await push('new_user_from_contact_book')
  await expect.poll(() => followedBy(me)).toEqual([other.id])
  expect(user(me)?.follower_count).toBe(2)
})

test('a follower who comes after the list to pick from has ended can be picked', async () => {
  const [{ me }, other] = await Promise.all([followedApp(), registeredPerson()])
  const pickable = async () => {
    await store.dispatch(queryFollowersByEntityTypedId(me.reference.id))
    return getFollowersFetchStateByEntityTypedId(store.getState(), me.reference.id)?.itemHeap.toArray()
  }
  expect(await pickable()).toHaveLength(1)
  await other.call('tolvane:followTolvaneUser', me.id)
  await store.dispatch(followedBySomeone(other.reference.id))
  expect(await pickable()).toContain(other.id)
})

async function appWithContacts() {
  const [username, absent] = [`44740${ownNumber().slice(5)}`, `44740${ownNumber().slice(5)}`]
  const [me, friend] = await Promise.all([
    registeredPerson({ profile: { countryCode: '44' } }),
    registeredPerson({ account: { username, dont_discover_me_by_phone_number: false } }),
  ])
  const contact = (displayName: string, ...numbers: string[]) => ({
    displayName,
    phoneNumbers: numbers.map((number) => ({ number, type: 'others' as const })),
  })
  const contacts: DeviceScript['contacts'] = [
    contact('Auntie', `0${username.slice(2)}`, `+${username}`),
    contact('Bakery', '020 7946 0000', 'ask Mum'),
    contact('Carla', `+${absent}`),
  ]
  const app = await startAppWithSession({ as: me, contacts, permissions: { contact: 'PERMISSION_GRANTED' } })
  await app.dispatch(permissionAction.checkContactPermission())
  return { ...app, friend, contacts, contact, carla: `+${absent}` }
}

test('the address book travels until it has arrived, and again when it has changed', async () => {
  const { dispatch, getState, friend, contacts, contact } = await appWithContacts()
  setNetwork('none')
  await expect(dispatch(fetchBuildTabInviteList())).rejects.toBeDefined()
  expect(getState().friends.uploadingContactToServer).toBe(false)

  setNetwork('wifi')
  const calls = watchCalls()
  await Promise.all([dispatch(fetchBuildTabInviteList()), dispatch(fetchBuildTabInviteList())])
  await dispatch(fetchBuildTabInviteList())
  expect(getAddressBookName(getState(), friend.reference.id)).toBe('Auntie')
  contacts.push(contact('Dan', '07400 123456'))
  addressBookReader.forget()
  await dispatch(fetchBuildTabInviteList())

  const sent = calls.mock.calls
    .filter(([name]) => name === 'tolvane:contactmatch_match')
    .map(([, args]) => args[0])
  expect(sent).toMatchObject([{ contacts: { length: 2 } }, {}, { contacts: { length: 3 } }])
  expect(sent[1]).not.toHaveProperty('contacts')
})

test('an invitation opens an SMS and is remembered, until the logout leaves nothing of my contacts', async () => {
  const { dispatch, device, carla, contacts } = await appWithContacts()
  await dispatch(fetchBuildTabInviteList())
  await dispatch(friendsAction.inviteFriend({ e164: carla, inviteType: 'list', via: 'test' }))
  await expect
    .poll(() => device.shared)
    .toMatchObject([{ e164: carla, text: expect.stringMatching(/Carla.*download/s) }])

  const next = restartApp()
  await next.dispatch(initUser())
  onTestFinished(watchFriends(next))
  await next.dispatch(permissionAction.checkContactPermission())
  await next.dispatch(fetchBuildTabInviteList())
  expect(next.getState().friends.invitedE164Map).toEqual({ [carla]: true })

  contacts.length = 0
  await next.dispatch(logout())
  expect(next.getState().friends.e164ToContactMap).toEqual({})
  expect([await storage.getSavedContactsHash(), await addressBookReader.fetchAll('GB')]).toEqual([null, []])
})
