import { CameraView } from 'expo-camera'
import { File } from 'expo-file-system'
import { useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { ignore } from '../../core/settling'
import { consent } from '../../phone/system/consent'
import type * as Declared from './lens'
import { moveToOwnFiles, writePhoto } from './photos.native'

export const Lens: typeof Declared.Lens = ({ backCamera, onOpen, onFail }) => {
  const view = useRef<CameraView>(null)
  const isAnnounced = useRef(false)
  const [flash, setFlashMode] = useState<Declared.FlashMode>('auto')
  const [isTorchOn, setTorch] = useState(false)
  const [film, setFilm] = useState<'silent' | 'sound' | null>(null)

  const lens: Declared.OpenLens = {
    flashModes: backCamera ? ['auto', 'on', 'off'] : [],
    hasTorch: backCamera,
    setFlashMode,
    setTorch,
    focus: async () => false,
    async takePhoto(versions) {
      const picture = await view.current?.takePictureAsync()
      if (!picture) throw new Error('The camera is closed')
      try {
        return await Promise.all(versions.map((limits) => writePhoto(picture.uri, limits)))
      } finally {
        new File(picture.uri).delete()
      }
    },
    async setVideoMode(isOn) {
      const mayListen = (await consent.check('microphone').catch(ignore)) === 'PERMISSION_GRANTED'
      setFilm(isOn ? (mayListen ? 'sound' : 'silent') : null)
    },
    record(onRolling) {
      const recording = view.current?.recordAsync().catch(ignore)
      onRolling()
      return async () => {
        view.current?.stopRecording()
        const recorded = await recording
        if (!recorded) throw new Error('Nothing was recorded')
        return (await moveToOwnFiles(recorded.uri, 'segment.mp4')).url
      }
    },
  }

  // The view reports again after each change of mode.
  function onReady() {
    if (!isAnnounced.current) onOpen(lens)
    isAnnounced.current = true
  }

  return (
    <CameraView
      ref={view}
      style={StyleSheet.absoluteFill}
      facing={backCamera ? 'back' : 'front'}
      mode={film ? 'video' : 'picture'}
      mute={film !== 'sound'}
      videoQuality="720p"
      videoBitrate={2_500_000}
      flash={flash}
      enableTorch={isTorchOn}
      onCameraReady={onReady}
      onMountError={onFail}
    />
  )
}
