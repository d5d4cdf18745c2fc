import { createRef, PureComponent, type ReactNode, type Ref } from 'react'
import { StyleSheet, View, type ViewProps } from 'react-native'
import type { RecordOf } from '../../contract/records'
import type { TypedId } from '../../contract/values'
import { walkingTimeToDistance } from '../i18n/walkingTime'
import { type ProductSharePanelProps, showProductSharePanel } from '../promotion/ProductSharePanel'
import { getLastKnownGeolocation } from '../store/appLevel/geolocation'
import { type ConnectedProps, connectTo } from '../store/connect'
import { store } from '../store/currentStore'
import { getMyTypelessId } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { eventBus } from '../store/eventBus'
import { ACTION_NEW_LOCATION_REQUESTED } from '../store/eventNames'
import { trackEventAction } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { GEOLOCATION_MAX_AGE, GEOLOCATION_REQUIRE_LEVEL_DEVICE } from '../store/vocabulary/geoConstants'
import { PAGE_NAMES, type RouteName } from '../store/vocabulary/routeNames'
import { SORTING_NEAREST } from '../store/vocabulary/sortOrders'
import { FailedState } from '../ui/states/FailedState'
import { LoadingIndicator } from '../ui/states/LoadingIndicator'
import { RetryRow } from '../ui/states/RetryRow'
import { color, space } from '../ui/theme'
import { cellAction, type TapDetails } from './cellAction'
import type { PlaceholderType } from './grid/specialCells'
import {
  type ScrollEvent,
  TLNProductList,
  TLNProductListFooter,
  TLNProductListHeader,
} from './grid/TLNProductList'
import type { FeedInstance, ListFilter, PageRequest } from './lists/feedSettings'
import {
  getColumnCount,
  mayFetch,
  pageSizeAfter,
  type Reload,
  reloadAtMount,
  reloadFor,
} from './lists/listRules'
import { productListAction } from './lists/productListAction'
import {
  countItems,
  DUMMY_FETCH_STATE,
  getEndReachedOfSection,
  getOverallEndReached,
  hasNoItems,
  type IndexPath,
} from './lists/productListFetchState'
import {
  getFetchState,
  getSelectedCategoryKeysForFeed,
  getShownGeoRadiusType,
  getSortOrderForFeed,
} from './lists/productListState'
import { ProductListControlBar } from './ProductListControlBar'

const CELL_SPACING = 3.5
const SCREENS_AHEAD = 3

type Product = RecordOf<'product'>

/** What a host knows of a section when it draws its header or footer. */
export interface SectionFacts {
  section: number
  currentSection: number
  productTypedIds: readonly TypedId<'product'>[]
  isRefreshing: boolean
  isFetching: boolean
  fetched: boolean
  endReached: boolean
  /** Whether the section was fetched and has no listing. */
  empty: boolean
  overallEmpty: boolean
}

export interface ProductListHandle {
  reload(options?: { refreshNoMatterWhat?: boolean }): void
  scrollTo(to: { x?: number; y?: number; animated?: boolean }): void
  /** Puts the focus on the first cell, for somebody at a computer who has just asked for these listings. */
  focusFirst(): void
}

type ShareOptions = Pick<ProductSharePanelProps, 'shareEventVia' | 'excludeShareChannels' | 'onShareProduct'>

