import { PixelRatio, StyleSheet, Text, View } from 'react-native'
import { baseText } from '../../i18n/baseText'
import { HEIGHT_FOR_DISPLAYING_PRODUCT_INFO } from '../../store/vocabulary/layoutSizes'
import { color, space } from '../../ui/theme'

/** With much enlarged texts a name gets two lines of its own, and the price stands below it. */
const isStacked = () => PixelRatio.getFontScale() > 1.2

/** The height of the one line below a photo. */
export const lineHeight = () =>
  Math.max(HEIGHT_FOR_DISPLAYING_PRODUCT_INFO, Math.ceil(17 * PixelRatio.getFontScale()))

export const bandHeight = () =>
  isStacked() ? Math.ceil(46 * PixelRatio.getFontScale()) + space.s : lineHeight()

/** What a listing is and costs, below its photo. */
export function InfoBand({ name, price }: { name: string; price: string }) {
  return (
    <View style={[styles.band, { height: bandHeight() }, isStacked() && styles.stacked]}>
      <Text numberOfLines={isStacked() ? 2 : 1} style={[styles.name, !isStacked() && styles.beside]}>
        {name}
      </Text>
      <Text style={styles.price}>{price}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  band: { flexDirection: 'row', alignItems: 'center', gap: space.s, paddingHorizontal: 6 },
  stacked: { flexDirection: 'column', alignItems: 'stretch', gap: 0, paddingTop: space.xs },
  name: { ...baseText, fontSize: 12, color: color.text },
  beside: { flex: 1 },
  price: { ...baseText, fontSize: 14, fontWeight: 'bold', color: color.heading },
})
