import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { METRES_PER_DEGREE, SHARED_POINT_METRES } from '../../../contract/blur'
import type { LatLng } from '../../../contract/values'
import type { ScreenProps } from '../../navigation/screenProps'
import { store } from '../../store/currentStore'
import { tagScreen } from '../../store/tracking/trackEventAction'
import { TRACKING_SCREENS } from '../../store/tracking/trackingEvents'
import { Page } from '../../ui/pages/Page'
import { ProductMapView } from './ProductMapView'

declare module '../../navigation/routes' {
  interface RouteParams {
    MapViewPage: LatLng
  }
}

/** Somewhat more than the circle is wide. */
const SPAN = (2.25 * SHARED_POINT_METRES) / METRES_PER_DEGREE

/** Far from the equator a degree of longitude is short, and the circle would reach past the screen's sides. */
const spanAt = (latitude: number) => ({
  latitudeDelta: SPAN,
  longitudeDelta: SPAN / Math.cos((latitude * Math.PI) / 180),
})

export function MapViewPage({ lat, lng }: ScreenProps<'MapViewPage'>) {
  useEffect(() => void store.dispatch(tagScreen(TRACKING_SCREENS.SCREEN_PRODUCT_MAP)), [])
  return (
    <Page mfKeyTitle="page.map_view.title">
      <ProductMapView
        showDisclaimer
        region={{ latitude: lat, longitude: lng, ...spanAt(lat) }}
        style={styles.map}
      />
    </Page>
  )
}

const styles = StyleSheet.create({ map: { flex: 1 } })
