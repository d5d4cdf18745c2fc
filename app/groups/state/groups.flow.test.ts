import { randomUUID } from 'node:crypto'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { LatLng } from '../../../contract/values'
import { startAppWithSession } from '../../../testing/app/appSession'
import { startAppWithChats } from '../../../testing/app/liveChats'
import { holdReplies } from '../../../testing/app/scriptedBackend'
import { records } from '../../../testing/backstage'
import { foundedGroup } from '../../../testing/groups'
import { ownPlace, registeredPerson } from '../../../testing/people'
import { referenceTo, storedGroup, storedListing } from '../../../testing/storedRecords'
import { logout } from '../../account/session/logout'
import { productListAction } from '../../feeds/lists/productListAction'
import { watchGroups } from '../../shell/watchers/groups'
import type { AsyncThunk } from '../../store/action'
import { store } from '../../store/currentStore'
import { getEntity, getProductTypedIdToGroupTypedIds } from '../../store/entities/entitySelectors'
import {
  checkIsGroupJoined,
  getGroupMembersFetchState,
  getIsAdmin,
  getNumberOfMyProductListingsInGroup,
} from './group'
import { groupsAction } from './groupsAction'

const twoPeople = () => Promise.all([registeredPerson(), registeredPerson()])

const listed = (list: 'joined' | 'joinedPrivate' | 'popular' | 'search') => {
  const state = store.getState()
  return state.group[`${list}GroupTypedIdHeap`].toArray().map((id) => getEntity(state, 'group', id)?.name)
}

const browseAt = (location: LatLng) =>
  store.dispatch(productListAction.applyCustomLocation(location, null, 0))

test('my groups come in pages of 20, one fetch at a time, and go with the logout', async () => {
  const me = await registeredPerson()
  const names = Array.from({ length: 22 }, (_, index) => `g${index}`)
  await Promise.all(
    names.map((name, index) => storedGroup([me], { name, last_active_at: new Date(1e12 - index) })),
  )
  const { dispatch, getState } = await startAppWithSession({ as: me })
  const more = async () => (await dispatch(groupsAction.fetchJoinedGroups())).length
  expect(await Promise.all([more(), more()])).toEqual([20, 0])
  expect([await more(), await more()]).toEqual([2, 0])
  expect(listed('joined')).toEqual(names)

  expect(await dispatch(groupsAction.fetchJoinedGroups({ refresh: true, overrideLimit: -1 }))).toHaveLength(
    22,
  )
  expect(getState().group.joinedGroupFetchState.endReached).toBe(true)
  await dispatch(logout())
  expect([await more(), listed('joined'), getState().group.joinedGroupsMap]).toEqual([0, [], {}])
})

test('my groups bring along who has updated them last', async () => {
  const [me, other] = await twoPeople()
  await storedGroup([me, other], { last_updated_by: other.reference })
  const { dispatch, getState } = await startAppWithSession({ as: me })
  await dispatch(groupsAction.fetchJoinedGroups())
  expect(getEntity(getState(), 'tolvane_user', other.id)?.display_first_name).toBe('Robin')
})

test('the lists follow the place, and the answer to an older keyword is dropped', async () => {
  const me = await registeredPerson({ profile: { mobile_verified: true } })
  const [here, there, first, second] = [await ownPlace(), await ownPlace(), randomUUID(), randomUUID()]
  await foundedGroup([me], { is_public: true, geolocation: here, name: first })
  await foundedGroup([me], { is_public: true, geolocation: there, name: second })
  const { dispatch } = await startAppWithSession()
  onTestFinished(watchGroups(store))
  browseAt(here)
  void dispatch(groupsAction.fetchPopularGroups())
  browseAt(there)
  await expect.poll(() => listed('popular')).toContain(second)
  expect(listed('popular')).not.toContain(first)

  const searches = [first, second].map((keyword) => {
    dispatch(groupsAction.onChangeSearchGroupsKeyword(keyword))
    return dispatch(groupsAction.searchGroups())
  })
  await Promise.all(searches)
  expect(listed('search')).toEqual([second])
})

test('members are paged without a gap, also after a removal', async () => {
  const [me, member] = await twoPeople()
  const group = await foundedGroup([me, member])
  const groupTypedId = group.id
  await records.insertMany(
    'group_tolvane_user',
    Array.from({ length: 58 }, () => ({
      fields: {
        group: referenceTo(group),
        tolvane_user: referenceTo({ recordType: 'tolvane_user', _id: randomUUID() }),
        role: 'member',
      },
    })),
  )
  const { dispatch, getState } = await startAppWithSession({ as: me })
  const members = () => getGroupMembersFetchState(getState(), groupTypedId)
  const more = (refresh?: boolean) => dispatch(groupsAction.queryGroupMembers({ groupTypedId, refresh }))
  await Promise.all([more(), more(true)])
  expect(members()).toMatchObject({ offset: 50, endReached: false })

  const second = getEntity(getState(), 'group_tolvane_user', members()?.groupTolvaneUserIdHeap.getItemAt(1))
  if (second) await dispatch(groupsAction.removeMemberFromGroup(groupTypedId, member.reference, second))
  await more()
  expect([members()?.groupTolvaneUserIdHeap.length, members()?.endReached]).toEqual([59, true])
})

