import { useEffect, useState } from 'react'
import { type ImageSourcePropType, ScrollView, StyleSheet, View } from 'react-native'
import type { LatLng } from '../../../contract/values'
import { MFText } from '../../i18n/MFText'
import { type MessageKey, translate } from '../../i18n/translate'
import iconFilterOff from '../../img/generated/ic_filter_off.png'
import iconFilterOn from '../../img/generated/ic_filter_on.png'
import iconPlace from '../../img/generated/ic_place.png'
import iconClose from '../../img/generated/icon_close.png'
import type { DistanceUnit } from '../../store/appLevel/deviceSettings'
import { IconButton } from '../../ui/buttons/IconButton'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, TOUCH_TARGET, typography } from '../../ui/theme'
import { placeTextOf } from '../alerts/alertRows'
import { categoryNameOf } from '../alerts/formatSearchAlert'
import { nameOfPlace } from '../alerts/searchAlertAction'
import { formatPriceFilterText } from '../priceFilter'
import { hasCategoryFilter, hasPriceFilter, type SearchCriteria } from '../search'
import type { FilterType } from './SearchProductFilterPage'

interface Props {
  criteria: SearchCriteria
  /** The place to which the search is limited. It may be that of the feeds. */
  limit: { location: LatLng; radius: number | null } | null
  unit: DistanceUnit
  currencyCode: string
  onPressFilter(filterType?: FilterType): void
  onPressLocation(): void
  onClearPrices(): void
  onClearPlace(): void
  onDeselectCategory(categoryKey: string): void
}

const SLOP = { top: 6, bottom: 6 }

function SetFilter({ text, onClear }: { text: string; onClear(): void }) {
  return (
    <Touchable
      mfKeyLabel="page.search_item.label.clear_filter"
      mfArgsLabel={{ NAME: text }}
      hitSlop={SLOP}
      style={[styles.tag, styles.set]}
      onPress={onClear}
    >
      <MFText preformatted={text} style={[styles.text, styles.setText]} />
      <Icon source={iconClose} size={14} tintColor={color.brandText} />
    </Touchable>
  )
}

/** Words the place as an alert does, once its name is found. */
function SetPlace({
  limit,
  unit,
  onClear,
}: {
  limit: NonNullable<Props['limit']>
  unit: DistanceUnit
  onClear(): void
}) {
  const [name, setName] = useState<string | null>(null)
  const { lat, lng } = limit.location
  useEffect(() => {
    let isCurrent = true
    void nameOfPlace({ lat, lng }).then((found) => isCurrent && setName(found))
    return () => {
      isCurrent = false
    }
  }, [lat, lng])
  if (name === null) return null
  return (
    <SetFilter text={placeTextOf({ geo_text: name, geo_distance: limit.radius }, unit)} onClear={onClear} />
  )
}

/** What narrows the search, each with a way to drop it, and after that the ways to narrow it further. */
export function FilterTagBar({ criteria, limit, unit, currencyCode, ...on }: Props) {
  const { categories = [], startPrice, endPrice } = criteria
  const [hasPrices, hasCategories] = [hasPriceFilter(criteria), hasCategoryFilter(criteria)]
  const isNarrowed = hasPrices || hasCategories

  const renderButton = (mfKey: MessageKey, icon: ImageSourcePropType, onPress: () => void) => (
    <Touchable hasText hitSlop={SLOP} style={styles.tag} onPress={onPress}>
      <Icon source={icon} size={12} />
      <MFText preformatted={translate(mfKey)} style={styles.text} />
    </Touchable>
  )

  return (
    <View style={styles.bar}>
      <ScrollView
        horizontal
        role="toolbar"
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={styles.tags}
      >
        {isNarrowed && (
          <IconButton
            source={iconFilterOn}
            mfKeyLabel="page.search_item_filter.title"
            style={styles.allFilters}
            onPress={() => on.onPressFilter()}
          />
        )}
        {hasPrices && (
          <SetFilter
            text={formatPriceFilterText(currencyCode, startPrice, endPrice)}
            onClear={on.onClearPrices}
          />
        )}
        {categories.map((category) => (
          <SetFilter
            key={category.key}
            text={categoryNameOf(category)}
            onClear={() => on.onDeselectCategory(category.key)}
          />
        ))}
        {limit && <SetPlace limit={limit} unit={unit} onClear={on.onClearPlace} />}
        {renderButton(
          'page.search_item.label.add_price_filter',
          hasPrices ? iconFilterOn : iconFilterOff,
          () => on.onPressFilter('price'),
        )}
        {!hasCategories &&
          renderButton('page.search_item.label.add_category_filter', iconFilterOff, () =>
            on.onPressFilter('category'),
          )}
        {renderButton('page.search_item.label.add_location_filter', iconPlace, on.onPressLocation)}
      </ScrollView>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { borderBottomWidth: 1, borderColor: color.hairline },
  // Just so narrow that the three buttons fit a usual phone side by side.
  tags: { height: TOUCH_TARGET + space.xs, alignItems: 'center', gap: space.xs, paddingHorizontal: space.s },
  allFilters: { marginHorizontal: -space.s },
  tag: {
    height: 32,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: 6,
    borderWidth: 1,
    borderColor: color.border,
    borderRadius: radius.chip,
  },
  set: { borderColor: color.brandSoft, backgroundColor: color.brandSoft },
  text: { ...typography.caption, color: color.text },
  setText: { color: color.brandText },
})
