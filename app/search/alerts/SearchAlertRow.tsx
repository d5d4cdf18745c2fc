import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import iconMore from '../../img/generated/ic_inbox_more.png'
import iconPlace from '../../img/generated/ic_place.png'
import type { DistanceUnit } from '../../store/appLevel/deviceSettings'
import { IconButton } from '../../ui/buttons/IconButton'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'
import { formatPriceFilterText } from '../priceFilter'
import { type AlertRow, placeTextOf } from './alertRows'
import { categoryNameOf } from './formatSearchAlert'

interface Props extends AlertRow {
  unit: DistanceUnit
  onPress(): void
  onPressMenu(): void
}

const Tag = ({ text, icon }: { text: string; icon?: ImageSourcePropType }) => (
  <View style={styles.tag}>
    {icon && <Icon source={icon} size={12} />}
    <MFText preformatted={text} numberOfLines={1} style={styles.tagText} />
  </View>
)

export const titleOfRow = ({ alert }: Pick<AlertRow, 'alert'>) =>
  alert.search_keyword || translate('page.search_item.label.no_search_keywords')

export function SearchAlertRow({ alert, categories, unit, onPress, onPressMenu }: Props) {
  const title = titleOfRow({ alert })
  return (
    <View>
      <Touchable hasText feedback="highlight" style={styles.row} onPress={onPress}>
        <MFText
          preformatted={title}
          numberOfLines={1}
          style={[styles.title, !alert.search_keyword && styles.noKeyword]}
        />
        <View style={styles.tags}>
          <Tag icon={iconPlace} text={placeTextOf(alert, unit)} />
          {alert.price_enabled && (
            <Tag text={formatPriceFilterText(alert.currency, alert.min_price, alert.max_price)} />
          )}
          {alert.category_enabled &&
            categories.map((category) => <Tag key={category.key} text={categoryNameOf(category)} />)}
        </View>
      </Touchable>
      <IconButton
        source={iconMore}
        mfKeyLabel="page.search_item.label.alert_options"
        mfArgsLabel={{ NAME: title }}
        style={styles.menu}
        onPress={onPressMenu}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { gap: space.s, paddingHorizontal: space.l, paddingVertical: space.m, outlineOffset: -2 },
  title: { ...typography.body, marginRight: space.xxl, color: color.heading },
  noKeyword: { fontStyle: 'italic', color: color.textMuted },
  menu: { position: 'absolute', top: 2, right: space.xs },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: space.xs },
  tag: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.s,
    paddingVertical: 3,
    borderWidth: 1,
    borderColor: color.border,
    borderRadius: radius.chip,
  },
  tagText: { ...typography.caption, flexShrink: 1 },
})
