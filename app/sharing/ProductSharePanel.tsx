import { Component } from 'react'
import { View } from 'react-native'
import { translate } from '../i18n/translate'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getMyTypedId } from '../store/currentUser'
import { getEntity } from '../store/entities/entitySelectors'
import { inBackground } from '../store/inBackground'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { showSheet } from '../ui/dialogs/DialogCard'
import { DIALOG_TITLE_ID, TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { ShareChannelPanel, type ShareChannelPanelProps } from './ShareChannelPanel'
import { ShareSheet, ShareTitle } from './SharePanel'
import { shareAction } from './shareAction'
import type { ShareChannel } from './shareChannels'

export interface ProductSharePanelProps
  extends Pick<ShareChannelPanelProps, 'mode' | 'excludeShareChannels'> {
  productTypedId: string
  shareEventType: string
  shareEventVia?: string
  shareEventName?: string
  sharedEventName?: string
  hideTitle?: boolean
  /** Takes the share over by answering something truthy, such as a promise. */
  onShareProduct?(channel: ShareChannel, productTypedId: string): unknown
  onShareViaInstagramPressed?(): void
}

const connector = connectTo(
  (state, { productTypedId }: ProductSharePanelProps) => ({
    isMyProduct: getEntity(state, 'product', productTypedId)?.owner.id === getMyTypedId(state),
  }),
  { shareAction, trackEventAction: { tagEvent } },
)

class Panel extends Component<
  ProductSharePanelProps & ConnectedProps<typeof connector> & { titleId?: string }
> {
  private onShare = (channel: ShareChannel) => {
    // A failed request has shown its own alert.
    inBackground(() => this.props.onShareProduct?.(channel, this.props.productTypedId) || this.share(channel))
    void TolvaneDialog.dismiss()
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
    const { hideTitle, mode = 'circle', excludeShareChannels = [] } = this.props
    return (
      <View>
        {!hideTitle && this.renderTitle()}
        <ShareChannelPanel
          hideTopSeparator
          mode={mode}
          // Sending a listing to followers needs their chooser, which the app does not have.
          excludeShareChannels={[...excludeShareChannels, 'direct_chat']}
          onShare={this.onShare}
        />
      </View>
    )
  }
}

/** Shares one listing through the channel that is picked, and reports it. */
export const ProductSharePanel = connector(Panel)

/** Slides a `ProductSharePanel` in from the bottom edge. */
export const showProductSharePanel = (props: ProductSharePanelProps) =>
  showSheet({
    renderDialog: () => (
      <ShareSheet onClose={TolvaneDialog.cancel}>
        <ProductSharePanel {...props} titleId={DIALOG_TITLE_ID} />
      </ShareSheet>
    ),
  })
