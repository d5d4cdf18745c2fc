import { PureComponent } from 'react'
import { StyleSheet, View } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import { ignore } from '../../../device/core/settling'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { requireAuth } from '../../account/gates/authGate'
import { AuthenticatedTolvaneGlowingButton } from '../../account/gates/gatedControls'
import { getIsLiked, likeProduct } from '../../deal/likes'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import iconNoPhoto from '../../img/generated/ic_cell_no_photo.png'
import iconChat from '../../img/generated/ic_item_chat.png'
import { presentModal } from '../../navigation/navigationAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { store } from '../../store/currentStore'
import { inBackground } from '../../store/inBackground'
import { SessionStorage, storage } from '../../store/storage/storage'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Icon } from '../../ui/pictures/Icon'
import { convertUrlForImageOptimization } from '../../ui/pictures/imageSources'
import { PageIndicator } from '../../ui/scrolling/PageIndicator'
import { ScrollViewPager } from '../../ui/scrolling/ScrollViewPager'
import { color, radius, space, TOUCH_TARGET, typography } from '../../ui/theme'
import { coverOf } from './listingMedia'
import { ProductImagePagerItem, ProductVideoPagerItem } from './pagerItems'
import { BoostedRibbon, DoubleTapHint, SoldStamp, UnavailableLabel } from './pagerMarks'

type Media = RecordOf<'productImage'>

interface OwnProps {
  product: RecordOf<'product'>
  productImages: readonly Media[]
  isMyProduct: boolean
  isProductSold: boolean
  isProductPromoted: boolean
  /** Removed, or shut down. */
  isUnavailable: boolean
  shouldPlayVideo: boolean
  onPageSelected(page: number): void
  onExtraProductImagePress(): void
}

const connector = connectTo(
  (state, { product }: OwnProps) => ({
    isLikedByMe: getIsLiked(state, product.id),
    picturesLoad: state.app.imageCanFetchFromRemote,
  }),
  {
    actions: { likeProduct, requireAuth, tagEvent },
  },
)

const ASKING_FOR_MORE = {
  owner: [
    'page.product_details.label.more_photos_to_help',
    'page.product_details.label.tap_to_add_more_for_free',
  ],
  visitor: [
    'page.product_details.label.looking_for_more_photos',
    'page.product_details.label.say_hi_and_ask_for_more_photos',
  ],
} as const

class Pager extends PureComponent<OwnProps & ConnectedProps<typeof connector>> {
  override state = { currentPage: 0, showsHint: false }

  /** Teaches the double tap on one page in a run of the app, unless the person has used it before. */
  override componentDidMount() {
    if (this.props.isMyProduct || SessionStorage.getDoubleTapToLikeProductHintShown()) return
    SessionStorage.setDoubleTapToLikeProductHintShown(true)
    runAfterInteractions(storage.getDoubleTappedToLikeProduct).then(
      (isKnown) => this.setState({ showsHint: !isKnown }),
      ignore,
    )
  }

  private onPageSelected = (currentPage: number) => {
    this.props.actions.tagEvent(TRACKING_EVENTS.EVENT_SWIPE_TO_SEE_MORE_PHOTOS_IN_PRODUCT_PAGE)
    this.setState({ currentPage })
    this.props.onPageSelected(currentPage)
  }

  private onPressImage(initialPage: number) {
    const { product, productImages, isUnavailable } = this.props
    if (isUnavailable) return
    const images = productImages.map(({ image }) => ({ uri: image.url }))
    const names = productImages.map(() => product.name)
    const gallery = { isModal: true, shouldShowPageCount: true, initialPage, images, names }
    store.dispatch(presentModal(PAGE_NAMES.IMAGE_GALLERY_PAGE, gallery))
  }

  private onMediaDoubleTap(kind: 'image' | 'video') {
    const { product, isLikedByMe, actions } = this.props
    actions.requireAuth({ via: `productdetails:${kind}-double-tap`, shouldResumeAction: false }, () => {
      inBackground(storage.setDoubleTappedToLikeProduct)
      if (isLikedByMe) return
      return actions.likeProduct({ productTypedId: product.id, etAttributes: { via: 'detail_double_tap' } })
    })
  }

  private renderCover() {
    const source = coverOf(this.props.product)
    return source ? (
      <CustomImage source={source} tapToLoad={false} style={styles.fill} />
    ) : (
      <Icon source={iconNoPhoto} />
    )
  }

