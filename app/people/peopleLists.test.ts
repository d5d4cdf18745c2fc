import { expect, test } from 'vitest'
import { makeRecord } from '../../contract/records'
import { toWire } from '../../contract/wire/wire'
import { replying, scriptBackend } from '../../testing/app/scriptedBackend'
import { startApp } from '../../testing/app/startApp'
import { action } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { fetchDMableTolvaneFollowers, fetchTolvaneFollowers, reloadFollowersList } from './peopleLists'

const SHOP = 'tolvane_user/shop'

const people = (from: number, count: number) =>
  Array.from({ length: count }, (_, index) =>
    toWire(makeRecord('tolvane_user', `p${from + index}`, {} as never)),
  )

const cards = (from: number, count: number) =>
  replying({
    results: people(from, count).map((tolvane_user) => ({
      tolvane_user,
      mutual_follower_count: 0,
      products: [],
    })),
  })

const offsetsOf = (requests: { body: unknown }[]) =>
  requests.map(({ body }) => JSON.stringify(body).match(/"offset":(\d+)/)?.[1])

test('followers come a page at a time to their end, and a reply without its list is asked for again', async () => {
  const { dispatch, getState } = await startApp()
  const requests = scriptBackend(cards(0, 50), replying({}), cards(49, 3), cards(0, 1))
  const list = () => getState().tolvaneUser.tolvaneUserIdsToFollowersFetchState[SHOP]
  const fetchPage = () => dispatch(fetchTolvaneFollowers(SHOP))

  await Promise.all([fetchPage(), fetchPage()])
  await fetchPage()
  expect(list()).toMatchObject({ isFetching: false, endReached: false })
  await fetchPage()
  await fetchPage()
  expect([list()?.endReached, list()?.itemHeap.length]).toEqual([true, 52])

  await dispatch(reloadFollowersList(SHOP))
  expect(list()?.itemHeap.length).toBe(1)
  expect(offsetsOf(requests)).toEqual(['0', '50', '50', '0'])
})

test('so do the followers who take direct messages', async () => {
  const { dispatch, getState } = await startApp()
  const requests = scriptBackend(replying({}), replying({ dmable_followers: people(0, 2) }))
  for (let calls = 0; calls < 3; calls++) await dispatch(fetchDMableTolvaneFollowers(SHOP))
  expect(offsetsOf(requests)).toEqual(['0', '0'])
  expect(getState().tolvaneUser.tolvaneUserIdsToDMableFollowersIdsHeap[SHOP]?.length).toBe(2)
})

test('a follow stands in the lists of both people until it is undone', async () => {
  const { dispatch, getState } = await startApp()
  const pair = { myTolvaneUserTypedId: 'tolvane_user/me', tolvaneUserTypedId: SHOP } as const
  const lists = () => {
    const {
      tolvaneUserIdsToFollowingsFetchState: followings,
      tolvaneUserIdsToFollowersFetchState: followers,
    } = getState().tolvaneUser
    return [followings[pair.myTolvaneUserTypedId], followers[SHOP], followers[pair.myTolvaneUserTypedId]].map(
      (list) =>
        list?.itemHeap
          .toArray()
          .map((entry) => entry.tolvaneUserTypedId)
          .join(),
    )
  }
  dispatch(
    action(ActionTypes.FOLLOW_TOLVANE_USER, { ...pair, tolvaneUserTypelessId: 'shop', isRollback: false }),
  )
  expect(lists()).toEqual([SHOP, 'tolvane_user/me', undefined])
  dispatch(action(ActionTypes.FOLLOWED_BY_SOMEONE, pair))
  dispatch(action(ActionTypes.UNFOLLOW_TOLVANE_USER, pair))
  expect(lists()).toEqual(['', '', SHOP])
})
