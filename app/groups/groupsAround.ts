import { useEffect } from 'react'
import { useSelector } from 'react-redux'
import type { GroupKind } from '../../contract/groups/groups'
import { getBrowsingLocation } from '../feeds/lists/productListState'
import { type RootState, store } from '../store/currentStore'
import { inBackground } from '../store/inBackground'
import { getNearbyGroups, getPopularGroups } from './groupOrder'
import { fetchNearbyGroups, fetchPopularGroups } from './state/groupLists'

/** The lists of groups around the browsing place: the popular ones, and the nearest of each kind. */
export type ListAround = 'popular' | GroupKind

export const fetchGroupsAround = (list: ListAround, refresh?: boolean) =>
  inBackground(() =>
    store.dispatch(
      list === 'popular' ? fetchPopularGroups({ refresh }) : fetchNearbyGroups({ type: list, refresh }),
    ),
  )

/** Reads one of the lists, and asks for its next page when it appears or a place becomes known. */
export function useGroupsAround(list: ListAround) {
  const isLocated = useSelector((state: RootState) => Boolean(getBrowsingLocation(state)))
  useEffect(() => {
    if (isLocated) fetchGroupsAround(list)
  }, [list, isLocated])
  return {
    groups: useSelector((state: RootState) =>
      list === 'popular' ? getPopularGroups(state) : getNearbyGroups(state, list),
    ),
    fetchState: useSelector(({ group }: RootState) =>
      list === 'popular' ? group.popularGroupFetchState : group.nearbyGroupFetchStateByType[list],
    ),
  }
}