  private renderMedia({ image, video }: Media, page: number, position: number) {
    const { productImages, shouldPlayVideo } = this.props
    const place = { PAGE: page + 1, COUNT: productImages.length }
    if (!image.url) return null
    return video?.url ? (
      <ProductVideoPagerItem
        uri={video.url}
        thumbnail={image.url}
        accessibilityLabel={translate('interface.video_of', place)}
        shouldPlay={shouldPlayVideo && page === position}
        onDoubleTap={() => this.onMediaDoubleTap('video')}
      />
    ) : (
      <ProductImagePagerItem
        uri={image.url}
        accessibilityLabel={translate('interface.picture_of', place)}
        onPress={() => this.onPressImage(page)}
        onDoubleTap={() => this.onMediaDoubleTap('image')}
      />
    )
  }

  private renderExtraPage() {
    const { productImages, isMyProduct, onExtraProductImagePress } = this.props
    const [text, button] = ASKING_FOR_MORE[isMyProduct ? 'owner' : 'visitor']
    const uri = convertUrlForImageOptimization(productImages.at(-1)?.image.url ?? '')
    return (
      <>
        <CustomImage source={{ uri }} tapToLoad={false} blurRadius={20} style={styles.blurred} />
        <View style={[styles.fill, styles.veil]}>
          <MFText mfKey={text} style={styles.question} />
          <AuthenticatedTolvaneGlowingButton
            via="productdetails:more-photos"
            mfKey={button}
            inlineIconSource={isMyProduct ? undefined : iconChat}
            inlineIconPosition="left"
            inlineIconStyle={styles.moreIcon}
            style={styles.more}
            textStyle={styles.moreText}
            onPress={onExtraProductImagePress}
          />
        </View>
      </>
    )
  }

  /** A page's picture or clip is asked for only when a swipe could bring it into sight. */
  private renderPage = ({ page, position }: { page: number; position: number }) => {
    const { productImages, isProductSold } = this.props
    const media = productImages[page]
    return (
      <View style={styles.page}>
        {page === 0 && this.renderCover()}
        {page <= position + 1 &&
          (media ? this.renderMedia(media, page, position) : page > 0 && this.renderExtraPage())}
        {page === 0 && isProductSold && <SoldStamp />}
      </View>
    )
  }

  override render() {
    const { productImages, isProductPromoted, isMyProduct, isUnavailable, picturesLoad } = this.props
    const { currentPage, showsHint } = this.state
    const pageCount = productImages.length + 1
    return (
      <View style={styles.square}>
        {/* The pager draws nothing until it has been measured, which is a frame too late. */}
        {this.renderCover()}
        <ScrollViewPager
          numberOfPages={pageCount}
          renderPage={this.renderPage}
          extraData={this.props}
          style={styles.fill}
          onPageSelected={this.onPageSelected}
        />
        {/* Where pictures wait for a tap, a double tap would load one rather than save the listing. */}
        {showsHint && picturesLoad && pageCount > 1 && <DoubleTapHint />}
        {isProductPromoted && !isMyProduct && <BoostedRibbon />}
        {isUnavailable && <UnavailableLabel />}
        {pageCount > 1 && (
          <PageIndicator
            pageCount={pageCount}
            currentPage={currentPage}
            activeColor={color.onBrand}
            inactiveColor="rgba(255, 255, 255, 0.45)"
            style={styles.dots}
          />
        )}
      </View>
    )
  }
}

/** A listing's photos and clips, and a last page that asks for more of them. */
export const MediaPager = connector(Pager)

const centred = { alignItems: 'center', justifyContent: 'center' } as const

const styles = StyleSheet.create({
  square: { ...centred, aspectRatio: 1, overflow: 'hidden', backgroundColor: color.placeholder },
  page: { ...centred, flex: 1, backgroundColor: color.placeholder },
  fill: { position: 'absolute', inset: 0 },
  // A blur fades out at its edges, which therefore lie outside the page.
  blurred: { position: 'absolute', inset: -40 },
  veil: { ...centred, gap: space.l, padding: space.xl, backgroundColor: color.scrim },
  question: { ...typography.title, color: color.onBrand, textAlign: 'center' },
  more: { minHeight: TOUCH_TARGET, paddingHorizontal: space.l },
  moreIcon: { marginRight: space.s },
  moreText: { fontSize: typography.body.fontSize },
  dots: {
    position: 'absolute',
    bottom: space.m,
    height: 18,
    paddingHorizontal: 6,
    borderRadius: radius.card,
    backgroundColor: 'rgba(0, 0, 0, 0.35)',
    pointerEvents: 'none',
  },
})