export interface ProductListProps extends FeedInstance, ShareOptions {
  /** Without it, the first page is not kept on the device. */
  cacheKey?: string | null
  productInfo?: ListFilter
  /** The host screen is the one on show. */
  navigationIsActive: boolean
  /** The host screen's route. */
  src: RouteName
  etFrom?: string
  canFetchProducts?: boolean
  /** A fixed page size, and the number of listings at which paging stops. */
  limit?: number
  maxLimit?: number
  /** One scrolling row. Fixed for the life of the list. */
  horizontal?: boolean
  /** Hide the control bar: always, or while the list is empty. */
  hideSortButton?: boolean
  hideControlIfEmpty?: boolean
  /** The control bar never rises above this offset. */
  stickyHeaderHeight?: number
  placeholderType?: PlaceholderType
  shouldPrependPlaceHolder?: boolean
  /** On unless switched off. */
  shouldAppendPlaceHolder?: boolean
  prependPlaceholderEvenEmpty?: boolean
  appendPlaceholderEvenEmpty?: boolean
  productListContentContainerPaddingBottom?: number
  refreshingDisabled?: boolean
  shouldHideBoostButton?: boolean
  /** On unless switched off. */
  shouldSaveScrollOffsetY?: boolean
  hasHorizontalScrollInHeader?: boolean
  /** Headers and footers are drawn again when this changes. */
  extraData?: unknown
  listRef?: Ref<ProductListHandle>
  renderSectionHeader?(facts: SectionFacts): ReactNode
  renderSectionFooter?(facts: SectionFacts): ReactNode
  onRefresh?(): void
  onScroll?(event: ScrollEvent, direction: 'up' | 'down'): void
  onLayout?: ViewProps['onLayout']
  /** These two callbacks replace what the list itself does at a tap. */
  onPressProductDetail?(product: Product | null, details: TapDetails): void
  onPressPlaceholderCell?(event: { type?: 'close' }): void
  /** Runs before the share panel opens. */
  onPressShare?(product: Product): void
}

const connector = connectTo(
  (state, list: ProductListProps) => ({
    fetchState: getFetchState(state, list) ?? DUMMY_FETCH_STATE,
    sortOrder: getSortOrderForFeed(state, list.feedType),
    categoryKeys: getSelectedCategoryKeysForFeed(state, list.feedType),
    geoRadiusType: getShownGeoRadiusType(state, list.feedType),
    myId: getMyTypelessId(state),
    blockedUsers: state.privUser.loadedBlockedUsers ? state.privUser.blockedUsers : null,
    lastKnownGeolocation: getLastKnownGeolocation(state),
    isConnected: state.app.connectivityType !== 'none',
    imageCanFetchFromRemote: state.app.imageCanFetchFromRemote,
    columnNum: getColumnCount(state),
    deviceHeight: state.device.height,
  }),
  { productListAction, cellAction, trackEventAction },
)

type Props = ProductListProps & ConnectedProps<typeof connector>

interface State {
  /** The refresh under way was asked for by a pull. */
  isPulled: boolean
  walkingTimeInMins: number
}

class List extends PureComponent<Props, State> implements ProductListHandle {
  override state: State = { isPulled: false, walkingTimeInMins: 1 }
  private readonly grid = createRef<TLNProductList>()
  private readonly initialOffset =
    reloadAtMount(this.props, this.props.fetchState) === 'replace' ? 0 : this.props.fetchState.scrollOffsetY
  private offset = this.initialOffset
  private hasHadListings = false

  reload({ refreshNoMatterWhat = false } = {}) {
    this.fetch({ refresh: true, refreshNoMatterWhat })
  }

  scrollTo({ x = 0, y = 0, animated = true }) {
    this.grid.current?.scrollTo(x, y, animated)
  }

  focusFirst() {
    this.grid.current?.focusFirst()
  }

  private get instance(): FeedInstance {
    return { feedType: this.props.feedType, instanceKey: this.props.instanceKey }
  }

  override componentDidMount() {
    this.startOver(reloadAtMount(this.props, this.props.fetchState))
    this.followWalkingTime()
  }

  override componentDidUpdate(before: Props) {
    const { fetchState, navigationIsActive, src } = this.props
    if (before.fetchState.isRefreshing && !fetchState.isRefreshing) this.setState({ isPulled: false })
    if (before.navigationIsActive && !navigationIsActive) this.reportSeen()
    if (fetchState.refreshedAt !== before.fetchState.refreshedAt) this.followWalkingTime()
    if (
      src === PAGE_NAMES.FEED_PAGE &&
      getOverallEndReached(fetchState) &&
      !getOverallEndReached(before.fetchState)
    ) {
      const distance = walkingTimeToDistance(this.walkingTime)
      this.props.trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_REACH_THE_END_OF_FEED, { distance })
    }

