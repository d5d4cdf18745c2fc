import { type ReactElement, useEffect, useRef, useState } from 'react'
import { FlatList, type ListRenderItem, View } from 'react-native'
import { useSelector } from 'react-redux'
import { markOneStale } from '../../feeds/lists/productListAction'
import { getBrowsingLocation } from '../../feeds/lists/productListState'
import type { MessageKey } from '../../i18n/translate'
import iconQuestion from '../../img/generated/ic_question.png'
import { push } from '../../navigation/navigationAction'
import { WaysToBuild } from '../../people/building/WaysToBuild'
import { fetchBuildTabInviteList, mayMatchContacts } from '../../people/contacts/contactsAction'
import { InviteContactRow } from '../../people/contacts/InviteContactRow'
import { NearbyUserRow } from '../../people/following/NearbyUserRow'
import { NearbyUsersEnd, useFreshNearbyUsers } from '../../people/following/nearbyUsers'
import { ListSectionHeader } from '../../people/rows/ListSectionHeader'
import { type RootState, store } from '../../store/currentStore'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { IconButton } from '../../ui/buttons/IconButton'
import { PullToRefresh } from '../../ui/scrolling/PullToRefresh'
import { color, space } from '../../ui/theme'
import { CreateGroupList } from '../create/CreateGroupList'
import { type DiscoverTab, TAB_TYPE_NEABY_NORMAL, TAB_TYPE_POPULAR } from '../discover/DiscoverGroupsPage'
import { GroupListItem } from '../GroupListItem'
import { fetchGroupsAround } from '../groupsAround'
import { SectionTitle } from '../SectionTitle'
import { GROUP_TYPE_SCHOOL, GROUP_TYPE_UNIVERSITY } from '../state/group'
import { fetchJoinedGroups } from '../state/groupLists'
import { showTeamListingTutorial } from '../teams/TeamTutorialDialog'
import { GroupStrip } from './GroupStrip'
import {
  type GroupLandingRowType,
  getLandingRows,
  type LandingRow,
  STRIP_KINDS,
  type StripKind,
} from './landingRows'
import { MyGroupsEmpty, MyGroupsHeader, MyGroupsToCome } from './myGroups'
import { TEAM_LISTINGS, TeamListingStrip } from './TeamListingStrip'

const VIA = 'build_tab_bottom_list'
const SEE_ALL: MessageKey = 'page.group_landing.popular_groups.see_all'

/**
 * How many rows the list draws at first. It never unmounts them, so the strips keep their place and fetch only once.
 */
const ROWS_OF_STRIPS = 6 + 2 * STRIP_KINDS.length

const POPULAR_TABS = [TAB_TYPE_POPULAR, TAB_TYPE_NEABY_NORMAL] as const
const KIND_TABS = STRIP_KINDS.map((kind) => `nearby_${kind}` as const)

const seeAll = (keys: readonly DiscoverTab[], initialIndex: number, event: string) => ({
  mfKey: SEE_ALL,
  onPress() {
    store.dispatch(
      push(PAGE_NAMES.DISCOVER_GROUPS_PAGE, { tabs: keys.map((key) => ({ key })), initialIndex }),
    )
    store.dispatch(tagEvent(event))
  },
})

const KINDS: Record<StripKind, { title: MessageKey; event: string }> = {
  [GROUP_TYPE_SCHOOL]: {
    title: 'page.group_landing.nearby_schools',
    event: TRACKING_EVENTS.EVENT_PRESSED_SEE_ALL_IN_SCHOOL_GROUPS,
  },
  [GROUP_TYPE_UNIVERSITY]: {
    title: 'page.group_landing.nearby_universities',
    event: TRACKING_EVENTS.EVENT_PRESSED_SEE_ALL_IN_UNIVERSITY_GROUPS,
  },
}

function KindHeader({ kind }: { kind: StripKind }) {
  const { title, event } = KINDS[kind]
  return <SectionTitle mfKey={title} link={seeAll(KIND_TABS, STRIP_KINDS.indexOf(kind), event)} />
}

