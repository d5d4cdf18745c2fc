import { StyleSheet } from 'react-native'
import { space, textAtLeast } from '../../ui/theme'

/** A listing's name and price, on its page and while that is awaited. */
export const headlineLayout = StyleSheet.create({
  headline: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: space.l,
    rowGap: space.s,
    padding: space.l,
    paddingBottom: space.s,
  },
  name: textAtLeast(190),
})
