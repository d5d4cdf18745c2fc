import type { ReactNode } from 'react'
import { FeedFooter, FeedNote, renderGenericHeader, SectionFooterText } from '../feeds/feedFooters'
import { DEFAULT_INSTANCE } from '../feeds/lists/feedSettings'
import { ProductList, type ProductListProps, type SectionFacts } from '../feeds/ProductList'
import type { MessageKey } from '../i18n/translate'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Page } from '../ui/pages/Page'
import { CategoryGrid } from './CategoryGrid'

interface Props extends Partial<ProductListProps> {
  feedType: ProductListProps['feedType']
  mfKeyTitle: MessageKey
  /** Said above the categories when the feed ends without a listing. */
  mfKeyEmpty?: MessageKey
  /** Stands above the list. */
  renderBanner?(): ReactNode
}

const SEEN_ALL = 'view.productlist.generic.new_feed.section0.footer.title'

/** A titled screen of one feed. Unless given another footer, it ends with every category to go on from. */
export function GenericFeedPage({ mfKeyTitle, mfKeyEmpty, renderBanner, ...list }: Props) {
  function renderFooter(facts: SectionFacts) {
    if (facts.section === 0)
      return <SectionFooterText {...facts} emptyMfKey={SEEN_ALL} nonEmptyMfKey={SEEN_ALL} />
    return (
      facts.endReached && (
        <>
          {facts.overallEmpty && mfKeyEmpty && <FeedNote mfKey={mfKeyEmpty} />}
          <CategoryGrid />
          <FeedFooter etAttributeVia="feed" />
        </>
      )
    )
  }

  return (
    <Page mfKeyTitle={mfKeyTitle}>
      {renderBanner?.()}
      <ProductList
        instanceKey={DEFAULT_INSTANCE}
        cacheKey=""
        src={PAGE_NAMES.FEED_PAGE}
        shareEventVia={list.feedType}
        navigationIsActive
        shouldAppendPlaceHolder={false}
        renderSectionHeader={renderGenericHeader}
        renderSectionFooter={renderFooter}
        {...list}
      />
    </Page>
  )
}
