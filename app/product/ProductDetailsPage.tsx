import { Component, createRef } from 'react'
import { StyleSheet } from 'react-native'
import type { RecordOf } from '../../contract/records'
import { type TypedId, typeless } from '../../contract/values'
import { runAfterInteractions } from '../../device/screen/interactions'
import { queryMyself } from '../account/session/session'
import { ChatProductInfoView } from '../deal/listing/ChatProductInfoView'
import { ItemChatWatchers } from '../deal/listing/ItemChatWatchers'
import type { InitialActions } from '../deal/listing/itemChatRoute'
import { showOfferSheet } from '../deal/listing/offerSheet'
import { listingMenuProps, ProductActionMenu } from '../deal/listing/ProductActionMenu'
import { noteReading } from '../deal/listing/readListings'
import {
  type ProductAndChatProps,
  passesBlocks,
  withProductAndChatLogic,
} from '../deal/listing/withProductAndChatLogic'
import { viewedAProduct } from '../feeds/history/historyAction'
import type { ProductListHandle } from '../feeds/ProductList'
import type { MessageKey } from '../i18n/translate'
import type { ScreenProps } from '../navigation/screenProps'
import { TolvaneUserNavBarTitleView } from '../people/TolvaneUserNavBarTitleView'
import { getIsProductPromoted } from '../promotion/productPromotion'
import { executePushNotificationPermissionFlow } from '../prompts/pushPermissionFlow'
import { type ConnectedProps, connectTo } from '../store/connect'
import { selectUserType } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { tagABTestCase, tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { OverBar } from '../ui/pages/OverBar'
import { Page } from '../ui/pages/Page'
import { FailedState } from '../ui/states/FailedState'
import { Bone, Skeleton } from '../ui/states/Skeleton'
import { space } from '../ui/theme'
import { OwnerBar, VisitorBar } from './BottomBar'
import { ProductDetailView } from './content/ProductDetailView'
import { Fading } from './Fading'
import { getCanRenderOfferButton } from './pageRules'

declare module '../navigation/routes' {
  interface RouteParams {
    ProductDetailsPage: {
      productTypedId: TypedId<'product'>
      /** The listing's chat lies below this page, and `onBack` hands it what is to be done there. */
      fromItemChatPage?: boolean
      onBack?(actions: InitialActions): void
      /** Asks the owner at once why the listing is to go. */
      initialRemoveProduct?: boolean
      /** Where the visit came from, for analytics. */
      etFrom?: string
    }
  }
}

type OwnProps = ScreenProps<'ProductDetailsPage'> & ProductAndChatProps

const connector = connectTo(
  (state, { product, productTypedId }: OwnProps) => ({
    abTestHiButton: state.abTest.abTestHiButton,
    isProductPromoted: getIsProductPromoted(state, productTypedId),
    productCategoryName: getEntity(state, 'category', product?.category.id)?.name,
    userType: selectUserType(state),
  }),
  { actions: { queryMyself, tagABTestCase, tagEvent, viewedAProduct } },
)

class ProductDetails extends Component<OwnProps & ConnectedProps<typeof connector>> {
  override state = { isRelatedShown: false }
  private readonly relatedList = createRef<ProductListHandle>()
  private settling?: { cancel(): void }

  override componentDidMount() {
    const { actions, productTypedId, productCategoryName, etFrom, isProductPromoted, abTestHiButton } =
      this.props
    const isMyProduct = this.props.getIsMyProduct()
    actions.viewedAProduct(productTypedId, isMyProduct)
    actions.tagEvent(TRACKING_EVENTS.EVENT_LANDED_ON_PRODUCT_PAGE, {
      category: productCategoryName,
      from: etFrom,
    })
    if (!isMyProduct) {
      if (isProductPromoted) actions.tagEvent(TRACKING_EVENTS.EVENT_AD_VIEWED_BOOSTED_PRODUCT_DETAIL)
      actions.tagABTestCase(TRACKING_EVENTS.EVENT_AB_TEST_HI_BUTTON_ENTER_PRODUCT_PAGE, {
        case: abTestHiButton,
      })
    }
    this.settling = runAfterInteractions(this.onSettled)
    void actions.queryMyself()
    this.noteReading()
  }

  override componentDidUpdate() {
    this.noteReading()
  }

  override componentWillUnmount() {
    this.settling?.cancel()
  }

  private noteReading() {
    const { product, isScreenActive } = this.props
    if (product && isScreenActive) noteReading(product)
  }

  /** Asks one question at a time: somebody who has come to remove the listing is not asked about notifications too. */
  private onSettled = () => {
    const { getIsTopicProductDisabled, getIsMyProduct, initialRemoveProduct, removeProduct } = this.props
    if (getIsTopicProductDisabled()) return
    if (initialRemoveProduct && getIsMyProduct()) removeProduct()
    else void executePushNotificationPermissionFlow({ periodicKey: 'product-details-page' })
  }

  /** Nothing is sent from this page: the chat does it. A login on the way may have made the viewer the owner. */
  private gotoChat(initial: InitialActions) {
    const { actions, userType, productTypedId, fromItemChatPage, onBack, navigationAction } = this.props
    const { topic, chatlessId, meTolvaneUserTypedId } = this.props
    if (this.props.getIsMyProduct()) return
    actions.tagEvent(TRACKING_EVENTS.EVENT_NAVIGATE_TO_CHAT_PAGE_FROM_PRODUCT, {
      message_user_type: userType,
    })
    if (fromItemChatPage) {
      onBack?.(initial)
      navigationAction.pop()
    } else
      navigationAction.push(PAGE_NAMES.ITEM_CHAT_PAGE, {
        ...initial,
        productTypedId,
        fromProductDetailPage: true,
        isNewChat: !topic && !!chatlessId && chatlessId === typeless(meTolvaneUserTypedId),
      })
  }

  private onPressHiButton = () => this.gotoChat({ initialMessageAction: { shouldSendHiFirst: true } })

  private onPressMessageTemplate = (mfKey: MessageKey) =>
    this.gotoChat({
      initialMessageAction: { mfKey, shouldSendHiFirst: false, etAttributeMessageType: 'template-message' },
    })

  private onPressExtraProductImage = () => {
    if (this.props.getIsMyProduct()) return this.props.gotoEditProductPage()
    this.props.actions.tagEvent(TRACKING_EVENTS.EVENT_ASK_FOR_MORE_PICTURES_OF_THIS)
    this.gotoChat({
      initialMessageAction: {
        mfKey: 'page.chat.default_message.do_you_have_more_pictures_of_this',
        shouldSendHiFirst: true,
        etAttributeMessageType: TRACKING_EVENTS.AUTO_SAY_HI_AND_ASK_FOR_PHOTOS,
      },
    })
  }

  private get isBargaining() {
    return this.props.derivedTopicState !== 'state_listing'
  }

  private showCounterOfferView = (etAttributeBuyerCounterOfferVia: string) => () => {
    const { productTypedId, topicTypedId } = this.props
    if (!getCanRenderOfferButton(this.props)) return
    // A standing offer can be withdrawn and rejected in spite of a block.
    if (!this.isBargaining && !passesBlocks(this.props)) return
    showOfferSheet({
      productTypedId,
      topicTypedId,
      onAction: (action) =>
        this.gotoChat({ initialCounterOfferAction: { ...action, etAttributeBuyerCounterOfferVia } }),
    })
  }

  private onPressOfferButton = this.showCounterOfferView('from make offer button')
  private onPressOfferBanner = this.showCounterOfferView('from offer banner')
  private onPressPrice = this.showCounterOfferView('from detail page price label')

  private onRelatedProductVisibilityChanged = (isRelatedShown: boolean) => this.setState({ isRelatedShown })

  private renderOwner() {
    const { props } = this
    return (
      props.productOwnerTypedId && (
        <TolvaneUserNavBarTitleView
          isShop
          tolvaneUserTypedId={props.productOwnerTypedId}
          productTypedId={props.productTypedId}
          onTitlePress={props.gotoProductOwnerProfilePage}
          onImagePress={props.gotoProductOwnerProfilePage}
          onIconProductPress={props.gotoProductOwnerProfilePage}
          onIconThumbUpPress={props.gotoProductOwnerTrustListPage}
          onIconFollowerPress={() => props.gotoFollowerListPage(props.productOwnerTypedId)}
          onPressTeamMembers={props.onPressTeamMembers}
        />
      )
    )
  }

  private renderContent(product: RecordOf<'product'>) {
    const { props } = this
    return (
      <ProductDetailView
        product={product}
        productOwner={props.productOwner}
        isMyProduct={props.getIsMyProduct()}
        isProductSold={props.getIsProductSold()}
        isProductShutdown={props.getIsProductShutdown()}
        isProductDisabled={props.getIsTopicProductDisabled()}
        isProductPromoted={props.isProductPromoted}
        productIsJob={props.getProductIsJob()}
        canEditProduct={props.getCanEditProduct()}
        canAddItemBackForSale={props.getCanAddItemBackForSale()}
        canAddDuplicateItemForSale={props.getCanAddDuplicateItemForSale()}
        canRenderOfferRow={getCanRenderOfferButton(props)}
        isBargaining={this.isBargaining}
        isScreenActive={props.isScreenActive}
        hasFetchEnded={props.hasFetchEnded}
        relatedListRef={this.relatedList}
        gotoEditProductPage={props.gotoEditProductPage}
        onPricePress={this.onPressPrice}
        onPressOffer={this.onPressOfferBanner}
        onExtraProductImagePress={this.onPressExtraProductImage}
        onPressRemoveItem={props.removeProduct}
        onAddDuplicateItemForSaleButtonPress={props.addDuplicateItemForSale}
        onAddItemBackForSaleButtonPress={props.showRelistProductAlert}
        onPressTeamMembers={props.onPressTeamMembers}
        onRelatedProductVisibilityChanged={this.onRelatedProductVisibilityChanged}
      />
    )
  }

  /** Among the related listings the bar gives way to a card that leads back up. */
  private renderVisitorControls() {
    const { props } = this
    const { isRelatedShown } = this.state
    return (
      <>
        <Fading isShown={isRelatedShown} style={styles.card}>
          <ChatProductInfoView
            productTypedId={props.productTypedId}
            topicTypedId={props.topicTypedId}
            topicState={props.derivedTopicState}
            productOwner={props.productOwner}
            titleMfKeyOverrided="page.product_details.label.items_related_to"
            onPress={() => this.relatedList.current?.scrollTo({ y: 0 })}
          />
        </Fading>
        <Fading isShown={!isRelatedShown && !props.getIsThemShutdown()} style={styles.floatingBar}>
          <VisitorBar
            listing={props}
            canOffer={getCanRenderOfferButton(props)}
            onPressHiButton={this.onPressHiButton}
            onPressBlocked={() => passesBlocks(this.props)}
            onPressMessageTemplate={this.onPressMessageTemplate}
            onPressOffer={this.onPressOfferButton}
          />
        </Fading>
      </>
    )
  }

  private renderControls() {
    const { productTypedId, getIsMyProduct } = this.props
    return getIsMyProduct() ? <OwnerBar productTypedId={productTypedId} /> : this.renderVisitorControls()
  }

  private renderAbsence() {
    return this.props.hasFetchEnded ? <FailedState onRetry={this.props.retryFetch} /> : <ListingBones />
  }

  override render() {
    const { props } = this
    const isOpen = props.product !== null && !props.getIsProductShutdown()
    return (
      <Page center={this.renderOwner()} right={isOpen && <ProductActionMenu {...listingMenuProps(props)} />}>
        <ItemChatWatchers logic={props} />
        <OverBar bar={isOpen && this.renderControls()}>
          {props.product ? this.renderContent(props.product) : this.renderAbsence()}
        </OverBar>
      </Page>
    )
  }
}

const ListingBones = () => (
  <Skeleton>
    <Bone height="auto" borderRadius={0} style={styles.pictureBone} />
    <Bone width="60%" height={20} style={styles.lineBone} />
    <Bone width="80%" style={styles.lineBone} />
  </Skeleton>
)

export const ProductDetailsPage = withProductAndChatLogic<ScreenProps<'ProductDetailsPage'>>(
  connector(ProductDetails),
)

const styles = StyleSheet.create({
  card: { position: 'absolute', zIndex: 1, top: space.s, left: space.m, right: space.m },
  floatingBar: { position: 'absolute', zIndex: 1, left: 0, right: 0, bottom: 0 },
  pictureBone: { aspectRatio: 1 },
  lineBone: { marginTop: space.l, marginLeft: space.l },
})
