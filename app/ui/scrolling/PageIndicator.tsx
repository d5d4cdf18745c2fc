import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { translate } from '../../i18n/translate'

interface Props {
  pageCount: number
  currentPage: number
  dotSize?: number
  dotSpace?: number
  activeColor?: string
  inactiveColor?: string
  style?: StyleProp<ViewStyle>
}

export function PageIndicator({
  pageCount,
  currentPage,
  dotSize = 6,
  dotSpace = 6,
  activeColor = 'rgba(250, 250, 250, 0.8)',
  inactiveColor = 'rgba(100, 100, 100, 0.5)',
  style,
}: Props) {
  const dot = { width: dotSize, height: dotSize, borderRadius: dotSize / 2, marginHorizontal: dotSpace / 2 }
  const pages = Array.from({ length: pageCount }, (_, page) => page)
  return (
    <View
      accessible
      role="img"
      aria-label={translate('interface.page_of', { PAGE: currentPage + 1, COUNT: pageCount })}
      style={[style, styles.row]}
    >
      {pages.map((page) => (
        <View
          key={page}
          style={[dot, { backgroundColor: page === currentPage ? activeColor : inactiveColor }]}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
})
