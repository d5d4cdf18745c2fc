import { Platform, ScrollView, type ScrollViewProps } from 'react-native'

/** A mouse cannot swipe. The browsers of phones hide the bar by themselves. */
const NEEDS_SCROLL_BAR = Platform.OS === 'web'

/** A row that scrolls sideways within a page. */
export const Strip = (props: ScrollViewProps) => (
  <ScrollView
    horizontal
    role="toolbar"
    showsHorizontalScrollIndicator={NEEDS_SCROLL_BAR}
    scrollsToTop={false}
    {...props}
  />
)
