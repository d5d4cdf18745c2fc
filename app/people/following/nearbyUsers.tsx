import { useEffect } from 'react'
import { useSelector } from 'react-redux'
import picture from '../../img/generated/img_no_people.png'
import { type RootState, store } from '../../store/currentStore'
import { getMyTypelessId } from '../../store/currentUser'
import { EmptyState } from '../../ui/states/EmptyState'
import { fetchNearbyUsers } from '../peopleLists'
import { ListEnd } from '../rows/ListEnd'

const isLocated = (state: RootState) => Boolean(state.geolocation.lastKnownGeolocation)

export const fetchMoreNearbyUsers = () => void store.dispatch(fetchNearbyUsers({ refresh: false }))

/** Fetches the people nearby afresh when a list of them appears, once the position is known, and for another person. */
export function useFreshNearbyUsers(isShown = true) {
  const reader = useSelector((state: RootState) => isLocated(state) && getMyTypelessId(state))
  useEffect(() => {
    if (isShown && reader) void store.dispatch(fetchNearbyUsers({ refresh: true }))
  }, [isShown, reader])
}

export function NearbyUsersEnd() {
  const list = useSelector((state: RootState) => state.commonUser.nearbyFetchState)
  if (!useSelector(isLocated)) return <EmptyState picture={picture} mfKeyText="interface.nearby.no_place" />
  return (
    <ListEnd list={list} isEmpty={!list?.itemHeap.length} onRetry={fetchMoreNearbyUsers}>
      <EmptyState picture={picture} mfKeyText="interface.nearby.nobody" />
    </ListEnd>
  )
}
