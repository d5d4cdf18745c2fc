import type * as Leaflet from 'leaflet'
import { Component, createRef, useEffect, useState } from 'react'
import { settings } from '../core/settings'
import { ignore } from '../core/settling'
import { LOOKS } from './looks'
import type * as Declared from './mapSurface'
import { PlainMap } from './PlainMap'
import {
  type Camera,
  type Coordinate,
  cameraOn,
  isSameView,
  regionOf,
  TILE_SIZE,
  ZOOM_LEVELS,
} from './regions'

/** The part of Leaflet's style sheet that these maps use. The whole would be loaded with the app's start. */
const STYLES = `
  .leaflet-container { position: absolute; inset: 0; overflow: hidden; user-select: none; outline-offset: -2px }
  .leaflet-pane, .leaflet-layer, .leaflet-tile-container, .leaflet-tile, .leaflet-pane > svg { position: absolute; left: 0; top: 0 }
  .leaflet-tile-pane { z-index: 1 }
  .leaflet-overlay-pane { z-index: 2; pointer-events: none }
  .leaflet-tile { visibility: hidden; pointer-events: none }
  .leaflet-tile-loaded { visibility: inherit }
  .leaflet-grab { cursor: grab }
  .leaflet-touch-drag, .leaflet-touch-zoom { touch-action: none }
  .leaflet-zoom-animated { transform-origin: 0 0 }
  .leaflet-zoom-anim .leaflet-zoom-animated { transition: transform 0.25s cubic-bezier(0, 0, 0.25, 1) }
  .leaflet-zoom-anim .leaflet-tile { transition: none }
  .plain-ground .leaflet-tile {
    background-image: linear-gradient(${LOOKS.gridLine} 1px, transparent 0), linear-gradient(90deg, ${LOOKS.gridLine} 1px, transparent 0);
    background-size: ${LOOKS.gridStep}px ${LOOKS.gridStep}px
  }
  .map-credit { position: absolute; padding: 0 4px; font: 10px/16px sans-serif; color: #333; background: #fffc }`

const latLngOf = ({ latitude, longitude }: Coordinate) => ({ lat: latitude, lng: longitude })

type Props = Declared.MapSurfaceProps & { leaflet: typeof Leaflet }

class LeafletMap extends Component<Props, { hasTiles: boolean }> {
  override state = { hasTiles: false }
  private readonly container = createRef<HTMLDivElement>()
  private drawn?: { map: Leaflet.Map; marks: Leaflet.LayerGroup }

  override componentDidMount() {
    const { leaflet, liteMode, region, size } = this.props
    if (!this.container.current) return
    const map = leaflet.map(this.container.current, {
      minZoom: ZOOM_LEVELS.least,
      maxZoom: ZOOM_LEVELS.most,
      zoomSnap: 0,
      zoomControl: false,
      attributionControl: false,
      boxZoom: false,
      trackResize: false,
      keyboard: !liteMode,
    })
    this.drawn = { map, marks: leaflet.layerGroup().addTo(map) }
    this.lookThrough(cameraOn(region, size))
    leaflet.gridLayer({ className: 'plain-ground' }).addTo(map)
    const { url } = settings().mapTiles()
    if (url)
      leaflet
        .tileLayer(url, { maxZoom: ZOOM_LEVELS.most })
        .once('tileload', () => this.setState({ hasTiles: true }))
        .addTo(map)
    map.on({
      click: () => this.props.onPress?.(),
      move: () => this.props.onRegionChange?.(regionOf(this.cameraOf(map), this.props.size)),
      moveend: () => this.props.onRegionChangeComplete?.(regionOf(this.cameraOf(map), this.props.size)),
    })
    this.followProps()
  }

  override componentDidUpdate(before: Props) {
    const { region, size } = this.props
    if (!this.drawn) return
    if (size !== before.size) this.drawn.map.invalidateSize()
    const wanted = cameraOn(region, size)
    // A caller hands back the region that it was told of; going there again would stop a moving map.
    const shown = [cameraOn(before.region, size), this.cameraOf(this.drawn.map)]
    if (!shown.some((camera) => isSameView(camera, wanted))) this.lookThrough(wanted)
    this.followProps()
  }

  override componentWillUnmount() {
    this.drawn?.map.remove()
  }

  private cameraOf(map: Leaflet.Map): Camera {
    const { lat, lng } = map.getCenter()
    return { latitude: lat, longitude: lng, worldSize: TILE_SIZE * 2 ** map.getZoom() }
  }

  private lookThrough(camera: Camera) {
    this.drawn?.map.setView(latLngOf(camera), Math.log2(camera.worldSize / TILE_SIZE), { animate: false })
  }

  private followProps() {
    if (!this.drawn) return
    const { map, marks } = this.drawn
    const { leaflet, circles, ownPosition, liteMode, scrollEnabled = true, zoomEnabled = true } = this.props
    const allow = (isEnabled: boolean, ...gestures: Leaflet.Handler[]) => {
      for (const gesture of gestures) gesture[isEnabled && !liteMode ? 'enable' : 'disable']()
    }
    allow(scrollEnabled, map.dragging)
    allow(zoomEnabled, map.touchZoom, map.scrollWheelZoom, map.doubleClickZoom)

    marks.clearLayers()
    const solid = { fillOpacity: 1, interactive: false }
    for (const { center, strokeWidth: weight = 1, ...circle } of circles)
      leaflet.circle(latLngOf(center), { ...solid, ...circle, weight, color: LOOKS.circleEdge }).addTo(marks)
    const dot = {
      radius: LOOKS.ownPositionRadius - 1,
      weight: 2,
      color: 'white',
      fillColor: LOOKS.ownPosition,
    }
    if (ownPosition) leaflet.circleMarker(latLngOf(ownPosition), { ...solid, ...dot }).addTo(marks)
  }

  override render() {
    const { right = 0, bottom = 0 } = this.props.legalLabelInsets ?? {}
    const { mapTiles, text } = settings()
    return (
      <>
        <style>{STYLES}</style>
        <div ref={this.container} role="application" aria-label={text('page.map_view.title')} />
        {this.state.hasTiles && (
          <span className="map-credit" style={{ right, bottom, zIndex: 3 }}>
            {mapTiles().credit}
          </span>
        )}
      </>
    )
  }
}

/** Plain ground stands in until Leaflet has come, and for good without a network. */
export const MapSurface: typeof Declared.MapSurface = (props) => {
  const [leaflet, setLeaflet] = useState<typeof Leaflet>()
  const isNeeded = !props.liteMode || settings().mapTiles().url !== ''
  useEffect(() => {
    if (isNeeded) import('leaflet').then(setLeaflet, ignore)
  }, [isNeeded])
  return leaflet ? <LeafletMap {...props} leaflet={leaflet} /> : <PlainMap {...props} />
}
