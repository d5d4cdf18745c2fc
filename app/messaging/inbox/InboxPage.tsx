import { Component, createRef } from 'react'
import { type FlatList, StyleSheet } from 'react-native'
import type { ChatFeedFilter } from '../../../contract/wire/channels'
import type { Subscription } from '../../../device/core/emitter'
import { KeyUnreadMessageCount, TolvaneKeyValueStoreModule } from '../../../device/notifications/unreadCount'
import { deviceInfo } from '../../../device/phone/platform'
import { getServerTimeInMillis } from '../../data/functions/appFunctions'
import {
  type ChatFeedItem,
  getDetailedUnreadCount,
  getFilterTypeKey,
  getFilterTypeKeys,
  getIsProvisional,
} from '../../deal/inbox/chatFeed'
import { selectChatFeedFilterIndex } from '../../deal/inbox/chatFeedAction'
import { MFText } from '../../i18n/MFText'
import iconArchive from '../../img/generated/ic_inbox_archive.png'
import iconSettings from '../../img/generated/ic_inbox_settings.png'
import iconNext from '../../img/generated/icon_chevron_right.png'
import noChats from '../../img/generated/img_no_chats.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { InviteFriendsWidget } from '../../people/contacts/InviteFriendsWidget'
import { type AsyncThunk, action } from '../../store/action'
import { ActionTypes } from '../../store/actionTypes'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMyTypedId, isLoggedIn } from '../../store/currentUser'
import { eventBus } from '../../store/eventBus'
import { ACTION_TAB_CHAT_PRESS } from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { tagScreen } from '../../store/tracking/trackEventAction'
import { TRACKING_SCREENS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { IconButton } from '../../ui/buttons/IconButton'
import { InviteNavBarButton } from '../../ui/pages/NavBarButton'
import { Page } from '../../ui/pages/Page'
import { TabStrip } from '../../ui/pages/TabStrip'
import { Icon } from '../../ui/pictures/Icon'
import { EmptyState } from '../../ui/states/EmptyState'
import { Touchable } from '../../ui/Touchable'
import { color, listRow, typography } from '../../ui/theme'
import { PersonTitle } from '../PersonTitle'
import { InboxList } from './InboxList'
import { MyListingsStrip } from './MyListingsStrip'

const CLOCK_INTERVAL_MS = 60_000

const updateServerTime = (): AsyncThunk => async (dispatch) => {
  const serverTimeInMillis = await dispatch(getServerTimeInMillis())
  dispatch(action(ActionTypes.INBOX_PAGE_UPDATE_SERVER_TIME, { serverTimeInMillis }))
}

const connector = connectTo(
  (state) => {
    const { provisional, countSinceLastActive } = getDetailedUnreadCount(state)
    return {
      filterType: getFilterTypeKey(state),
      myAccountTypedId: isLoggedIn(state) ? getMyTypedId(state) : null,
      hasNews: !provisional && countSinceLastActive > 0 && !state.chatFeed.manuallySelectedTabOnce,
      isActiveTabLoaded: !getIsProvisional(state, 'active', 'active'),
    }
  },
  { actions: { selectChatFeedFilterIndex, tagScreen, updateServerTime } },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'InboxPage'>

class Inbox extends Component<Props> {
  private readonly scroller = createRef<FlatList<ChatFeedItem>>()
  private tabPresses?: Subscription
  private clock?: ReturnType<typeof setInterval>
  private hasTurnedToNews = false

  override componentDidMount() {
    this.tabPresses = eventBus.addListener(ACTION_TAB_CHAT_PRESS, () =>
      this.scroller.current?.scrollToOffset({ offset: 0 }),
    )
    const tick = () => inBackground(this.props.actions.updateServerTime)
    tick()
    this.clock = setInterval(tick, CLOCK_INTERVAL_MS)
    if (this.props.isScreenActive) this.onFocus()
    this.turnToNews()
  }

  override componentDidUpdate(before: Props) {
    if (this.props.isScreenActive && !before.isScreenActive) this.onFocus()
    this.turnToNews()
  }

  override componentWillUnmount() {
    this.tabPresses?.remove()
    clearInterval(this.clock)
  }

  private onFocus() {
    inBackground(() => TolvaneKeyValueStoreModule.setNonnegativeInt(KeyUnreadMessageCount, 0))
    this.props.actions.tagScreen(TRACKING_SCREENS.SCREEN_CHATS_CONVERSATION_LIST)
  }

  /** Turns once to the tab with news. It waits for that tab's rows, or those on show would vanish under a finger. */
  private turnToNews() {
    if (!this.props.hasNews || !this.props.isActiveTabLoaded || this.hasTurnedToNews) return
    this.hasTurnedToNews = true
    this.selectTab('active', false)
  }

  private selectTab = (tab: ChatFeedFilter, isManual = true) => {
    const filterTypeIndex = getFilterTypeKeys().indexOf(tab)
    inBackground(() =>
      this.props.actions.selectChatFeedFilterIndex({ chatFeedStatus: 'active', filterTypeIndex, isManual }),
    )
  }

  private opener = (page: 'BUILD_TAB_PAGE' | 'SETTINGS_PAGE' | 'ARCHIVED_CHAT_FEED_LIST_PAGE') => () =>
    this.props.navigationAction.push(PAGE_NAMES[page])

  private renderHeader() {
    return (
      <>
        <MyListingsStrip />
        <TabStrip
          tabs={getFilterTypeKeys()}
          selected={this.props.filterType}
          labelOf={(tab) => `page.inbox.tab.${tab}`}
          onSelect={this.selectTab}
        />
      </>
    )
  }

  private renderFooter() {
    return (
      <>
        <Touchable
          hasText
          feedback="highlight"
          style={styles.archive}
          onPress={this.opener('ARCHIVED_CHAT_FEED_LIST_PAGE')}
        >
          <Icon source={iconArchive} tintColor={color.textMuted} style={styles.archiveIcon} />
          <MFText mfKey="page.archivedchats.title" style={styles.archiveText} />
          <Icon source={iconNext} />
        </Touchable>
        <InviteFriendsWidget etAttributeVia="chat list" />
      </>
    )
  }

  override render() {
    const { filterType, myAccountTypedId, isScreenActive } = this.props
    const { isIOS } = deviceInfo
    return (
      <Page
        mfKeyTitle="page.inbox.title"
        left={isIOS ? <InviteNavBarButton onPress={this.opener('BUILD_TAB_PAGE')} /> : undefined}
        center={
          isIOS && myAccountTypedId ? (
            <PersonTitle tolvaneUserTypedId={myAccountTypedId} via="inbox_navbar" />
          ) : undefined
        }
        right={
          <IconButton
            source={iconSettings}
            mfKeyLabel="page.settings.title"
            onPress={this.opener('SETTINGS_PAGE')}
          />
        }
      >
        <InboxList
          filterType={filterType}
          isScreenActive={isScreenActive}
          header={this.renderHeader()}
          footer={this.renderFooter()}
          empty={<EmptyState picture={noChats} mfKeyText="page.inbox.label.empty_chat_list" />}
          scrollerRef={this.scroller}
        />
      </Page>
    )
  }
}

export const InboxPage = connector(Inbox)

const styles = StyleSheet.create({
  archive: { ...listRow, minHeight: 56 },
  // Under the middle of the rows' pictures.
  archiveIcon: { marginHorizontal: 19 },
  archiveText: { ...typography.body, flex: 1 },
})
