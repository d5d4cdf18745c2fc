import { Component } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { requireAuth } from '../../account/gates/authGate'
import { markOneStale } from '../../feeds/lists/productListAction'
import { ProductList, type SectionFacts } from '../../feeds/ProductList'
import { MFText } from '../../i18n/MFText'
import pictureHouses from '../../img/generated/img_group_detail_background.png'
import pictureLocked from '../../img/generated/img_group_private.png'
import pictureNoResults from '../../img/generated/img_state_no_results.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { alertAction } from '../../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMyTypedId } from '../../store/currentUser'
import { delayedCall } from '../../store/delayedCall'
import { getEntity } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { FEED_TYPE_GROUP } from '../../store/vocabulary/feedTypes'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { BottomButton } from '../../ui/buttons/BottomButton'
import { SearchBar } from '../../ui/forms/SearchBar'
import { OverBar } from '../../ui/pages/OverBar'
import { Page } from '../../ui/pages/Page'
import { Icon } from '../../ui/pictures/Icon'
import { EmptyState } from '../../ui/states/EmptyState'
import { FailedState } from '../../ui/states/FailedState'
import { color, space, typography } from '../../ui/theme'
import { whileBusy } from '../../ui/whileBusy'
import { BusyCover } from '../BusyCover'
import { GroupToolbar } from '../GroupToolbar'
import { openInvitePage } from '../openInvitePage'
import {
  checkIsGroupJoined,
  type Group,
  getIsKnownOutsider,
  getNumberOfMyProductListingsInGroup,
} from '../state/group'
import { groupsAction } from '../state/groupsAction'
import { GroupHeader, GroupHeaderBones, MyListingsRow } from './GroupHeader'

declare module '../../navigation/routes' {
  interface RouteParams {
    GroupDetailPage: { groupTypedId: TypedId<'group'>; fromGroupChat?: boolean; etAttrFrom?: string }
  }
}

const TYPING_PAUSE_MS = 1000

/** What a visitor wanted when they were asked to join. */
type Origin = 'chat' | 'info' | 'invite' | 'sell-in-group' | 'join'

