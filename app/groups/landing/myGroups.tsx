import { useEffect } from 'react'
import { useSelector } from 'react-redux'
import { requireAuth } from '../../account/gates/authGate'
import picture from '../../img/generated/img_no_groups.png'
import { presentModal } from '../../navigation/navigationAction'
import { type RootState, store } from '../../store/currentStore'
import { isLoggedIn } from '../../store/currentUser'
import { inBackground } from '../../store/inBackground'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../../ui/buttons/Button'
import { EmptyState } from '../../ui/states/EmptyState'
import { RetryRow } from '../../ui/states/RetryRow'
import { SkeletonRows } from '../../ui/states/Skeleton'
import { color } from '../../ui/theme'
import { tagGroupStarted } from '../create/creationEvents'
import { SectionTitle } from '../SectionTitle'
import { fetchJoinedGroups } from '../state/groupLists'

const onNewGroup = () =>
  store.dispatch(
    requireAuth({ via: undefined }, () => {
      store.dispatch(presentModal(PAGE_NAMES.NEW_GROUP_PAGE))
      store.dispatch(tagGroupStarted({ from: 'group-listing' }))
    }),
  )

const fetchNextPage = () => inBackground(() => store.dispatch(fetchJoinedGroups()))

/** Without groups, the button stands in the empty block. */
const offersNewGroup = (state: RootState) =>
  isLoggedIn(state) &&
  !(state.group.joinedGroupFetchState.endReached && state.group.joinedGroupTypedIdHeap.length === 0)

export function MyGroupsHeader() {
  const link = { mfKey: 'page.group_landing.your_groups.new_group', onPress: onNewGroup } as const
  return <SectionTitle mfKey="page.group_landing.your_groups" link={useSelector(offersNewGroup) && link} />
}

export const MyGroupsEmpty = () => (
  <EmptyState
    picture={picture}
    mfKeyText="page.group_landing.your_groups.empty"
    style={{ backgroundColor: color.surface }}
  >
    <Button mfKey="page.group_landing.your_groups.empty.new_group" onPress={onNewGroup} />
  </EmptyState>
)

/**
 * Stands below my groups while there are more of them, and asks for the next ones once it is drawn. The end of the
 * whole list would be too late: it lies below all of my contacts.
 */
export function MyGroupsToCome() {
  const { isFetching, didFail } = useSelector((state: RootState) => state.group.joinedGroupFetchState)
  useEffect(() => {
    if (!isFetching && !didFail) fetchNextPage()
  }, [isFetching, didFail])
  return didFail ? (
    <RetryRow mfKey="interface.failed.title" onRetry={fetchNextPage} />
  ) : (
    <SkeletonRows count={1} />
  )
}
