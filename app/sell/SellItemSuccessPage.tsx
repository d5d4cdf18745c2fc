import { Component } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { TypedId } from '../../contract/values'
import { deviceInfo } from '../../device/phone/platform'
import { runAfterInteractions } from '../../device/screen/interactions'
import { sellPageAction } from '../account/gates/presentSellPage'
import { ChatProductInfoView } from '../deal/listing/ChatProductInfoView'
import { markProductListsAsStaleForItem } from '../feeds/lists/productListAction'
import { TeamListingList } from '../groups/teams/TeamListingList'
import { MFText } from '../i18n/MFText'
import closeIcon from '../img/generated/profile-cancel.png'
import type { ScreenProps } from '../navigation/screenProps'
import { BoostButton } from '../promotion/BoostButton'
import { ProductSharePanel } from '../promotion/ProductSharePanel'
import { getCanBoostNow } from '../promotion/productPromotion'
import { executePushNotificationPermissionFlow } from '../prompts/pushPermissionFlow'
import { type ConnectedProps, connectTo } from '../store/connect'
import { trackEventAction } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS, TRACKING_SCREENS } from '../store/tracking/trackingEvents'
import { IconButton } from '../ui/buttons/IconButton'
import { BackButtonBlock } from '../ui/pages/BackButtonBlock'
import { NavBarTextButton } from '../ui/pages/NavBarButton'
import { Page } from '../ui/pages/Page'
import { color, space, typography } from '../ui/theme'

declare module '../navigation/routes' {
  interface RouteParams {
    SellItemSuccessPage: { productTypedId: TypedId<'product'> }
  }
}

type OwnProps = ScreenProps<'SellItemSuccessPage'>

const connector = connectTo(
  (state, { productTypedId }: OwnProps) => ({ canBoost: getCanBoostNow(state, productTypedId) }),
  {
    sellPageAction,
    trackEventAction,
    actions: { markProductListsAsStaleForItem },
  },
)

class SellItemSuccess extends Component<ConnectedProps<typeof connector> & OwnProps> {
  override componentDidMount() {
    this.props.trackEventAction.tagScreen(TRACKING_SCREENS.SCREEN_SUCCESSFULLY_POSTED_A_SELL_ITEM)
    runAfterInteractions(() => executePushNotificationPermissionFlow())
  }

  private onClose = () => this.props.navigationAction.dismissModal()

  private onTeamsChanged = () =>
    this.props.actions.markProductListsAsStaleForItem({ productTypedId: this.props.productTypedId })

  private onSellMore = () => {
    if (!this.props.isScreenActive) return
    this.onClose()
    runAfterInteractions(() => this.props.sellPageAction.presentSellPageWithLocationRequired({}, 'post_sell'))
  }

  override render() {
    const { productTypedId, canBoost } = this.props
    const isLow = deviceInfo.isSmallScreen
    return (
      <Page
        mfKeyTitle="page.post_sell_item.title"
        left={<IconButton source={closeIcon} mfKeyLabel="verb.close" onPress={this.onClose} />}
        right={<NavBarTextButton mfKey="page.post_sell_item.nav.right.title" onPress={this.onSellMore} />}
      >
        <ScrollView contentContainerStyle={[styles.content, isLow && styles.lowContent]}>
          <ChatProductInfoView productTypedId={productTypedId} style={styles.card} />
          <View style={styles.texts}>
            <MFText
              role="heading"
              mfKey="page.post_sell_item.label.share_title"
              style={[styles.title, isLow && styles.lowTitle]}
            />
            <MFText
              mfKey="page.post_sell_item.label.share_content"
              mfKeySuffix="page.post_sell_item.label.share_content.emoji"
              style={[styles.text, isLow && typography.small]}
            />
          </View>
          <ProductSharePanel
            productTypedId={productTypedId}
            mode="row"
            hideTitle
            hideBoostButton={canBoost}
            excludeShareChannels="direct_chat"
            shareEventName={TRACKING_EVENTS.EVENT_SHARE_A_PRODUCT}
            sharedEventName={TRACKING_EVENTS.EVENT_SUCCESSFULLY_SHARED_A_PRODUCT}
            shareEventType="post_sell"
            shareEventVia="post_sell"
          />
          <TeamListingList
            productTypedId={productTypedId}
            etFrom="post-sell"
            onAddedOrRemoved={this.onTeamsChanged}
          />
        </ScrollView>
        {canBoost && (
          <View style={styles.boostBar}>
            <BoostButton productTypedId={productTypedId} mfKey="verb.boost" via="post_sell_page" />
          </View>
        )}
        <BackButtonBlock onPress={this.onClose} />
      </Page>
    )
  }
}

/** Follows the posting of a new listing. There is no way back to its form. */
export const SellItemSuccessPage = connector(SellItemSuccess)

const styles = StyleSheet.create({
  content: { gap: space.xxl, paddingVertical: space.xl },
  lowContent: { gap: space.m },
  card: { marginHorizontal: space.l },
  texts: { gap: space.s, paddingHorizontal: space.xl },
  title: { ...typography.display, color: color.brand, textAlign: 'center' },
  lowTitle: { fontSize: 20 },
  text: { ...typography.body, textAlign: 'center' },
  boostBar: { padding: space.l, borderTopWidth: 1, borderColor: color.hairline },
})
