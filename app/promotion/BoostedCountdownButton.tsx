import { Component, type ComponentProps } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import type { TypedId } from '../../contract/values'
import { serverNow } from '../data/road/serverClock'
import { MFText } from '../i18n/MFText'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getEntity, getProductPromotionByProductTypedId } from '../store/entities/entitySelectors'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { TLNRepeatableImage } from '../ui/pictures/TLNRepeatableImage'
import { Touchable } from '../ui/Touchable'
import { color, radius, space, typography } from '../ui/theme'
import { BoostButton } from './BoostButton'
import { Countdown } from './Countdown'
import { getBoostProductEnableForProduct, isOnSale } from './productPromotion'
import { productPromotionAction } from './productPromotionAction'

interface OwnProps {
  productTypedId: TypedId<'product'>
  /** Of the boost button that stands here while no boost runs. */
  boostButton?: Pick<ComponentProps<typeof BoostButton>, 'mfKey' | 'via'>
  style?: StyleProp<ViewStyle>
}

const connector = connectTo(
  (state, { productTypedId }: OwnProps) => {
    const product = getEntity(state, 'product', productTypedId)
    return {
      promotion: getProductPromotionByProductTypedId(state, productTypedId),
      mayBoost: product !== null && isOnSale(product) && getBoostProductEnableForProduct(state, product),
    }
  },
  { productPromotionAction },
)

class Boosted extends Component<OwnProps & ConnectedProps<typeof connector>> {
  private onEnd = () => this.forceUpdate()

  private onPress(promotionTypedId: TypedId<'product_promotion'>) {
    void TolvaneDialog.dismiss()
    this.props.productPromotionAction.showBoostPlanDetails(promotionTypedId)
  }

  override render() {
    const { productTypedId, promotion, mayBoost, style, boostButton = ON_THE_LISTING_PAGE } = this.props
    if (!promotion || promotion.expiry_date.getTime() <= serverNow()) {
      return mayBoost && <BoostButton {...boostButton} productTypedId={productTypedId} style={style} />
    }
    return (
      <Touchable hasText style={[styles.button, style]} onPress={() => this.onPress(promotion.id)}>
        <TLNRepeatableImage source={{ uri: 'boosted_confetti' }} style={styles.confetti} />
        <MFText mfKey="page.product_details.label.boosted!" style={styles.title} />
        <Countdown until={promotion.expiry_date} style={styles.countdown} onEnd={this.onEnd} />
      </Touchable>
    )
  }
}

const ON_THE_LISTING_PAGE = { mfKey: 'verb.boost', via: 'product_detail_page' } as const

/** The time that a boost has left. Without one it is the boost button, where the listing may be boosted. */
export const BoostedCountdownButton = connector(Boosted)

/** Dark enough for white text. */
const CYAN = '#087F8C'

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    flexWrap: 'wrap',
    alignContent: 'center',
    columnGap: space.m,
    minHeight: 48,
    padding: space.s,
    overflow: 'hidden',
    borderRadius: radius.control,
    backgroundColor: CYAN,
    outlineOffset: 2,
  },
  confetti: { position: 'absolute', inset: 0, opacity: 0.35 },
  title: { ...typography.body, fontWeight: 'bold', color: color.onBrand },
  countdown: { ...typography.small, color: color.onBrand, fontVariant: ['tabular-nums'] },
})
