import { expect, test } from 'vitest'
import { makeRecord } from '../../contract/records'
import { createAppStore } from '../shell/createAppStore'
import { action } from '../store/action'
import { ActionTypes } from '../store/actionTypes'
import { updateEntities } from '../store/entities/entityActions'
import { getJoinedGroups, getNearbyGroups, getPopularGroups } from './groupOrder'

const group = (name: string, member_count: number, activeAt: number) =>
  makeRecord('group', name, { name, member_count, last_active_at: new Date(activeAt) })

const namesOf = (groups: readonly { name: string }[]) => groups.map(({ name }) => name).join(' ')

test('popular groups stand by size, mine by activity, and equal or nearby ones as they came', () => {
  const { dispatch, getState } = createAppStore()
  const page = { groups: [group('a', 2, 20), group('b', 9, 10), group('c', 2, 30)], joinedGroupTypedIds: [] }
  dispatch(updateEntities(page.groups))
  dispatch(action(ActionTypes.DID_FETCH_POPULAR_GROUPS, page))
  dispatch(action(ActionTypes.DID_FETCH_JOINED_GROUPS, page))
  dispatch(action(ActionTypes.DID_FETCH_NEARBY_GROUPS, page, { type: 'school' }))

  expect(namesOf(getPopularGroups(getState()))).toBe('b a c')
  expect(namesOf(getJoinedGroups(getState()))).toBe('c a b')
  expect(namesOf(getNearbyGroups(getState(), 'school'))).toBe('a b c')

  dispatch(updateEntities([group('b', 9, 40)]))
  expect(namesOf(getJoinedGroups(getState()))).toBe('b c a')
})
