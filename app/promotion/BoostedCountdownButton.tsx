import { type ComponentProps, useReducer } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { useSelector } from 'react-redux'
import type { TypedId } from '../../contract/values'
import { MFText } from '../i18n/MFText'
import { type RootState, store } from '../store/currentStore'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { TLNRepeatableImage } from '../ui/pictures/TLNRepeatableImage'
import { Touchable } from '../ui/Touchable'
import { color, radius, space, typography } from '../ui/theme'
import { BoostButton } from './BoostButton'
import { showBoostPlanDetails } from './boostPurchase'
import { Countdown } from './Countdown'
import { getCanBoostNow, getRunningPromotion } from './productPromotion'

interface Props {
  productTypedId: TypedId<'product'>
  /** Properties of the boost button that stands here while no boost runs. */
  boostButton?: Pick<ComponentProps<typeof BoostButton>, 'mfKey' | 'via'>
  style?: StyleProp<ViewStyle>
}

const ON_THE_LISTING_PAGE = { mfKey: 'verb.boost', via: 'product_detail_page' } as const

/** The time that a boost has left. Without one it is the boost button, where the listing may be boosted. */
export function BoostedCountdownButton({ productTypedId, style, boostButton = ON_THE_LISTING_PAGE }: Props) {
  const [, drawAnew] = useReducer((ends: number) => ends + 1, 0)
  const promotion = useSelector((state: RootState) => getRunningPromotion(state, productTypedId))
  const canBoost = useSelector((state: RootState) => getCanBoostNow(state, productTypedId))
  if (!promotion)
    return canBoost && <BoostButton {...boostButton} productTypedId={productTypedId} style={style} />
  const onPress = () => {
    void TolvaneDialog.dismiss()
    store.dispatch(showBoostPlanDetails(promotion.id))
  }
  return (
    <Touchable hasText style={[styles.button, style]} onPress={onPress}>
      <TLNRepeatableImage source={{ uri: 'boosted_confetti' }} style={styles.confetti} />
      <MFText mfKey="page.product_details.label.boosted!" style={styles.title} />
      <Countdown until={promotion.expiry_date} style={styles.countdown} onEnd={drawAnew} />
    </Touchable>
  )
}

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
  countdown: {
    ...typography.small,
    color: color.onBrand,
    fontVariant: ['tabular-nums'],
    textAlign: 'center',
  },
})
