import { useEffect } from 'react'
import { FlatList, type ListRenderItem, View } from 'react-native'
import type { UserWithProducts } from '../data/records/fetchState'
import type { ScreenProps } from '../navigation/screenProps'
import { WaysToBuild } from '../people/building/WaysToBuild'
import { useContactLayout } from '../people/contacts/ContactList'
import { fetchBuildTabInviteList, mayMatchContacts } from '../people/contacts/contactsAction'
import { InviteContactRow } from '../people/contacts/InviteContactRow'
import { type InviteItem, makeSelectPropSections } from '../people/contacts/inviteSections'
import { makeSelectNearbyUsersProps } from '../people/following/NearbyUserList'
import { NearbyUserRow } from '../people/following/NearbyUserRow'
import { fetchMoreNearbyUsers, NearbyUsersEnd, useFreshNearbyUsers } from '../people/following/nearbyUsers'
import { ListSectionHeader } from '../people/rows/ListSectionHeader'
import { type ConnectedProps, connectTo } from '../store/connect'
import { inBackground } from '../store/inBackground'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { Page } from '../ui/pages/Page'
import { LoadingOverlay } from '../ui/states/LoadingOverlay'
import { useVisitReport } from './useVisitReport'

type Item = InviteItem | UserWithProducts

const VIA = 'build_tab_bottom_list'

const selectContacts = makeSelectPropSections(false)
const selectNearby = makeSelectNearbyUsersProps()

const connector = connectTo(
  (state) => ({
    showsContacts: mayMatchContacts(state),
    isMatching: state.friends.uploadingContactToServer,
    contacts: selectContacts(state).sections[0],
    nearby: selectNearby(state).nearbyTolvaneUsers,
  }),
  { actions: { fetchBuildTabInviteList } },
)

function BuildTab({
  showsContacts,
  isMatching,
  contacts,
  nearby,
  actions,
}: ConnectedProps<typeof connector> & ScreenProps<'BuildTabPage'>) {
  const { onHeaderLayout, getItemLayout } = useContactLayout()
  useEffect(() => {
    if (showsContacts) inBackground(actions.fetchBuildTabInviteList)
  }, [showsContacts, actions])
  useFreshNearbyUsers(!showsContacts)
  useVisitReport(TRACKING_EVENTS.EVENT_VISITED_BUILD_TAB)

  const mfKeySection = showsContacts ? contacts?.mfKey : 'page.item_feed.build.label.nearby_users'
  const renderRow: ListRenderItem<Item> = ({ item, index }) =>
    'e164' in item ? (
      <InviteContactRow e164={item.e164} etAttrVia={VIA} />
    ) : (
      <NearbyUserRow
        {...item}
        etFollowActionAttributeVia="nearby-users"
        etFollowAttrVia={VIA}
        isLastItem={index === nearby.length - 1}
      />
    )

  // The header acts on the change from neighbours to contacts, so it must stay mounted: one list holds both.
  return (
    <Page mfKeyTitle="page.build_tab.title">
      <FlatList<Item>
        data={showsContacts ? contacts?.data : nearby}
        keyExtractor={(item) => ('e164' in item ? item.e164 : item.tolvaneUserTypedId)}
        renderItem={renderRow}
        getItemLayout={showsContacts ? getItemLayout : undefined}
        windowSize={5}
        removeClippedSubviews={false}
        ListHeaderComponent={
          <View onLayout={onHeaderLayout}>
            <WaysToBuild shareVia="build_tab" />
            {mfKeySection && <ListSectionHeader mfKey={mfKeySection} />}
          </View>
        }
        ListFooterComponent={showsContacts ? null : NearbyUsersEnd}
        onEndReached={showsContacts || nearby.length === 0 ? undefined : fetchMoreNearbyUsers}
      />
      {isMatching && <LoadingOverlay />}
    </Page>
  )
}

/** Where people grow their circle: by their contacts where the app may read them, else by who lives near. */
export const BuildTabPage = connector(BuildTab)
