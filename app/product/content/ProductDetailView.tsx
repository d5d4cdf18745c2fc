import { PureComponent, type Ref } from 'react'
import { type LayoutChangeEvent, ScrollView, StyleSheet, View } from 'react-native'
import { makeSelectProductImages, makeSelectProductKeywords } from '../../deal/listingSelectors'
import { GenericSection0Footer, GenericSection1Header } from '../../feeds/feedFooters'
import type { ScrollEvent } from '../../feeds/grid/TLNProductList'
import { ProductList, type ProductListHandle, type SectionFacts } from '../../feeds/ProductList'
import { TeamListingList } from '../../groups/teams/TeamListingList'
import { ProductSharePanel } from '../../promotion/ProductSharePanel'
import { shareAction } from '../../sharing/shareAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { EMPTY_ARRAY } from '../../store/entities/empties'
import { getEntity } from '../../store/entities/entitySelectors'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { color, space } from '../../ui/theme'
import { MediaPager } from '../media/MediaPager'
import { BuyerProtection, MoreLikeThis, OwnerButtons } from './detailBlocks'
import type { DetailProps } from './detailProps'
import { FactRows } from './FactRows'
import { Headline, OfferBanner } from './Headline'

interface OwnProps extends DetailProps {
  /** The listing's details have come, or failed to. Without keywords by then, related listings go by category alone. */
  hasFetchEnded: boolean
  relatedListRef: Ref<ProductListHandle>
  /** Once when the listing has all but left the screen, and once when it is back. */
  onRelatedProductVisibilityChanged(visible: boolean): void
}

const selectImages = makeSelectProductImages()
const selectKeywords = makeSelectProductKeywords()

const connector = connectTo(
  (state, { product, isProductShutdown }: OwnProps) => ({
    category: getEntity(state, 'category', product.category.id),
    productImages: isProductShutdown
      ? EMPTY_ARRAY
      : selectImages(state, { productTypedId: product.id }).productImages,
    ...selectKeywords(state, { productTypedId: product.id }),
    deviceHeight: state.device.height,
    payPalOffered: state.options.payPalOffered,
  }),
  { shareAction },
)

class DetailView extends PureComponent<OwnProps & ConnectedProps<typeof connector>> {
  private headerHeight = Number.POSITIVE_INFINITY
  private isRelatedShown = false
  private viewPagerCurrentPage = 0

  private onHeaderLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    this.headerHeight = nativeEvent.layout.height
  }

  private onPageSelected = (page: number) => {
    this.viewPagerCurrentPage = page
  }

  private onProductListScroll = ({ nativeEvent }: ScrollEvent) => {
    const visible = nativeEvent.contentOffset.y > this.headerHeight - nativeEvent.layoutMeasurement.height / 5
    if (visible !== this.isRelatedShown) this.props.onRelatedProductVisibilityChanged(visible)
    this.isRelatedShown = visible
  }

  private onShareViaInstagramPressed = () => {
    const { product, productImages, shareAction } = this.props
    const mediaUrl = (productImages[this.viewPagerCurrentPage] ?? productImages[0])?.image.url
    return mediaUrl && shareAction.shareProductMediaViaInstagram({ productTypedId: product.id, mediaUrl })
  }

  private renderListing() {
    const detail = this.props
    const { product, isMyProduct, isProductShutdown } = detail
    return (
      <>
        <View onLayout={this.onHeaderLayout}>
          <View style={styles.sheet}>
            <MediaPager
              product={product}
              productImages={detail.productImages}
              isMyProduct={isMyProduct}
              isProductSold={detail.isProductSold}
              isProductPromoted={detail.isProductPromoted}
              isUnavailable={detail.isProductDisabled || isProductShutdown}
              shouldPlayVideo={detail.isScreenActive}
              onPageSelected={this.onPageSelected}
              onExtraProductImagePress={detail.onExtraProductImagePress}
            />
            {detail.canRenderOfferRow && !detail.isBargaining && product.topic_count > 0 && (
              <OfferBanner {...detail} />
            )}
            <Headline {...detail} />
            <FactRows {...detail} />
          </View>
          {!isProductShutdown && (
            <View style={[styles.sheet, styles.sharing]}>
              <ProductSharePanel
                hideBoostButton
                productTypedId={product.id}
                shareEventType="product_detail"
                shareEventVia="product_detail"
                onShareViaInstagramPressed={this.onShareViaInstagramPressed}
              />
            </View>
          )}
          {!isMyProduct && detail.payPalOffered && <BuyerProtection />}
        </View>
        <OwnerButtons {...detail} />
        {(isMyProduct || isProductShutdown) && (
          <TeamListingList productTypedId={product.id} etFrom="product-detail" />
        )}
        {!isProductShutdown && <MoreLikeThis category={detail.category} keywords={detail.keywords} />}
      </>
    )
  }

  private renderSectionHeader = (facts: SectionFacts) =>
    facts.section === 0 ? this.renderListing() : <GenericSection1Header {...facts} />

  private renderSectionFooter = (facts: SectionFacts) =>
    facts.section === 0 ? (
      <GenericSection0Footer {...facts} />
    ) : (
      <View style={{ height: this.props.deviceHeight / 2 }} />
    )

  override render() {
    const { product, isMyProduct, isProductShutdown, keywords } = this.props
    if (isMyProduct || isProductShutdown)
      return <ScrollView style={styles.ground}>{this.renderListing()}</ScrollView>
    return (
      <ProductList
        feedType="related"
        instanceKey={product.id}
        productInfo={{
          optionalCatgory: this.props.category,
          excludedProductTypelessIds: [product._id],
          searchKeywords: keywords.length > 0 ? keywords : undefined,
        }}
        canFetchProducts={this.props.isKeywordsFetched || this.props.hasFetchEnded}
        src={PAGE_NAMES.PRODUCT_DETAILS_PAGE}
        navigationIsActive
        hideSortButton
        refreshingDisabled
        hasHorizontalScrollInHeader
        shouldAppendPlaceHolder={false}
        shouldSaveScrollOffsetY={false}
        productListContentContainerPaddingBottom={60}
        shareEventVia="more_in_product_detail"
        etFrom="more like this"
        listRef={this.props.relatedListRef}
        extraData={this.props}
        renderSectionHeader={this.renderSectionHeader}
        renderSectionFooter={this.renderSectionFooter}
        onScroll={this.onProductListScroll}
      />
    )
  }
}

/** All that scrolls on a listing's page. A visitor scrolls on into the listings that are like it. */
export const ProductDetailView = connector(DetailView)

const styles = StyleSheet.create({
  ground: { backgroundColor: color.placeholder },
  sheet: { backgroundColor: color.surface },
  sharing: { marginTop: space.s },
})
