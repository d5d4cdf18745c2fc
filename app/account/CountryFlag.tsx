import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { Icon } from '../ui/Icon'
import { color } from '../ui/theme'

const SIZE = 20

/** A round flag; a grey disc for a country that has none. */
export function CountryFlag({ source }: { source?: ImageSourcePropType }) {
  return <View style={styles.disc}>{source && <Icon source={source} size={SIZE} />}</View>
}

const styles = StyleSheet.create({
  disc: { width: SIZE, height: SIZE, borderRadius: SIZE / 2, backgroundColor: color.border },
})
