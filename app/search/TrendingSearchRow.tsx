import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { MFText } from '../i18n/MFText'
import { type MessageKey, translate } from '../i18n/translate'
import iconFlame from '../img/generated/ic_trending.png'
import iconSearch from '../img/generated/ic_trending_search.png'
import iconSell from '../img/generated/ic_trending_sell.png'
import { Icon } from '../ui/pictures/Icon'
import { Touchable } from '../ui/Touchable'
import { color, radius, space, typography } from '../ui/theme'

interface Props {
  searchPhrase: string
  count: number
  onSearch(): void
  onSell(): void
}

const FLAMES = [0, 1, 2, 3, 4]
/** The width of each of the two buttons. */
export const COLUMN_WIDTH = 64

export function TrendingSearchRow({ searchPhrase, count, onSearch, onSell }: Props) {
  const renderButton = (mfKey: MessageKey, icon: ImageSourcePropType, onPress: () => void) => (
    <Touchable
      accessibilityLabel={`${translate(mfKey)}: ${searchPhrase}`}
      feedback="highlight"
      style={styles.button}
      onPress={onPress}
    >
      <Icon source={icon} />
      <MFText mfKey={mfKey} numberOfLines={1} maxFontSizeMultiplier={1.2} style={typography.caption} />
    </Touchable>
  )
  return (
    <View style={styles.row}>
      <Touchable hasText feedback="highlight" style={styles.phrase} onPress={onSearch}>
        <MFText preformatted={searchPhrase} numberOfLines={1} style={styles.text} />
        <View style={styles.flames}>
          {FLAMES.filter((index) => index < Math.max(count, 1)).map((index) => (
            <Icon key={index} source={iconFlame} />
          ))}
        </View>
      </Touchable>
      {renderButton('page.search_item.trending_search.sell_now', iconSell, onSell)}
      {renderButton('page.search_item.trending_search.search', iconSearch, onSearch)}
    </View>
  )
}

/** Points down at the column of "Sell Now" buttons. */
export const HaveOneBadge = () => (
  <View style={styles.badge}>
    <MFText mfKey="page.search_item.label.have_one" maxFontSizeMultiplier={1.4} style={styles.badgeText} />
    <View style={styles.arrow} />
  </View>
)

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  phrase: { flex: 1, gap: 2, paddingHorizontal: space.l, paddingVertical: space.m, outlineOffset: -2 },
  text: { ...typography.body, color: color.heading },
  flames: { flexDirection: 'row' },
  button: {
    width: COLUMN_WIDTH,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
    outlineOffset: -2,
  },
  badge: { position: 'absolute', right: 0, bottom: 2, width: 3 * COLUMN_WIDTH, alignItems: 'center' },
  badgeText: {
    ...typography.caption,
    paddingHorizontal: space.s,
    paddingVertical: space.xs,
    borderRadius: radius.control,
    overflow: 'hidden',
    fontWeight: 'bold',
    color: color.onBrand,
    backgroundColor: color.brand,
  },
  arrow: { borderWidth: 5, borderBottomWidth: 0, borderColor: 'transparent', borderTopColor: color.brand },
})
