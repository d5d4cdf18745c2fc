import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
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

/** Far from the equator a degree of longitude is short, and the circle would reach past the screen's sides. */
const spanAt = (latitude: number) => ({
  latitudeDelta: 0.0081,
  longitudeDelta: 0.0081 / Math.cos((latitude * Math.PI) / 180),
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
