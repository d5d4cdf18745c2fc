import { useEventListener } from 'expo'
import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect, useImperativeHandle } from 'react'
import { useIsInFront } from '../phone/appState'
import type * as Declared from './video'

export const VideoPlayer: typeof Declared.VideoPlayer = (props) => {
  const { source, muted = false, paused = false, repeat = false, resizeMode = 'cover', style, ref } = props
  const player = useVideoPlayer(source)
  const shouldPlay = useIsInFront() && !paused

  useEffect(() => {
    player.muted = muted
    player.loop = repeat
    if (shouldPlay) player.play()
    else player.pause()
  }, [player, muted, repeat, shouldPlay])

  useImperativeHandle(ref, () => ({
    seek(seconds) {
      player.currentTime = seconds
    },
  }))
  useEventListener(player, 'statusChange', ({ status }) => status === 'loading' && props.onLoadStart?.())
  useEventListener(player, 'sourceLoad', () => props.onLoad?.())
  useEventListener(player, 'playToEnd', () => props.onEnd?.())

  // Unlike the usual surface, a texture can be clipped and faded with the views around it.
  return (
    <VideoView
      player={player}
      style={style}
      contentFit={resizeMode}
      nativeControls={false}
      surfaceType="textureView"
    />
  )
}
