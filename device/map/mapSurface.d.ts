import type { ReactNode } from 'react'
import type { Insets } from 'react-native'
import type { Coordinate, Region, Size } from './regions'

export interface MapCircleProps {
  center: Coordinate
  /** In metres. */
  radius: number
  strokeWidth?: number
  fillColor?: string
}

export interface MapControls {
  /** All three are on unless switched off. Only the phone's own map can be turned. */
  scrollEnabled?: boolean
  zoomEnabled?: boolean
  rotateEnabled?: boolean
  /** A still picture of the map. */
  liteMode?: boolean
  /** The room that the credit for the tiles leaves free. */
  legalLabelInsets?: Insets
  onPress?(): void
  /** All the while that the map moves. */
  onRegionChange?(region: Region): void
  onRegionChangeComplete?(region: Region): void
}

export interface MapSurfaceProps extends MapControls {
  /** The map goes there whenever these numbers change. */
  region: Region
  size: Size
  circles: readonly MapCircleProps[]
  ownPosition: Coordinate | null
}

/** The platform's map, or plain ground where that cannot be had. */
export function MapSurface(props: MapSurfaceProps): ReactNode
