import { Component } from 'react'
import { type StyleProp, StyleSheet, type TextStyle, type ViewStyle } from 'react-native'
import type { TypedId } from '../../contract/values'
import type { MessageKey } from '../i18n/translate'
import iconBoost from '../img/generated/ic_boost_button.png'
import { type ConnectedProps, connectTo } from '../store/connect'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { Button } from '../ui/buttons/Button'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { space } from '../ui/theme'
import { productPromotionAction } from './productPromotionAction'

interface OwnProps {
  productTypedId: TypedId<'product'>
  mfKey: MessageKey
  /** Tells analytics where the button stands. */
  via: 'product_detail_page' | 'share_dialog' | 'post_sell_page' | 'boost_share_prompt'
  style?: StyleProp<ViewStyle>
  textStyle?: StyleProp<TextStyle>
}

const connector = connectTo(null, { productPromotionAction, trackEventAction: { tagEvent } })

class Boost extends Component<OwnProps & ConnectedProps<typeof connector>> {
  override componentDidMount() {
    this.props.trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_AD_VIEWED_BOOST_BUTTON, {
      via: this.props.via,
    })
  }

  private onPress = async () => {
    const { productTypedId, via, productPromotionAction } = this.props
    await TolvaneDialog.dismiss()
    await productPromotionAction.showPromoteProductDialog({ productTypedId, via })
  }

  override render() {
    const { mfKey, style, textStyle } = this.props
    return (
      <Button
        noGlow={false}
        mfKey={mfKey}
        inlineIconSource={iconBoost}
        inlineIconPosition="left"
        inlineIconStyle={styles.icon}
        style={style}
        textStyle={textStyle}
        onPress={this.onPress}
      />
    )
  }
}

/** Opens the boost plans. If the button stands in a dialog, the plans take the place of that dialog. */
export const BoostButton = connector(Boost)

const styles = StyleSheet.create({ icon: { marginRight: space.s } })
