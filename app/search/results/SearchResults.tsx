import { Component, createRef } from 'react'
import { typed } from '../../../contract/values'
import { Keyboard } from '../../../device/screen/keyboard'
import { renderGenericHeader } from '../../feeds/feedFooters'
import { getFetchState } from '../../feeds/lists/productListState'
import { ProductList, type ProductListHandle, type SectionFacts } from '../../feeds/ProductList'
import type { PickedLocation } from '../../feeds/place/LocationPicker'
import { navigationAction } from '../../navigation/navigationAction'
import { executePushNotificationPermissionFlow } from '../../prompts/pushPermissionFlow'
import { alertAction } from '../../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMyTypelessId } from '../../store/currentUser'
import { type DelayedCall, delayedCall } from '../../store/delayedCall'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { FEED_TYPE_SEARCH } from '../../store/vocabulary/feedTypes'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { searchAlertAction } from '../alerts/searchAlertAction'
import { getSearchPlace, keywordOf, searchKeyOf } from '../search'
import { searchAction } from '../searchAction'
import { AlertOffer } from './AlertOffer'
import { FilterTagBar } from './FilterTagBar'
import type { Filters, FilterType } from './SearchProductFilterPage'

const AUTO_REGISTER_DELAY_MS = 2000

interface OwnProps {
  isScreenActive: boolean
  /** Typeless: the saved alert whose search this begins with. */
  openedAlertId: string | null
  /** Runs before each registration that nobody asked for. */
  onAutoRegister(): void
}

const connector = connectTo(
  (state) => {
    const { productInfo } = state.search
    // Each search is a list of its own, so that no answer, however late, and no failure shows under another.
    const instanceKey = `${getMyTypelessId(state)} ${searchKeyOf(productInfo)}`
    return {
      productInfo,
      instanceKey,
      refreshedAt: getFetchState(state, { feedType: FEED_TYPE_SEARCH, instanceKey })?.refreshedAt,
      currencyCode: state.app.currencyCode,
      unit: state.app.distanceUnit,
      ...getSearchPlace(state),
    }
  },
  { alertAction, navigationAction, searchAction, searchAlertAction, actions: { tagEvent } },
)

type Props = OwnProps & ConnectedProps<typeof connector>

interface State {
  /** The alert that belongs to the results of one search. */
  lastSearchAlert: { id: string; instanceKey: string } | null
  isRegisteringSearchAlert: boolean
}

function initialStateOf({ openedAlertId: id, instanceKey }: Props): State {
  return { lastSearchAlert: id ? { id, instanceKey } : null, isRegisteringSearchAlert: false }
}

class Results extends Component<Props, State> {
  override state = initialStateOf(this.props)

  private readonly list = createRef<ProductListHandle>()

  private get lastSearchAlertId() {
    const { lastSearchAlert } = this.state
    return lastSearchAlert?.instanceKey === this.props.instanceKey ? lastSearchAlert.id : null
  }

  /** The alert that nobody has asked for. It changes with its search, so that one "No thanks" ends it. */
  private ownAlert: { id: string; keyword: string } | null = null

  private readonly autoRegister: DelayedCall<[]> = delayedCall(AUTO_REGISTER_DELAY_MS, () => {
    const { productInfo } = this.props
    if (productInfo.isFromLink || !keywordOf(productInfo).trim()) return
    // The alert that is being made may be the one to change, so this waits for its id.
    if (this.state.isRegisteringSearchAlert) return this.autoRegister()
    this.props.onAutoRegister()
    inBackground(() => this.register({ isAskedFor: false }))
  })

  override componentDidUpdate(before: Props) {
    if (this.props.instanceKey !== before.instanceKey) this.autoRegister.cancel()
    else if (this.props.refreshedAt && this.props.refreshedAt !== before.refreshedAt) {
      this.autoRegister()
      this.list.current?.focusFirst()
    }
  }

  override componentWillUnmount() {
    this.autoRegister.cancel()
  }

