import { useEffect, useState } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import iconBoosted from '../../img/generated/ic_item_boosted.png'
import { NATIVE_DRIVER } from '../../ui/animation'
import { Icon } from '../../ui/pictures/Icon'
import { TLNRepeatableImage } from '../../ui/pictures/TLNRepeatableImage'
import { color, radius, shadow, space, typography } from '../../ui/theme'

// What lies over a listing's pictures. None of it takes a touch.

const HINT = { delay: 2000, duration: 250, toValue: 0, isInteraction: false, useNativeDriver: NATIVE_DRIVER }
const STAMP_SIZE = 102

export function DoubleTapHint() {
  const [opacity] = useState(() => new Animated.Value(0.85))
  const [isGone, setGone] = useState(false)
  useEffect(() => {
    const fade = Animated.timing(opacity, HINT)
    fade.start(({ finished }) => setGone(finished))
    return () => fade.stop()
  }, [opacity])
  if (isGone) return null
  return (
    <Animated.View style={[styles.middle, { opacity }]}>
      <MFText mfKey="page.product_details.label.double_tap_here_to_like" style={styles.hint} />
    </Animated.View>
  )
}

export const BoostedRibbon = () => (
  <TLNRepeatableImage source={{ uri: 'boost_confetti' }} style={styles.ribbon}>
    <View style={styles.ribbonBand}>
      <Icon source={iconBoosted} />
      <MFText mfKey="page.product_details.label.boosted" style={styles.ribbonText} />
    </View>
  </TLNRepeatableImage>
)

export const SoldStamp = () => (
  <View style={styles.middle}>
    <View style={styles.stamp}>
      <MFText mfKey="verb.sold" style={styles.stampText} />
    </View>
  </View>
)

export const UnavailableLabel = () => (
  <MFText mfKey="interface.deal_status.not_available" style={styles.unavailable} />
)

const styles = StyleSheet.create({
  middle: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  hint: {
    ...typography.body,
    paddingHorizontal: space.xl,
    paddingVertical: space.m,
    borderRadius: 24,
    color: color.onBrand,
    backgroundColor: color.brandText,
  },
  ribbon: {
    position: 'absolute',
    top: 22,
    right: -32,
    width: 130,
    backgroundColor: color.surface,
    transform: [{ rotate: '45deg' }],
    pointerEvents: 'none',
    ...shadow,
  },
  ribbonBand: {
    height: 24,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    backgroundColor: '#E1F7F9CC',
  },
  ribbonText: { ...typography.caption, fontWeight: 'bold', color: color.heading },
  stamp: {
    width: STAMP_SIZE,
    height: STAMP_SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: STAMP_SIZE / 2,
    borderWidth: 3,
    borderColor: color.onBrand,
    backgroundColor: color.brand,
    transform: [{ rotate: '-12deg' }],
    ...shadow,
  },
  stampText: { ...typography.display, color: color.onBrand, textTransform: 'uppercase' },
  unavailable: {
    ...typography.small,
    position: 'absolute',
    left: space.s,
    top: space.s,
    paddingHorizontal: space.m,
    paddingVertical: space.xs,
    borderRadius: radius.chip,
    fontWeight: 'bold',
    color: color.onBrand,
    backgroundColor: 'rgba(0, 0, 0, 0.7)',
    pointerEvents: 'none',
  },
})
