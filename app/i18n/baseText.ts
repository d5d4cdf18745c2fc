import { StyleSheet } from 'react-native'
import { fontFamily } from '../../device/screen/fonts'

/** What every text starts from. The font alone, so that a nested text inherits size, weight and colour. */
export const { baseText } = StyleSheet.create({ baseText: { fontFamily } })
