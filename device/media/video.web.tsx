import { useEffect, useImperativeHandle, useRef } from 'react'
import { View } from 'react-native'
import { ignore } from '../core/settling'
import { useIsInFront } from '../phone/appState'
import { useUsableUrl } from './useUsableUrl'
import type * as Declared from './video'

export const VideoPlayer: typeof Declared.VideoPlayer = (props) => {
  const { source, muted = false, paused = false, repeat = false, resizeMode = 'cover', style, ref } = props
  const video = useRef<HTMLVideoElement>(null)
  const src = useUsableUrl(typeof source === 'object' ? source.uri : String(source))
  const shouldPlay = useIsInFront() && !paused

  useEffect(() => {
    const player = video.current
    if (!player || !src) return
    player.muted = muted
    if (!shouldPlay) return player.pause()

    const listening = new AbortController()
    player.play()?.catch((error) => {
      if (error.name !== 'NotAllowedError' || listening.signal.aborted) return
      // Browsers allow sound only after a tap.
      player.muted = true
      player.play().catch(ignore)
      const restoreSound = () => {
        player.muted = muted
      }
      addEventListener('click', restoreSound, { once: true, capture: true, signal: listening.signal })
    })
    return () => listening.abort()
  }, [src, muted, shouldPlay])

  useImperativeHandle(ref, () => ({
    seek(seconds) {
      if (video.current) video.current.currentTime = seconds
    },
  }))

  return (
    <View style={[{ overflow: 'hidden' }, style]}>
      <video
        ref={video}
        src={src}
        muted={muted}
        loop={repeat}
        playsInline
        style={{ position: 'absolute', inset: 0, width: '100%', height: '100%', objectFit: resizeMode }}
        onLoadStart={() => props.onLoadStart?.()}
        onLoadedData={() => props.onLoad?.()}
        onEnded={() => props.onEnd?.()}
      />
    </View>
  )
}
