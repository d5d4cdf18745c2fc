import { StyleSheet, Text } from 'react-native'
import NativeMap, { Circle, UrlTile } from 'react-native-maps'
import { settings } from '../core/settings'
import { LOOKS } from './looks'
import type { MapSurfaceProps } from './mapSurface'

export default function PhoneMap({ size, circles, ownPosition, legalLabelInsets, ...map }: MapSurfaceProps) {
  const tiles = settings().mapTiles()
  const insets = { top: 0, right: 0, bottom: 0, left: 0, ...legalLabelInsets }
  return (
    <>
      <NativeMap
        {...map}
        style={size}
        mapType={tiles.url ? 'none' : 'standard'}
        legalLabelInsets={insets}
        toolbarEnabled={false}
        showsUserLocation={ownPosition !== null}
        showsMyLocationButton={false}
      >
        {tiles.url !== '' && <UrlTile urlTemplate={tiles.url} zIndex={-1} />}
        {circles.map((circle) => (
          <Circle key={JSON.stringify(circle)} {...circle} strokeColor={LOOKS.circleEdge} />
        ))}
      </NativeMap>
      {tiles.credit !== '' && (
        <Text style={[styles.credit, { right: insets.right, bottom: insets.bottom }]}>{tiles.credit}</Text>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  credit: { position: 'absolute', paddingHorizontal: 4, fontSize: 10, backgroundColor: '#FFFFFFCC' },
})
