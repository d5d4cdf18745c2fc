import type { ScreenProps } from '../navigation/screenProps'
import { makeSelectNearbyUsersProps, NearbyUserList } from '../people/following/NearbyUserList'
import { fetchMoreNearbyUsers, NearbyUsersEnd, useFreshNearbyUsers } from '../people/following/nearbyUsers'
import { type ConnectedProps, connectTo } from '../store/connect'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { Page } from '../ui/pages/Page'
import { useVisitReport } from './useVisitReport'

const selectNearby = makeSelectNearbyUsersProps()

const connector = connectTo((state) => selectNearby(state))

function NearbyUsers({
  nearbyTolvaneUsers,
}: ConnectedProps<typeof connector> & ScreenProps<'NearbyUsersPage'>) {
  useFreshNearbyUsers()
  useVisitReport(TRACKING_EVENTS.EVENT_VISITED_NEARBY_FRIENDS_IN_BUILD_TAB)
  return (
    <Page mfKeyTitle="page.nearby_users.title">
      <NearbyUserList
        data={nearbyTolvaneUsers}
        etFollowActionAttributeVia="nearby-users"
        etFollowAttrVia="build_tab_nearby"
        ListFooterComponent={NearbyUsersEnd}
        onEndReached={fetchMoreNearbyUsers}
      />
    </Page>
  )
}

export const NearbyUsersPage = connector(NearbyUsers)
