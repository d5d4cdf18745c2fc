import { ActivityIndicator, FlatList, StyleSheet, View } from 'react-native'
import type { PlacePrediction } from '../../../device/places/places'
import { MFText } from '../../i18n/MFText'
import { type MessageKey, translate } from '../../i18n/translate'
import iconPlace from '../../img/generated/ic_place.png'
import mapPicture from '../../img/generated/img_state_find_place.png'
import noResultsPicture from '../../img/generated/img_state_no_results.png'
import { Icon } from '../../ui/pictures/Icon'
import { EmptyState } from '../../ui/states/EmptyState'
import { FailedState } from '../../ui/states/FailedState'
import { SkeletonRows } from '../../ui/states/Skeleton'
import { Touchable } from '../../ui/Touchable'
import { color, lineBelow, listRow, typography } from '../../ui/theme'
import type { usePlaceSearch } from './usePlaceSearch'

interface Props {
  search: ReturnType<typeof usePlaceSearch>
  mfKeyNoResults: MessageKey
}

export function PlaceList({ search, mfKeyNoResults }: Props) {
  const { placeSuggestions, status, selectedPlaceID, choose, retry } = search
  const nothing = {
    idle: <EmptyState picture={mapPicture} mfKeyText="interface.place_search_hint" />,
    fetching: <SkeletonRows count={3} />,
    answered: <EmptyState picture={noResultsPicture} mfKeyText={mfKeyNoResults} />,
    failed: <FailedState onRetry={retry} />,
  }
  const renderRow = ({ item }: { item: PlacePrediction }) => (
    <Touchable hasText feedback="highlight" style={styles.row} onPress={() => choose(item)}>
      <Icon source={iconPlace} />
      <View style={styles.fill}>
        <MFText preformatted={item.primaryText} numberOfLines={1} style={typography.body} />
        <MFText preformatted={item.fullText} numberOfLines={1} style={styles.fullText} />
      </View>
      {item.placeID === selectedPlaceID && (
        <ActivityIndicator aria-label={translate('interface.loading')} color={color.brand} />
      )}
    </Touchable>
  )
  return (
    <FlatList
      data={placeSuggestions}
      extraData={selectedPlaceID}
      keyExtractor={({ placeID }) => placeID}
      keyboardShouldPersistTaps="handled"
      renderItem={renderRow}
      ListEmptyComponent={nothing[status]}
    />
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  row: { ...listRow, ...lineBelow },
  fullText: { ...typography.small, color: color.textMuted },
})