  private async register({ isAskedFor }: { isAskedFor: boolean }) {
    const { productInfo, instanceKey, searchAlertAction } = this.props
    const keyword = keywordOf(productInfo).trim()
    const moves = this.ownAlert?.keyword === keyword ? this.ownAlert.id : undefined
    this.setState({ isRegisteringSearchAlert: true })
    const alert = await searchAlertAction
      .performRegisterSearchAlert(productInfo, moves)
      .finally(() => this.setState({ isRegisteringSearchAlert: false }))
    // An alert that the person had before stays as it is.
    const isOwn = !isAskedFor && (alert.isNew || alert.id === moves)
    this.ownAlert = isOwn ? { id: alert.id, keyword } : null
    this.setState({ lastSearchAlert: { id: alert.id, instanceKey } })
    searchAlertAction.showLoginDelayed(Keyboard.dismiss)
  }

  private onRegister = async () => {
    if (this.state.isRegisteringSearchAlert) return
    this.autoRegister.cancel()
    void executePushNotificationPermissionFlow({ mustShowOnce: true })
    await this.register({ isAskedFor: true })
    this.props.alertAction.ok({
      mfKeyTitle: 'page.search_item.alert.title.register_alert',
      mfKeyContent: 'page.search_item.alert.content.register_alert',
    })
  }

  private onNoThanks = async () => {
    const id = this.lastSearchAlertId
    if (!id || this.state.isRegisteringSearchAlert) return
    this.autoRegister.cancel()
    this.setState({ isRegisteringSearchAlert: true })
    await this.props.searchAlertAction
      .removeSearchAlert({ searchAlertTypedId: typed('search_alert', id), etEventPayload: { via: 'search' } })
      .finally(() => this.setState({ isRegisteringSearchAlert: false }))
    this.setState({ lastSearchAlert: null })
  }

  private onPressFilter = (filterType?: FilterType) => {
    const { actions, navigationAction, searchAction, currencyCode } = this.props
    actions.tagEvent(TRACKING_EVENTS.EVENT_TAPPED_ADD_FILTER)
    navigationAction.push(PAGE_NAMES.SEARCH_PRODUCT_FILTER_PAGE, {
      filterType,
      currencyCode,
      onApply: ({ selectedCategoryKeys, minPrice, maxPrice }: Filters) =>
        searchAction.search({ categoryKeys: selectedCategoryKeys, startPrice: minPrice, endPrice: maxPrice }),
    })
  }

  private onPressLocation = () => {
    const { navigationAction, searchAction, location, radius } = this.props
    navigationAction.presentModal(PAGE_NAMES.SET_LOCATION_PAGE, {
      initialLocation: location,
      initialSelectedRadiusInMeter: radius,
      onPressSetBrowsingLocationButton({ location, radiusInMeter }: PickedLocation) {
        navigationAction.dismissModal()
        searchAction.search({ location, radius: radiusInMeter })
      },
    })
  }

  private renderFooter({ section, endReached, isRefreshing, overallEmpty }: SectionFacts) {
    if (section !== 1 || !endReached || isRefreshing) return null
    return (
      <AlertOffer
        isEmpty={overallEmpty}
        hasAlert={this.lastSearchAlertId !== null}
        isRegistering={this.state.isRegisteringSearchAlert}
        onRegister={this.onRegister}
        onNoThanks={this.onNoThanks}
      />
    )
  }

  override render() {
    const { productInfo, searchAction, isLimited, location, radius } = this.props
    return (
      <>
        <FilterTagBar
          criteria={productInfo}
          limit={isLimited && location ? { location, radius } : null}
          unit={this.props.unit}
          currencyCode={this.props.currencyCode}
          onPressFilter={this.onPressFilter}
          onPressLocation={this.onPressLocation}
          onClearPrices={searchAction.clearPrices}
          onClearPlace={searchAction.clearPlace}
          onDeselectCategory={(categoryKey) => searchAction.deselectCategory({ categoryKey })}
        />
        <ProductList
          listRef={this.list}
          feedType={FEED_TYPE_SEARCH}
          instanceKey={this.props.instanceKey}
          productInfo={productInfo}
          src={PAGE_NAMES.SEARCH_PRODUCT_PAGE}
          shareEventVia="search"
          etFrom="search page"
          navigationIsActive={this.props.isScreenActive}
          shouldAppendPlaceHolder={false}
          shouldSaveScrollOffsetY={false}
          renderSectionHeader={renderGenericHeader}
          // A new function each time, so that the list draws the footer anew whenever this draws.
          renderSectionFooter={(facts) => this.renderFooter(facts)}
        />
      </>
    )
  }
}

/** What the current search finds. A search with a keyword becomes an alert by itself, unless a link brought it. */
export const SearchResults = connector(Results)
