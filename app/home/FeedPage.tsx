import { Component } from 'react'
import { deviceInfo } from '../../device/phone/platform'
import { runAfterInteractions } from '../../device/screen/interactions'
import { ProfilePicNavBarButton } from '../account/me/ProfilePicNavBarButton'
import iconSaved from '../img/generated/ic_nav_saved.png'
import type { ScreenProps } from '../navigation/screenProps'
import { searchAction } from '../search/searchAction'
import { trendingSearchAction } from '../search/trendingSearchAction'
import { showSharePanel } from '../sharing/SharePanel'
import { shareAction } from '../sharing/shareAction'
import { getLastKnownGeolocation } from '../store/appLevel/geolocation'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMyTypedId, isLoggedIn } from '../store/currentUser'
import { inBackground } from '../store/inBackground'
import { tagEvent, tagScreen } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS, TRACKING_SCREENS } from '../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { IconButton } from '../ui/buttons/IconButton'
import { InviteNavBarButton, SearchBarButton } from '../ui/pages/NavBarButton'
import { navBarMetrics } from '../ui/pages/navBarMetrics'
import { Page } from '../ui/pages/Page'
import { FeedLandingPage } from './FeedLandingPage'

declare module '../navigation/routes' {
  interface RouteParams {
    FeedPage: { showShareViewInitially?: boolean }
  }
}

const connector = connectTo(
  (state) => ({
    loggedIn: isLoggedIn(state),
    myTypedId: getMyTypedId(state),
    isLocated: getLastKnownGeolocation(state) !== null,
  }),
  {
    searchAction,
    trendingSearchAction,
    shareAction,
    actions: { tagEvent, tagScreen },
  },
)

class BuyTab extends Component<ConnectedProps<typeof connector> & ScreenProps<'FeedPage'>> {
  private hasFetchedTrends = false

  override componentDidMount() {
    void runAfterInteractions(() => {
      inBackground(this.props.trendingSearchAction.fetchCachedTrendingSearches)
      this.fetchTrendsOnce()
    })
    this.props.actions.tagScreen(TRACKING_SCREENS.SCREEN_FEED)
    if (this.props.showShareViewInitially)
      showSharePanel({
        onShare: (channel) => this.props.shareAction.shareTolvaneWithLink(channel, 'invite_user'),
      })
  }

  override componentDidUpdate() {
    this.fetchTrendsOnce()
  }

  /** Fetches the trending searches, so that the search tab has them when it is first opened. */
  private fetchTrendsOnce() {
    if (this.hasFetchedTrends || !this.props.isLocated) return
    this.hasFetchedTrends = true
    this.props.trendingSearchAction.fetchTrendingSearches(true)
  }

  private onSearch = () => {
    this.props.searchAction.open()
    this.props.actions.tagEvent(TRACKING_EVENTS.EVENT_TRIGGERED_SEARCH)
  }

  private onInvite = () => this.props.navigationAction.push(PAGE_NAMES.BUILD_TAB_PAGE)

  private onSaved = () =>
    this.props.navigationAction.push(PAGE_NAMES.LIKES_PRODUCT_LIST_PAGE, {
      tolvaneUserTypedId: this.props.myTypedId,
    })

  override render() {
    const { loggedIn } = this.props
    const myPicture = (
      <ProfilePicNavBarButton via="feedpage:myprofile" height={navBarMetrics.searchBarHeight} />
    )
    return (
      <Page
        mfKeyTitle="tab.buy"
        left={deviceInfo.isIOS && loggedIn ? myPicture : undefined}
        center={
          <SearchBarButton mfKey="page.item_feed.label.what_are_you_looking_for" onPress={this.onSearch} />
        }
        right={
          <>
            <InviteNavBarButton onPress={this.onInvite} />
            <IconButton source={iconSaved} mfKeyLabel="page.my_liked_items.title" onPress={this.onSaved} />
          </>
        }
      >
        <FeedLandingPage />
      </Page>
    )
  }
}

/** The root of the Buy tab. */
export const FeedPage = connector(BuyTab)