const FIXED_ROWS: Record<GroupLandingRowType, ReactElement> = {
  createGroupList: <CreateGroupList />,
  popularGroupHeader: (
    <SectionTitle
      mfKey="page.group_landing.popular_groups"
      link={seeAll(POPULAR_TABS, 0, TRACKING_EVENTS.EVENT_PRESSED_SEE_ALL_IN_POPULAR_GROUPS)}
    />
  ),
  popluarGroupList: (
    <GroupStrip
      list="popular"
      mfKeyEmpty="page.group_landing.no_popular_groups"
      etAttrFrom="popular-groups"
    />
  ),
  productsWithTeamHeader: (
    <SectionTitle
      mfKey="page.group_landing.team_listing"
      link={{ mfKey: SEE_ALL, onPress: () => store.dispatch(push(PAGE_NAMES.TEAM_LISTING_FEED_PAGE)) }}
    >
      <IconButton
        source={iconQuestion}
        mfKeyLabel="interface.group.about_teams"
        onPress={() => store.dispatch(showTeamListingTutorial())}
      />
    </SectionTitle>
  ),
  productsWithTeam: <TeamListingStrip />,
  myGroupsHeader: <MyGroupsHeader />,
  myGroupsEmpty: <MyGroupsEmpty />,
  myGroupsToCome: <MyGroupsToCome />,
  buildHeader: (
    <View style={{ marginTop: space.l, backgroundColor: color.surface }}>
      <WaysToBuild shareVia="build_tab_in_group_list" />
    </View>
  ),
  buildSectionInviteHeader: <ListSectionHeader mfKey="page.item_feed.build.label.invite_friends" />,
  buildSectionNearbyUsersHeader: <ListSectionHeader mfKey="page.item_feed.build.label.nearby_users" />,
}

const renderRow: ListRenderItem<LandingRow> = ({ item: row }) => {
  switch (row.type) {
    case 'myGroup':
      return <GroupListItem groupTypedId={row.key} />
    case 'kindHeader':
      return <KindHeader kind={row.kind} />
    case 'kindList':
      return (
        <GroupStrip
          list={row.kind}
          mfKeyEmpty={`page.group_landing.no_${row.kind}_groups`}
          etAttrFrom={`${row.kind}-groups`}
        />
      )
    case 'buildSectionInvite':
      return <InviteContactRow e164={row.key} etAttrVia={VIA} />
    case 'buildSectionNearbyUsers':
      return <NearbyUserRow {...row.user} etFollowActionAttributeVia="nearby-users" etFollowAttrVia={VIA} />
    default:
      return FIXED_ROWS[row.type]
  }
}

/** The strip of a kind appears only once there is a group for it, so it cannot ask for the first one itself. */
function refreshKinds() {
  for (const kind of STRIP_KINDS) fetchGroupsAround(kind, true)
}

/** Groups to found, to discover and my own; below them the ways to more friends. */
export function GroupLandingList({ isMineFirst = false }) {
  const rows = useSelector((state: RootState) => getLandingRows(state, isMineFirst))
  const showsContacts = useSelector(mayMatchContacts)
  const isLocated = useSelector((state: RootState) => Boolean(getBrowsingLocation(state)))
  const [isPulled, setIsPulled] = useState(false)
  const offset = useRef(0)

  useEffect(() => {
    if (isLocated) refreshKinds()
  }, [isLocated])
  useEffect(() => {
    if (showsContacts) inBackground(() => store.dispatch(fetchBuildTabInviteList()))
  }, [showsContacts])
  useFreshNearbyUsers(!showsContacts)

  function onListRefresh() {
    setIsPulled(true)
    fetchGroupsAround('popular', true)
    refreshKinds()
    inBackground(() => store.dispatch(fetchJoinedGroups({ refresh: true })).finally(() => setIsPulled(false)))
    store.dispatch(markOneStale(TEAM_LISTINGS))
  }

  return (
    <FlatList
      data={rows}
      renderItem={renderRow}
      initialNumToRender={ROWS_OF_STRIPS}
      windowSize={5}
      removeClippedSubviews={false}
      refreshControl={
        <PullToRefresh refreshing={isPulled} isAtTop={() => offset.current <= 0} onRefresh={onListRefresh} />
      }
      ListFooterComponent={showsContacts ? null : NearbyUsersEnd}
      onScroll={({ nativeEvent }) => {
        offset.current = nativeEvent.contentOffset.y
      }}
    />
  )
}
