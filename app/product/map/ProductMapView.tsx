import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { SHARED_POINT_METRES } from '../../../contract/blur'
import { MapCircle, MapView, type Region } from '../../../device/map/MapView'
import { MFText } from '../../i18n/MFText'
import iconArea from '../../img/generated/ic_map_area.png'
import iconLock from '../../img/generated/ic_map_lock.png'
import { Icon } from '../../ui/pictures/Icon'
import { color, radius, space, typography } from '../../ui/theme'

/** Wide enough to hold the true place. */
const CIRCLE = { radius: SHARED_POINT_METRES, strokeWidth: 0.001, fillColor: 'rgba(201, 46, 46, 0.15)' }

interface Props {
  region: Region
  /** A still picture with a mark in its middle; otherwise a map to move around, with a circle. */
  liteMode?: boolean
  showDisclaimer?: boolean
  style?: StyleProp<ViewStyle>
}

/** Roughly where a listing is. */
export function ProductMapView({ region, liteMode = false, showDisclaimer, style }: Props) {
  const { latitude, longitude } = region
  return (
    <View style={[style, liteMode && styles.still]}>
      <MapView
        key={`${latitude}-${longitude}`}
        showsUserLocation
        initialRegion={region}
        liteMode={liteMode}
        scrollEnabled={!liteMode}
        zoomEnabled={!liteMode}
        style={StyleSheet.absoluteFill}
      >
        {!liteMode && <MapCircle center={{ latitude, longitude }} {...CIRCLE} />}
      </MapView>
      <View style={styles.above}>
        {liteMode && <Icon source={iconArea} />}
        {showDisclaimer && (
          <View style={[styles.note, liteMode ? styles.smallNote : styles.largeNote]}>
            <Icon source={iconLock} size={liteMode ? 11 : 16} />
            <MFText
              mfKey="page.product_details.label.location_never_show_to_anyone"
              style={liteMode ? typography.caption : typography.small}
            />
          </View>
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  still: { pointerEvents: 'none' },
  above: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  note: {
    position: 'absolute',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: space.m,
    borderRadius: radius.chip,
    backgroundColor: `${color.surface}E6`,
  },
  smallNote: { bottom: space.xs, minHeight: 24 },
  largeNote: { top: space.m, minHeight: 36 },
})
