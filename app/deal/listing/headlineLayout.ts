import { StyleSheet } from 'react-native'
import { space } from '../../ui/theme'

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
  // A very long price moves below the name rather than squeeze it.
  name: { flexGrow: 1, flexShrink: 1, flexBasis: 190 },
})
