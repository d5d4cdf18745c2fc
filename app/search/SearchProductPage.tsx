import { Component, createRef } from 'react'
import { PixelRatio, StyleSheet } from 'react-native'
import { toLatLng } from '../../contract/values'
import type { Subscription } from '../../device/core/emitter'
import { runAfterInteractions } from '../../device/screen/interactions'
import { Keyboard } from '../../device/screen/keyboard'
import { useIsKeyboardShown } from '../../device/screen/screen'
import { resetSortOrder } from '../feeds/lists/productListAction'
import iconSaved from '../img/generated/ic_nav_saved.png'
import type { ScreenProps } from '../navigation/screenProps'
import { executePushNotificationPermissionFlow } from '../prompts/pushPermissionFlow'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMyTypedId } from '../store/currentUser'
import { delayedCall } from '../store/delayedCall'
import { eventBus } from '../store/eventBus'
import { ACTION_TAB_SEARCH_PRESS } from '../store/eventNames'
import { FEED_TYPE_SEARCH } from '../store/vocabulary/feedTypes'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { IconButton } from '../ui/buttons/IconButton'
import { SearchBar } from '../ui/forms/SearchBar'
import { BackButtonBlock } from '../ui/pages/BackButtonBlock'
import { NavBarTextButton } from '../ui/pages/NavBarButton'
import { Page } from '../ui/pages/Page'
import { ROOMY_WIDTH, space } from '../ui/theme'
import { AlertsAndTrends } from './AlertsAndTrends'
import type { AlertRow } from './alerts/alertRows'
import { SearchResults } from './results/SearchResults'
import { hasSubject, keywordOf, validateCurrentSearch } from './search'
import { searchAction } from './searchAction'

const TYPING_PAUSE_MS = 2000
const LONGEST_KEYWORD = 30
const PLACEHOLDER = 'page.search_item.label.what_are_you_looking_for'