const connector = connectTo(
  (state, { groupTypedId }: ScreenProps<'GroupDetailPage'>) => ({
    group: getEntity(state, 'group', groupTypedId),
    isJoined: checkIsGroupJoined(state, groupTypedId),
    isOutsider: getIsKnownOutsider(state, groupTypedId),
    myListingCount: getNumberOfMyProductListingsInGroup(state, groupTypedId),
    myTypedId: getMyTypedId(state),
  }),
  {
    groupsAction,
    alertAction,
    actions: { requireAuth, tagEvent, markOneStale, openInvitePage },
  },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'GroupDetailPage'>

interface State {
  /** How the look-up of the group's record and of my membership stands. */
  lookUp: 'running' | 'failed' | 'done'
  productInfo: { groupTypedId: TypedId<'group'>; searchKeyword?: string }
  isBusy: boolean
}

class GroupDetail extends Component<Props, State> {
  override state: State = {
    lookUp: 'running',
    productInfo: { groupTypedId: this.props.groupTypedId },
    isBusy: false,
  }
  private lookedUp?: Promise<void>

  private readonly search = delayedCall(TYPING_PAUSE_MS, (keyword: string) => {
    this.props.actions.tagEvent(TRACKING_EVENTS.EVENT_SEARCH_WITHIN_A_GROUP)
    this.setState({
      productInfo: { groupTypedId: this.props.groupTypedId, searchKeyword: keyword || undefined },
    })
  })

  override componentDidMount() {
    this.lookUp()
    this.props.actions.tagEvent(TRACKING_EVENTS.EVENT_VISITED_GROUP_DETAIL, { from: this.props.etAttrFrom })
  }

  override componentDidUpdate(before: Props) {
    if (this.props.myTypedId && this.props.myTypedId !== before.myTypedId) this.lookUp()
  }

  override componentWillUnmount() {
    this.search.cancel()
    // The store keeps the listings that were found for the keyword. The next visit begins without one, so it has to
    // fetch anew.
    if (this.state.productInfo.searchKeyword)
      this.props.actions.markOneStale({ feedType: FEED_TYPE_GROUP, instanceKey: this.props.groupTypedId })
  }

  /** Fetches the group and my membership, since a link brings only the group's id. */
  private lookUp = () => {
    const { groupTypedId, groupsAction } = this.props
    this.setState({ lookUp: 'running' })
    inBackground(() => groupsAction.queryCountOfListingsInGroup(groupTypedId))
    this.lookedUp = Promise.all([
      groupsAction.fetchGroup(groupTypedId),
      groupsAction.queryMyGroupTolvaneUserRecord(groupTypedId),
    ]).then(
      () => this.setState({ lookUp: 'done' }),
      () => this.setState({ lookUp: 'failed' }),
    )
  }

  private join(origin: Origin) {
    const { groupTypedId, groupsAction, actions } = this.props
    const request = () => {
      actions.tagEvent(TRACKING_EVENTS.EVENT_PRESSED_JOIN_GROUP_BUTTON)
      return groupsAction.joinGroup({ groupTypedId })
    }
    actions.requireAuth({ via: `groupdetail:${origin}` }, () =>
      whileBusy(this, 'isBusy', request, { mfKeyContent: 'page.group_detail.alert.fail_join_group' }),
    )
  }

  /** Whether it is still unknown if the person is a member. Until it is known, nobody is asked to join. */
  private get isStandingOpen() {
    const { isJoined, isOutsider } = this.props
    return !isJoined && !isOutsider && this.state.lookUp === 'running'
  }

  private forMembers = (origin: Origin, act: () => unknown) => async () => {
    if (this.isStandingOpen) {
      this.setState({ isBusy: true })
      await this.lookedUp
      await new Promise<void>((done) => this.setState({ isBusy: false }, done))
    }
    if (this.props.isJoined) return act()
    this.props.alertAction.two({
      mfKeyTitle: 'page.group_detail.alert.join_group.title',
      mfKeyContent: 'page.group_detail.alert.join_group.content',
      negative: { mfKey: 'page.group_detail.alert.join_group.later' },
      positive: { mfKey: 'page.group_detail.alert.join_group.join', callback: () => this.join(origin) },
    })
  }

  private onPressChat = this.forMembers('chat', () => {
    const { groupTypedId, fromGroupChat, groupsAction, navigationAction } = this.props
    if (fromGroupChat) return navigationAction.pop()
    const open = async () => {
      await groupsAction.fetchGroupTopic(groupTypedId)
      if (this.props.isScreenActive)
        navigationAction.push(PAGE_NAMES.GROUP_CHAT_PAGE, { groupTypedId, fromGroupDetail: true })
    }
    return whileBusy(this, 'isBusy', open, { mfKeyContent: 'page.group_detail.alert.fail_goto_chat' })
  })

  private onPressInfo = this.forMembers('info', () => {
    const { groupTypedId, navigationAction } = this.props
    navigationAction.presentModal(PAGE_NAMES.GROUP_INFO_PAGE, {
      groupTypedId,
      onLeftGroup: () => navigationAction.dismissModal(),
    })
  })

  private onPressInvite = this.forMembers('invite', () =>
    this.props.actions.openInvitePage(this.props.groupTypedId),
  )

  private onPressSellInGroup = this.forMembers('sell-in-group', () =>
    this.props.navigationAction.presentModal(PAGE_NAMES.GROUP_ADD_ITEMS_PAGE, {
      groupTypedId: this.props.groupTypedId,
    }),
  )

  private onPressMyListings = () =>
    this.props.navigationAction.push(PAGE_NAMES.GROUP_YOUR_SALE_POSTS_PAGE, {
      groupTypedId: this.props.groupTypedId,
    })

  private renderHeader = ({ section }: SectionFacts) => {
    const { group, myListingCount } = this.props
    if (section > 0 || !group) return null
    return (
      <View style={styles.header}>
        <GroupHeader group={group}>
          <GroupToolbar
            type={GroupToolbar.TYPE_DETAIL}
            onPressChat={this.onPressChat}
            onPressInfo={this.onPressInfo}
            onPressInvite={this.onPressInvite}
          />
          {myListingCount !== null && (
            <MyListingsRow count={myListingCount} onPress={this.onPressMyListings} />
          )}
        </GroupHeader>
      </View>
    )
  }

  private renderFooter = ({ section, endReached, overallEmpty }: SectionFacts) => {
    if (section === 0 || !endReached) return null
    if (overallEmpty && this.state.productInfo.searchKeyword)
      return <EmptyState picture={pictureNoResults} mfKeyText="interface.group.nothing_found" />
    if (this.props.isJoined && !overallEmpty) return null
    const mfKey = overallEmpty ? 'interface.group.no_listings' : 'page.group_detail.background.join_group'
    return (
      <View style={styles.footer}>
        <Icon source={pictureHouses} />
        <MFText mfKey={mfKey} style={styles.footerText} />
      </View>
    )
  }

  private renderListings(group: Group) {
    const { groupTypedId, isJoined, myListingCount, isScreenActive } = this.props
    const { productInfo } = this.state
    const joinBar = !isJoined && !this.isStandingOpen && (
      <BottomButton mfKey="page.group_detail.join_group.button" onPress={() => this.join('join')} />
    )
    return (
      <OverBar bar={joinBar}>
        <ProductList
          feedType={FEED_TYPE_GROUP}
          instanceKey={groupTypedId}
          cacheKey={productInfo.searchKeyword ? null : groupTypedId}
          productInfo={productInfo}
          navigationIsActive={isScreenActive}
          src={PAGE_NAMES.GROUP_DETAIL_PAGE}
          placeholderType="sell-in-group"
          shouldPrependPlaceHolder
          prependPlaceholderEvenEmpty={!productInfo.searchKeyword}
          shouldAppendPlaceHolder={false}
          shouldSaveScrollOffsetY={false}
          shouldHideBoostButton
          hideControlIfEmpty
          shareEventVia="group_products"
          extraData={`${group.updatedAt.getTime()} ${myListingCount} ${isJoined}`}
          renderSectionHeader={this.renderHeader}
          renderSectionFooter={this.renderFooter}
          onPressPlaceholderCell={this.onPressSellInGroup}
          onRefresh={this.lookUp}
        />
      </OverBar>
    )
  }

  /** Says why the group's listings do not show: they are loading, failed to load, are gone or are for members only. */
  private renderReason() {
    const { group } = this.props
    const { lookUp } = this.state
    if (lookUp === 'running') return <GroupHeaderBones />
    if (lookUp === 'failed') return <FailedState onRetry={this.lookUp} />
    if (!group || group.disabled) return <EmptyState mfKeyText="interface.group.gone" />
    return (
      <ScrollView contentContainerStyle={styles.grow}>
        <GroupHeader group={group} />
        <EmptyState
          picture={pictureLocked}
          mfKeyTitle="interface.group.private.title"
          mfKeyText="interface.group.private.text"
          style={styles.locked}
        />
      </ScrollView>
    )
  }

  override render() {
    const { group, isJoined } = this.props
    const isOpen = group && !group.disabled && (isJoined || group.is_public)
    const field = (
      <SearchBar
        mfKeyPlaceholder="page.group_detail.search_button"
        mfKeyTextInputPlaceholder="page.group_detail.search_button"
        style={styles.field}
        onChangeText={this.search}
      />
    )
    return (
      <BusyCover isBusy={this.state.isBusy}>
        <Page center={isOpen ? field : undefined}>
          {isOpen ? this.renderListings(group) : this.renderReason()}
        </Page>
      </BusyCover>
    )
  }
}

/** Another group is another page: a link may put one in the place of the other. */
export const GroupDetailPage = connector((props: Props) => (
  <GroupDetail key={props.groupTypedId} {...props} />
))

const styles = StyleSheet.create({
  grow: { flexGrow: 1 },
  field: { flex: 1, marginLeft: space.xs, marginRight: space.m },
  header: { marginBottom: space.xs },
  locked: { backgroundColor: color.ground },
  footer: { alignItems: 'center', gap: space.s, padding: space.xl },
  footerText: { ...typography.small, fontWeight: 'bold', textAlign: 'center' },
})
