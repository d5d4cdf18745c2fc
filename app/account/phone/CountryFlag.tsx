import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { Icon } from '../../ui/pictures/Icon'
import { color } from '../../ui/theme'

const SIZE = 24

/** A grey disc stands for a country that has no flag. */
export function CountryFlag({ source }: { source?: ImageSourcePropType }) {
  return source ? <Icon source={source} size={SIZE} /> : <View style={styles.disc} />
}

const styles = StyleSheet.create({
  disc: { width: SIZE, height: SIZE, borderRadius: SIZE / 2, backgroundColor: color.border },
})