    const reload = reloadFor(before, this.props)
    // The first page takes the place of all that was loaded, where whoever has scrolled would land somewhere else.
    const isOld = fetchState.isStale || fetchState.failed === 'refresh'
    const startsAgain = reload === 'replace' || (reload && isOld && this.props.isConnected)
    if (startsAgain && mayFetch(this.props)) this.grid.current?.scrollBackToCells()
    this.startOver(reload)
  }

  override componentWillUnmount() {
    this.reportSeen()
    if (this.props.shouldSaveScrollOffsetY === false) return
    this.props.productListAction.saveScrollOffsetY({
      ...this.instance,
      scrollOffsetY: Math.max(this.offset, 0),
    })
  }

  private fetch(how: Pick<PageRequest, 'refresh' | 'replace' | 'refreshNoMatterWhat'>) {
    const { refresh } = how
    const { fetchState, cacheKey, productInfo, sortOrder, categoryKeys, columnNum, limit, maxLimit } =
      this.props
    const count = refresh ? 0 : countItems(fetchState, fetchState.currentSection)
    if (!refresh && count >= (maxLimit ?? Infinity)) return
    const lead = this.props.shouldPrependPlaceHolder && (refresh || fetchState.currentSection === 0) ? 1 : 0
    void this.props.productListAction.fetchProducts({
      ...this.instance,
      cacheKey,
      productInfo,
      sortOrder,
      categoryKeys,
      numberOfColumns: columnNum,
      limit: limit ?? pageSizeAfter(lead + count, columnNum),
      ...how,
    })
  }

  /** Fetches the list anew from its first page: now or, if it may not fetch now, when it next shows. */
  private startOver(reload: Reload) {
    if (!reload) return
    if (mayFetch(this.props))
      this.fetch({ refresh: true, replace: reload === 'replace', refreshNoMatterWhat: true })
    else if (!this.props.fetchState.isStale) this.props.productListAction.markOneStale(this.instance)
  }

  private reportSeen() {
    void this.props.productListAction.uploadViewableProductTypelessIds(this.instance)
  }

  private get walkingTime(): number {
    const byRow = this.props.fetchState.walkingTimeInMinsByRow
    return byRow[Math.min(this.grid.current?.topRow ?? 0, byRow.length - 1)] ?? this.state.walkingTimeInMins
  }

  private followWalkingTime() {
    if (this.props.sortOrder[0] === SORTING_NEAREST) this.setState({ walkingTimeInMins: this.walkingTime })
  }

  /** Fetches at once, since a new position may never come, and again should one show that the person has moved. */
  private onPull = () => {
    eventBus.emit(
      ACTION_NEW_LOCATION_REQUESTED,
      { maximumAge: GEOLOCATION_MAX_AGE },
      { requireLevel: GEOLOCATION_REQUIRE_LEVEL_DEVICE },
    )
    this.setState({ isPulled: true })
    this.reload()
    this.props.onRefresh?.()
  }

  private onEndReached = () => {
    const { canFetchProducts, fetchState } = this.props
    if (canFetchProducts !== false && !fetchState.failed) this.fetch({ refresh: false })
  }

  private onRetry = () =>
    this.props.fetchState.failed === 'refresh' ? this.startOver('refresh') : this.fetch({ refresh: false })

  private onScroll = (event: ScrollEvent) => {
    const { y } = event.nativeEvent.contentOffset
    if (y !== this.offset) this.props.onScroll?.(event, y > this.offset ? 'down' : 'up')
    this.offset = y
    this.followWalkingTime()
  }

  private onViewableItemsChanged = ({ viewableItems }: { viewableItems: IndexPath[] }) => {
    if (this.props.feedType === 'mutual-aids') return
    this.props.productListAction.storeViewableIndexPaths({ ...this.instance, indexPaths: viewableItems })
  }

  private onCellPress = ({
    id,
    section,
    $type,
  }: {
    id: TypedId<'product'>
    section: number
    $type?: string
  }) => {
    const { onPressProductDetail, feedType, etFrom } = this.props
    const details = { isNearbyProduct: section === 0, $type }
    return onPressProductDetail
      ? onPressProductDetail(getEntity(store.getState(), 'product', id), details)
      : this.props.cellAction.openListing(id, feedType, { ...details, etFrom })
  }

  private onCellShare = ({ id }: { id: TypedId<'product'> }) => {
    const product = getEntity(store.getState(), 'product', id)
    if (!product) return
    const { onPressShare, shareEventVia, excludeShareChannels, onShareProduct } = this.props
    onPressShare?.(product)
    const options = { shareEventVia, excludeShareChannels, onShareProduct }
    showProductSharePanel({ productTypedId: id, shareEventType: 'product_list', ...options })
  }

  private onPlaceholderPress = (event: { type?: 'close' }) => {
    if (this.props.onPressPlaceholderCell) this.props.onPressPlaceholderCell(event)
    else this.props.cellAction.startSelling('productlist:placeholder', 'feed_placeholder')
  }

  private factsOf(section: number): SectionFacts {
    const { currentSection, isRefreshing, isFetching, fetchedBySection, itemIdsBySection } =
      this.props.fetchState
    const fetched = fetchedBySection[section] ?? false
    return {
      section,
      currentSection,
      productTypedIds: itemIdsBySection[section] ?? [],
      isRefreshing,
      isFetching,
      fetched,
      endReached: getEndReachedOfSection(this.props.fetchState, section),
      empty: fetched && countItems(this.props.fetchState, section) === 0,
      overallEmpty: fetchedBySection.every(Boolean) && hasNoItems(this.props.fetchState),
    }
  }

  private renderHeader(section: number) {
    const { renderSectionHeader, geoRadiusType, horizontal } = this.props
    const isAsked = section === 0 || geoRadiusType === 'near'
    const content = isAsked && renderSectionHeader?.(this.factsOf(section))
    const isOutdated =
      section === 0 &&
      !horizontal &&
      this.props.fetchState.failed === 'refresh' &&
      !hasNoItems(this.props.fetchState)
    const inRow = horizontal && section === 0 && (content ? styles.rowHeader : styles.rowSpacer)
    return (
      <TLNProductListHeader forMyFriendsProducts={section === 1} style={inRow}>
        {content}
        {isOutdated && <RetryRow mfKey="view.productlist.outdated" onRetry={this.onRetry} />}
      </TLNProductListHeader>
    )
  }

  /** What stands at the growing end of the list. */
  private renderProgress() {
    const { failed, isFetching, isRefreshing } = this.props.fetchState
    if (failed && hasNoItems(this.props.fetchState) && !this.props.horizontal)
      return <FailedState onRetry={this.onRetry} />
    // A failed refresh of a grid is told above its listings.
    if (failed === 'nextPage' || (failed && this.props.horizontal))
      return <RetryRow mfKey="interface.failed.title" onRetry={this.onRetry} />
    return isFetching && !isRefreshing && <LoadingIndicator style={styles.spinner} />
  }

  private renderFooter(section: number) {
    const { renderSectionFooter, geoRadiusType, horizontal } = this.props
    const { numberOfSections, currentSection } = this.props.fetchState
    const isShown = section === 0 || getEndReachedOfSection(this.props.fetchState, 0)
    const isAllThereIs = section === currentSection && hasNoItems(this.props.fetchState)
    // Nothing divides a far feed into near and far, so its first section has no footer of its own.
    const isAsked = section === 1 || geoRadiusType === 'near' || numberOfSections === 1
    return (
      <TLNProductListFooter
        forMyFriendsProducts={section === 1}
        style={horizontal ? styles.rowFooter : isAllThereIs && styles.filling}
      >
        {section === currentSection && this.renderProgress()}
        {isShown && isAsked && renderSectionFooter?.(this.factsOf(section))}
      </TLNProductListFooter>
    )
  }

  private renderControlBar() {
    const { feedType, fetchState, hideSortButton, hideControlIfEmpty, lastKnownGeolocation } = this.props
    this.hasHadListings ||= !hasNoItems(fetchState)
    // The controls stay while other listings are on their way, or failed to come.
    const isEmpty = hasNoItems(fetchState) && (fetchState.isFresh || !this.hasHadListings)
    // If the chosen categories have emptied the list, the controls stay, so that the person can change them.
    const isPointless = hideControlIfEmpty && isEmpty && this.props.categoryKeys.length === 0
    if (hideSortButton || isPointless || !lastKnownGeolocation) return null
    return (
      <ProductListControlBar
        feedType={feedType}
        hideSort={isEmpty}
        walkingTimeInMins={this.state.walkingTimeInMins}
      />
    )
  }

  override render() {
    const { props } = this
    const { fetchState } = props
    const { shouldPrependPlaceHolder, shouldAppendPlaceHolder = true, placeholderType = 'default' } = props
    const { fetched, empty, endReached } = this.factsOf(0)
    const hasRoom = (evenEmpty?: boolean) => fetched && (!empty || evenEmpty)
    return (
      <View style={[styles.list, !props.horizontal && styles.ground]} onLayout={props.onLayout}>
        <TLNProductList
          ref={this.grid}
          fetchState={fetchState}
          hasCover={props.feedType === 'mutual-aids'}
          horizontal={props.horizontal}
          numberOfColumns={props.columnNum}
          numberOfSections={fetchState.numberOfSections}
          cellSpacing={CELL_SPACING}
          containerBottomPadding={props.productListContentContainerPaddingBottom}
          initialScrollOffsetY={this.initialOffset}
          placeholderType={placeholderType}
          shouldPrependPlaceHolder={shouldPrependPlaceHolder && hasRoom(props.prependPlaceholderEvenEmpty)}
          shouldAppendPlaceHolder={
            shouldAppendPlaceHolder && endReached && hasRoom(props.appendPlaceholderEvenEmpty)
          }
          shouldHideBoostButton={props.shouldHideBoostButton}
          shouldFetchFromRemote={props.imageCanFetchFromRemote}
          isLoading={!fetched && !fetchState.failed}
          refreshing={this.state.isPulled && fetchState.isRefreshing}
          refreshingDisabled={props.refreshingDisabled || props.horizontal}
          hasHorizontalScrollInHeader={props.hasHorizontalScrollInHeader}
          canLeaveHeader={props.categoryKeys.length > 0}
          floatingBar={this.renderControlBar()}
          stickyHeaderHeight={props.stickyHeaderHeight}
          onEndReachedThreshold={props.deviceHeight * SCREENS_AHEAD}
          onListEndReach={this.onEndReached}
          onListRefresh={this.onPull}
          onScroll={this.onScroll}
          onViewableItemsChanged={this.onViewableItemsChanged}
          onCellPress={this.onCellPress}
          onCellShareButtonPress={this.onCellShare}
          onCellLikeButtonPress={props.cellAction.toggleLike}
          onCellBoostButtonPress={props.cellAction.openBoost}
          onCellPinch={props.cellAction.tagPinch}
          onPlaceholderCellPress={this.onPlaceholderPress}
        >
          {this.renderHeader(0)}
          {this.renderFooter(0)}
          {this.renderHeader(1)}
          {this.renderFooter(1)}
        </TLNProductList>
      </View>
    )
  }
}

/** Another instance is another list, with its own scroll position and its own first fetch. */
export const ProductList = connector((props: Props) => (
  <List key={`${props.feedType}/${props.instanceKey}`} ref={props.listRef as Ref<List>} {...props} />
))

const styles = StyleSheet.create({
  list: { flex: 1 },
  ground: { backgroundColor: color.placeholder },
  filling: { flexGrow: 1 },
  rowHeader: { paddingLeft: 15, paddingRight: CELL_SPACING },
  rowSpacer: { width: space.m },
  rowFooter: { flexDirection: 'row', paddingHorizontal: 5 },
  spinner: { padding: space.l },
})
