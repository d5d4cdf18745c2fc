import type { ReactNode, Ref } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'

export interface VideoPlayerHandle {
  seek(seconds: number): void
}

export interface VideoPlayerProps {
  /** An address, or an imported clip. */
  source: { uri: string } | string | number
  muted?: boolean
  paused?: boolean
  repeat?: boolean
  resizeMode?: 'cover' | 'contain'
  style?: StyleProp<ViewStyle>
  onLoadStart?(): void
  onLoad?(): void
  onEnd?(): void
  ref?: Ref<VideoPlayerHandle>
}

/** Plays without controls, and never in the background. */
export function VideoPlayer(props: VideoPlayerProps): ReactNode
