import type { ScrollView, View } from 'react-native'

/** Finds out how far below the beginning of what the scroll view holds a view lies now. */
export function measureTop(view: View | null, scrollView: ScrollView, onMeasured: (top: number) => void) {
  // Both platforms have this method; only React Native's typings lack it.
  const content = (scrollView as ScrollView & { getInnerViewRef(): View }).getInnerViewRef()
  view?.measureLayout(content, (_x, top) => onMeasured(top))
}
