import { createRef, PureComponent } from 'react'
import type { Subscription } from '../../device/core/emitter'
import { renderGenericHeader, renderHomeFooter } from '../feeds/feedFooters'
import { DEFAULT_INSTANCE } from '../feeds/lists/feedSettings'
import { ProductList, type ProductListHandle, type SectionFacts } from '../feeds/ProductList'
import { getCurrentTab } from '../navigation/navigation'
import { trendingSearchAction } from '../search/trendingSearchAction'
import { type ConnectedProps, connectTo } from '../store/connect'
import { eventBus } from '../store/eventBus'
import { ACTION_TAB_FEED_PRESS } from '../store/eventNames'
import { FEED_TYPE_ALL } from '../store/vocabulary/feedTypes'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { CategoryLandingList } from './CategoryLandingList'
import { feedAction } from './feedAction'
import { LocalHelpStrip } from './LocalHelpStrip'
import { showsUKBanner, UKBanner } from './UKBanner'

const connector = connectTo(
  (state) => ({
    isOnShow: getCurrentTab(state) === PAGE_NAMES.FEED_PAGE,
    hasBanner: showsUKBanner(state),
    hasLocalHelp: Boolean(state.app.isMutualAidActive),
  }),
  { feedAction, trendingSearchAction },
)

class Landing extends PureComponent<ConnectedProps<typeof connector>, { refreshCount: number }> {
  override state = { refreshCount: 0 }
  private readonly list = createRef<ProductListHandle>()
  private subscription?: Subscription

  override componentDidMount() {
    this.props.feedAction.tagVisitedFeedEvent(FEED_TYPE_ALL)
    this.subscription = eventBus.addListener(ACTION_TAB_FEED_PRESS, () =>
      this.list.current?.scrollTo({ y: 0 }),
    )
  }

  override componentWillUnmount() {
    this.subscription?.remove()
  }

  private onRefresh = () => {
    this.props.trendingSearchAction.fetchTrendingSearches(true)
    this.setState(({ refreshCount }) => ({ refreshCount: refreshCount + 1 }))
  }

  private renderHeader(facts: SectionFacts) {
    if (facts.section > 0) return renderGenericHeader(facts)
    const { hasBanner, hasLocalHelp, isOnShow } = this.props
    return (
      <>
        {hasBanner && <UKBanner />}
        {hasLocalHelp && (
          <LocalHelpStrip navigationIsActive={isOnShow} refreshCount={this.state.refreshCount} />
        )}
        <CategoryLandingList />
      </>
    )
  }

  override render() {
    return (
      <ProductList
        listRef={this.list}
        feedType={FEED_TYPE_ALL}
        instanceKey={DEFAULT_INSTANCE}
        cacheKey=""
        src={PAGE_NAMES.FEED_PAGE}
        shareEventVia="buy_feed"
        etFrom="home page"
        navigationIsActive={this.props.isOnShow}
        shouldAppendPlaceHolder={false}
        hasHorizontalScrollInHeader
        // A new function each time, so that the list draws the header anew whenever this page draws.
        renderSectionHeader={(facts) => this.renderHeader(facts)}
        renderSectionFooter={renderHomeFooter}
        onRefresh={this.onRefresh}
      />
    )
  }
}

/** The home feed: what is for sale nearby, under a banner, the local help and the shortcuts. */
export const FeedLandingPage = connector(Landing)
