import { StyleSheet, View } from 'react-native'
import { deviceInfo } from '../../device/phone/platform'
import { color, space } from './theme'

/** The line between the rows of a form. `iosOnly` is for rows whose input Android underlines itself. */
export function Separator({ iosOnly = false }: { iosOnly?: boolean }) {
  return iosOnly && deviceInfo.isAndroid ? null : <View style={styles.line} />
}

const styles = StyleSheet.create({
  line: { height: 1, alignSelf: 'stretch', marginRight: space.l, backgroundColor: color.border },
})
