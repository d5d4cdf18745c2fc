import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import type { TypedId } from '../../contract/values'
import { translate } from '../i18n/translate'
import { ShareChannelPanel, type ShareChannelPanelProps } from '../sharing/ShareChannelPanel'
import { ShareSheet, ShareTitle } from '../sharing/SharePanel'
import { shareAction } from '../sharing/shareAction'
import type { ShareChannel } from '../sharing/shareChannels'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMyTypedId } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { showSheet } from '../ui/dialogs/DialogCard'
import { DIALOG_TITLE_ID, TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { space } from '../ui/theme'
import { BoostedCountdownButton } from './BoostedCountdownButton'
import { isOnSale } from './productPromotion'
import { shareInsideTheApp } from './shareInsideTheApp'

export interface ProductSharePanelProps extends Pick<ShareChannelPanelProps, 'mode'> {
  productTypedId: TypedId<'product'>
  excludeShareChannels?: ShareChannel | readonly ShareChannel[]
  shareEventType: string
  shareEventVia?: string
  shareEventName?: string
  sharedEventName?: string
  hideTitle?: boolean
  hideBoostButton?: boolean
  /** True unless given. */
  enableBoostButton?: boolean
  /** Takes the share over by answering something truthy, such as a promise. */
  onShareProduct?(channel: ShareChannel, productTypedId: TypedId<'product'>): unknown
  onShareViaInstagramPressed?(): void
}

const BOOST_BUTTON = { mfKey: 'view.share.label.boost_post', via: 'share_dialog' } as const

const connector = connectTo(
  (state, { productTypedId }: ProductSharePanelProps) => {
    const product = getEntity(state, 'product', productTypedId)
    // An offer of help is nothing to "sell faster".
    const isMyProduct = product?.owner.id === getMyTypedId(state) && !product?.fromMutualAid
    return { isMyProduct, isMineOnSale: isMyProduct && isOnSale(product) }
  },
  { shareAction: { ...shareAction, shareInsideTheApp }, trackEventAction: { tagEvent } },
)

class Panel extends Component<
  ProductSharePanelProps & ConnectedProps<typeof connector> & { titleId?: string }
> {
  private onShare = (channel: ShareChannel) => {
    const { productTypedId, shareAction, onShareProduct } = this.props
    if (channel === 'direct_chat') return shareAction.shareInsideTheApp(productTypedId)
    void TolvaneDialog.dismiss()
    return onShareProduct?.(channel, productTypedId) || this.share(channel)
  }

  private async share(channel: ShareChannel) {
    const {
      productTypedId,
      shareAction,
      trackEventAction,
      shareEventName = TRACKING_EVENTS.EVENT_SHARE_A_PRODUCT,
      sharedEventName = TRACKING_EVENTS.EVENT_SUCCESSFULLY_SHARED_A_PRODUCT,
      onShareViaInstagramPressed = () => shareAction.shareProductFirstMediaViaInstagram({ productTypedId }),
    } = this.props
    const attributes = { type: this.props.shareEventType, via: this.props.shareEventVia, platform: channel }
    trackEventAction.tagEvent(shareEventName, attributes)
    if (channel === 'instagram') return onShareViaInstagramPressed()
    const { completed } = await shareAction.shareProduct(channel, productTypedId)
    if (completed) trackEventAction.tagEvent(sharedEventName, attributes)
  }

  private renderTitle() {
    const title = translate(
      `page.product_details.label.share.title${this.props.isMyProduct ? '' : '.others'}`,
    )
    const emoji = translate('page.product_details.label.share.title.emoji')
    return <ShareTitle id={this.props.titleId} preformatted={`${title} ${emoji}`} />
  }

  override render() {
    const { hideTitle, mode = 'circle', excludeShareChannels = [], enableBoostButton = true } = this.props
    const hasBoost = enableBoostButton && !this.props.hideBoostButton && this.props.isMineOnSale
    return (
      <View>
        {!hideTitle && this.renderTitle()}
        {hasBoost && (
          <BoostedCountdownButton
            productTypedId={this.props.productTypedId}
            boostButton={BOOST_BUTTON}
            style={styles.boost}
          />
        )}
        <ShareChannelPanel
          hideTopSeparator
          mode={mode}
          excludeShareChannels={[excludeShareChannels].flat()}
          onShare={this.onShare}
        />
      </View>
    )
  }
}

/** Shares one listing through the channel that is picked, and reports it. */
export const ProductSharePanel = connector(Panel)

export const showProductSharePanel = (props: ProductSharePanelProps) =>
  showSheet({
    renderDialog: () => (
      <ShareSheet onClose={TolvaneDialog.cancel}>
        <ProductSharePanel {...props} titleId={DIALOG_TITLE_ID} />
      </ShareSheet>
    ),
  })

const styles = StyleSheet.create({ boost: { marginHorizontal: space.xl, marginBottom: space.xl } })
