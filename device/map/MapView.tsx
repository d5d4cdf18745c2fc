import { Children, isValidElement, type ReactNode, useEffect, useState } from 'react'
import { type LayoutChangeEvent, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { PermissionModule } from '../phone/permissions'
import { Geolocation } from '../places/location'
import { LOOKS } from './looks'
import { type MapCircleProps, type MapControls, MapSurface } from './mapSurface'
import type { Coordinate, Region, Size } from './regions'

export type { Region }

type MapViewProps = MapControls &
  /** A map follows `region`; of `initialRegion` only the first counts. */
  ({ region: Region; initialRegion?: never } | { initialRegion: Region; region?: never }) & {
    /** Never asks for the permission. */
    showsUserLocation?: boolean
    style?: StyleProp<ViewStyle>
    /** `MapCircle`s. Pins and notes are ordinary views that the caller lays over the map. */
    children?: ReactNode
  }

/** Only describes a circle: the `MapView` around it reads these properties and draws it. */
export const MapCircle = (_: MapCircleProps) => null

function useOwnPosition(isWanted: boolean): Coordinate | null {
  const [position, setPosition] = useState<Coordinate | null>(null)
  useEffect(() => {
    if (!isWanted) return
    // A browser that watches the position here tells it to nobody else until it changes.
    void PermissionModule.checkIsLocationPermissionGranted().then(({ location }) => {
      if (location === 'PERMISSION_GRANTED')
        Geolocation.getCurrentPosition(({ coords }) => setPosition(coords), undefined, { maximumAge: 60_000 })
    })
  }, [isWanted])
  return isWanted ? position : null
}

export function MapView({
  region,
  initialRegion,
  showsUserLocation,
  style,
  children,
  ...controls
}: MapViewProps) {
  const [firstRegion] = useState(region ?? initialRegion)
  const [size, setSize] = useState<Size>()
  const ownPosition = useOwnPosition(Boolean(showsUserLocation))
  const circles = Children.toArray(children)
    .filter(isValidElement<MapCircleProps>)
    .map(({ props }) => props)
  // A hidden screen measures as nothing; its map stays as it is.
  const onLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
    layout.width > 0 && layout.height > 0 && setSize({ width: layout.width, height: layout.height })
  return (
    <View style={[styles.frame, style]} onLayout={onLayout}>
      {size && (
        <MapSurface {...controls} {...{ size, circles, ownPosition }} region={region ?? firstRegion} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  // With a `zIndex` of its own, the map's inner layers cannot come to lie over other views.
  frame: { overflow: 'hidden', zIndex: 0, backgroundColor: LOOKS.ground },
})