const connector = connectTo(
  (state) => ({
    productInfo: state.search.productInfo,
    wasOpenedFromElsewhere: state.search.openedFrom !== null,
    userTypedId: getMyTypedId(state),
    roomForType: state.device.width / PixelRatio.getFontScale(),
  }),
  { searchAction, actions: { resetSortOrder } },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'SearchProductPage'>

interface State {
  /** What stands in the field; it reaches the search after a pause. */
  searchKeyword: string
  openedAlertId: string | null
}

class SearchTab extends Component<Props & { keyboardShown: boolean }, State> {
  override state: State = { searchKeyword: keywordOf(this.props.productInfo), openedAlertId: null }
  private readonly searchBar = createRef<SearchBar>()
  private subscription?: Subscription
  private hasAskedForPush = false

  private readonly searchLater = delayedCall(TYPING_PAUSE_MS, (keyword: string) =>
    this.props.searchAction.search({ searchKeyword: keyword, etAttrs: { keyword, via: 'search' } }),
  )

  override componentDidMount() {
    this.props.actions.resetSortOrder({ feedType: FEED_TYPE_SEARCH })
    this.subscription = eventBus.addListener(ACTION_TAB_SEARCH_PRESS, this.onCancel)
    this.inviteTyping()
  }

  override componentDidUpdate(before: Props) {
    const { productInfo, isScreenActive } = this.props
    const searchKeyword = keywordOf(productInfo)
    if (searchKeyword && searchKeyword !== keywordOf(before.productInfo)) this.setState({ searchKeyword })
    // The results have taken the alert over. It must not pass to those of a later search.
    if (this.state.openedAlertId && validateCurrentSearch(productInfo)) this.setState({ openedAlertId: null })
    if (isScreenActive && !before.isScreenActive) this.inviteTyping()
  }

  override componentWillUnmount() {
    this.searchLater.cancel()
    this.subscription?.remove()
  }

  private inviteTyping() {
    void runAfterInteractions(() => {
      if (this.props.isScreenActive && !hasSubject(this.props.productInfo)) this.searchBar.current?.focus()
    })
  }

  private onChangeText = (searchKeyword: string) => {
    this.setState({ searchKeyword })
    this.searchLater(searchKeyword)
  }

  private onSubmit = () => {
    if (!this.state.searchKeyword) return
    Keyboard.dismiss()
    this.searchLater.flush()
  }

  /** Puts a text into the field, in place of what was being typed. */
  private putInField(searchKeyword: string) {
    Keyboard.dismiss()
    this.searchLater.cancel()
    this.setState({ searchKeyword })
  }

  private onCancel = () => {
    this.putInField('')
    this.props.searchAction.clear()
  }

  private onBack = () => {
    this.putInField('')
    this.props.searchAction.leave()
  }

  private onOpenAlert = ({ alert, categories }: AlertRow) => {
    const keyword = alert.search_keyword
    this.putInField(keyword)
    this.setState({ openedAlertId: alert._id }, () =>
      this.props.searchAction.search({
        searchKeyword: keyword,
        categoryKeys: categories.map(({ key }) => key),
        startPrice: alert.min_price,
        endPrice: alert.max_price,
        location: alert.geo_location && toLatLng(alert.geo_location),
        radius: alert.geo_distance,
        etAttrs: { keyword, via: 'search_alert' },
      }),
    )
  }

  private onOpenTrend = (keyword: string) => {
    this.putInField(keyword)
    this.props.searchAction.search({
      searchKeyword: keyword,
      etAttrs: { keyword, via: 'trending_search' },
      options: { clear: true },
    })
  }

  private onAutoRegister = () => {
    if (this.hasAskedForPush) return
    this.hasAskedForPush = true
    void executePushNotificationPermissionFlow({ periodicKey: 'search-product-page' })
  }

  private onSaved = () =>
    this.props.navigationAction.push(PAGE_NAMES.LIKES_PRODUCT_LIST_PAGE, {
      tolvaneUserTypedId: this.props.userTypedId,
    })

  override render() {
    const { productInfo, keyboardShown, isScreenActive, wasOpenedFromElsewhere, roomForType } = this.props
    const isActive = validateCurrentSearch(productInfo)
    const hasWayBack = wasOpenedFromElsewhere || isActive || this.state.searchKeyword !== ''
    const canCancel = keyboardShown || isActive || productInfo.radius !== undefined
    return (
      <Page
        mfKeyTitle="tab.search"
        center={
          <SearchBar
            ref={this.searchBar}
            mfKeyPlaceholder={PLACEHOLDER}
            mfKeyTextInputPlaceholder={PLACEHOLDER}
            value={this.state.searchKeyword}
            maxLength={LONGEST_KEYWORD}
            style={styles.bar}
            onChangeText={this.onChangeText}
            onSubmit={this.onSubmit}
          />
        }
        right={
          <>
            {canCancel && <NavBarTextButton mfKey="verb.cancel" onPress={this.onCancel} />}
            {!(canCancel && roomForType < ROOMY_WIDTH) && (
              <IconButton source={iconSaved} mfKeyLabel="page.my_liked_items.title" onPress={this.onSaved} />
            )}
          </>
        }
      >
        {hasWayBack && <BackButtonBlock isWayBack onPress={this.onBack} />}
        {isActive ? (
          <SearchResults
            isScreenActive={isScreenActive}
            openedAlertId={this.state.openedAlertId}
            onAutoRegister={this.onAutoRegister}
          />
        ) : (
          <AlertsAndTrends onOpenAlert={this.onOpenAlert} onOpenTrend={this.onOpenTrend} />
        )}
      </Page>
    )
  }
}

/** The root of the search tab. It starts over for another person, who must not find what the last one typed. */
export const SearchProductPage = connector((props: Props) => (
  <SearchTab key={props.userTypedId} {...props} keyboardShown={useIsKeyboardShown()} />
))

const styles = StyleSheet.create({ bar: { flex: 1, marginHorizontal: space.xs } })