test('my listings are counted and my teams known; leaving needs no member list', async () => {
  const me = await registeredPerson()
  const [shared, other] = await Promise.all([storedListing(me), storedListing(me)])
  const { id: groupTypedId } = await foundedGroup([me], { product_typed_id: shared.id })
  const { dispatch, getState } = await startAppWithSession({ as: me })
  const count = () => getNumberOfMyProductListingsInGroup(getState(), groupTypedId)
  await dispatch(groupsAction.fetchJoinedPrivateGroups({ productTypedId: shared.id }))
  expect(getProductTypedIdToGroupTypedIds(getState(), shared.id)).toEqual([groupTypedId])

  await dispatch(groupsAction.addItemToGroups({ groupTypedIds: [groupTypedId], productTypedId: other.id }))
  expect(count()).toBe(1)
  await dispatch(groupsAction.addItemsToGroup({ groupTypedId, productTypedIds: [shared.id, other.id] }))
  await expect.poll(count).toBe(2)

  await dispatch(groupsAction.leaveGroup(groupTypedId))
  expect([count(), checkIsGroupJoined(getState(), groupTypedId), listed('joinedPrivate')]).toEqual([
    null,
    false,
    [],
  ])
})

test("what an admin does shows at the member's side", async () => {
  const [admin, me] = await twoPeople()
  const { getState } = await startAppWithChats(me)
  onTestFinished(watchGroups(store))
  const group = await foundedGroup([admin, me])
  const of = { group_typed_id: group.id }
  await expect.poll(() => listed('joinedPrivate')).toEqual(['Allotment friends'])

  await admin.call('tolvane:update_group_info', { ...of, name: 'Spades' })
  await expect.poll(() => listed('joined')).toEqual(['Spades'])

  const [mine] = await admin.query('group_tolvane_user', {
    group: referenceTo(group),
    tolvane_user: me.reference,
  })
  if (mine) await admin.save({ ...mine, role: 'admin' })
  await expect.poll(() => getIsAdmin(getState(), group.id)).toBe(true)

  await admin.call('tolvane:remove_member_from_group', { ...of, tolvane_user_typed_id: me.reference.id })
  await expect.poll(() => [listed('joined'), getIsAdmin(getState(), group.id)]).toEqual([[], false])
  expect(getEntity(getState(), 'group', group.id)?.branch_path).toBeUndefined()
})

/** Holds back the answer to `request` until `meanwhile` is done. */
async function overtake(call: string, request: AsyncThunk<unknown>, meanwhile: () => Promise<unknown>) {
  const { held, deliver } = holdReplies(call)
  const asking = store.dispatch(request)
  await expect.poll(() => held).toHaveLength(1)
  vi.mocked(fetch).mockRestore()
  await meanwhile()
  deliver()
  await asking
}

test('no older answer undoes what I have added, a new role or a removal', async () => {
  const [admin, me] = await twoPeople()
  const [group, listing] = await Promise.all([foundedGroup([admin, me]), storedListing(me)])
  const { dispatch, getState } = await startAppWithChats(me)
  onTestFinished(watchGroups(store))
  await expect.poll(() => listed('joined')).toEqual(['Allotment friends'])
  const groupTypedId = group.id

  await overtake(
    'tolvane:query_count_of_my_listings_in_group',
    groupsAction.queryCountOfListingsInGroup(groupTypedId),
    () => dispatch(groupsAction.addItemsToGroup({ groupTypedId, productTypedIds: [listing.id] })),
  )
  expect(getNumberOfMyProductListingsInGroup(getState(), groupTypedId)).toBe(1)

  const membership = { group: referenceTo(group), tolvane_user: me.reference }
  const [mine = expect.unreachable()] = await admin.query('group_tolvane_user', membership)
  const isAdmin = () => getIsAdmin(getState(), groupTypedId)
  await overtake('group_tolvane_user', groupsAction.queryMyGroupTolvaneUserRecord(groupTypedId), async () => {
    await admin.save({ ...mine, role: 'admin' })
    await expect.poll(isAdmin).toBe(true)
  })
  expect(isAdmin()).toBe(true)

  const isJoined = () => checkIsGroupJoined(getState(), groupTypedId)
  await overtake(
    'tolvane:query_my_joined_groups',
    groupsAction.fetchJoinedGroups({ refresh: true }),
    async () => {
      const removal = { group_typed_id: groupTypedId, tolvane_user_typed_id: me.reference.id }
      await admin.call('tolvane:remove_member_from_group', removal)
      await expect.poll(isJoined).toBe(false)
    },
  )
  expect(isJoined()).toBe(false)
})
