import { useEffect, useEffectEvent, useRef } from 'react'
import { ignore } from '../../core/settling'
import { consent } from '../../phone/system/consent'
import { saveFile } from '../../storage/files'
import type * as Declared from './lens'
import { writePhoto } from './photos.web'

/** The first that the browser supports is used. Asked for plain MP4, some record a codec that iPhones do not play. */
const SOUND_FILMS = [
  'video/mp4;codecs=avc1,mp4a.40.2',
  'video/mp4;codecs=avc1,opus',
  'video/mp4',
  'video/webm',
]
const SILENT_FILMS = ['video/mp4;codecs=avc1', 'video/mp4', 'video/webm']
const VIDEO_BITS_PER_SECOND = 2_500_000

/** What cameras offer beyond the typings. */
type Abilities = MediaTrackCapabilities & { torch?: boolean; focusMode?: string[] }

const takesFullPhotos = () => typeof ImageCapture !== 'undefined'

function stopTracks(stream: MediaStream | undefined) {
  for (const track of stream?.getTracks() ?? []) track.stop()
}

function record(tracks: MediaStreamTrack[], onRolling: () => void) {
  const formats = tracks.some(({ kind }) => kind === 'audio') ? SOUND_FILMS : SILENT_FILMS
  const mimeType = formats.find((format) => MediaRecorder.isTypeSupported(format))
  const recorder = new MediaRecorder(new MediaStream(tracks), {
    mimeType,
    videoBitsPerSecond: VIDEO_BITS_PER_SECOND,
  })
  const pieces: Blob[] = []
  recorder.ondataavailable = ({ data }) => pieces.push(data)
  const stopped = new Promise((resolve) => recorder.addEventListener('stop', resolve))
  recorder.onstart = onRolling
  recorder.start()
  return async () => {
    if (recorder.state !== 'inactive') recorder.stop()
    await stopped
    const film = new Blob(pieces, { type: mimeType?.split(';')[0] })
    if (film.size === 0) throw new Error('Nothing was recorded')
    return (await saveFile(film, { name: 'segment' })).url
  }
}

async function lensOf(track: MediaStreamTrack, player: HTMLVideoElement, closing: AbortSignal) {
  const abilities: Abilities = track.getCapabilities?.() ?? {}
  const fullCamera = takesFullPhotos() ? new ImageCapture(track) : undefined
  const lights = (await fullCamera?.getPhotoCapabilities().catch(ignore))?.fillLightMode ?? []
  const apply = (wishes: object) => track.applyConstraints({ ...track.getConstraints(), advanced: [wishes] })
  let fillLightMode: FillLightMode | undefined
  let microphone: MediaStream | undefined
  let wantsSound = false
  closing.addEventListener('abort', () => stopTracks(microphone))

  return {
    flashModes: lights.includes('flash') ? lights.map((light) => (light === 'flash' ? 'on' : light)) : [],
    hasTorch: Boolean(abilities.torch),
    async takePhoto(versions) {
      const picture = (await fullCamera?.takePhoto({ fillLightMode }).catch(ignore)) ?? player
      return Promise.all(versions.map((limits) => writePhoto(picture, limits)))
    },
    async focus(point) {
      if (!abilities.focusMode?.includes('single-shot')) return false
      await apply(
        point ? { focusMode: 'single-shot', pointsOfInterest: [point] } : { focusMode: 'continuous' },
      )
      return true
    },
    setFlashMode(mode) {
      fillLightMode = mode === 'on' ? 'flash' : mode
    },
    setTorch: (torch) => void (abilities.torch && apply({ torch }).catch(ignore)),
    async setVideoMode(isOn) {
      wantsSound = isOn
      const mayListen = isOn && (await consent.check('microphone')) === 'PERMISSION_GRANTED'
      const opened = mayListen
        ? await navigator.mediaDevices.getUserMedia({ audio: true }).catch(ignore)
        : undefined
      stopTracks(microphone)
      microphone = opened
      if (!wantsSound || closing.aborted) stopTracks(opened)
    },
    record: (onRolling) => record([track, ...(microphone?.active ? microphone.getTracks() : [])], onRolling),
  } satisfies Declared.OpenLens
}

async function openCamera(player: HTMLVideoElement, backCamera: boolean, closing: AbortSignal) {
  // Where a photo is no more than a frame of the film, the film must be fine enough for that.
  const width = takesFullPhotos() ? 1280 : 1920
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { facingMode: backCamera ? 'environment' : 'user', width, height: (width * 3) / 4 },
  })
  closing.addEventListener('abort', () => stopTracks(stream))
  const [track] = stream.getVideoTracks()
  if (!track || closing.aborted) {
    stopTracks(stream)
    throw new Error('The camera is closed')
  }
  player.srcObject = stream
  // One sees oneself as in a mirror. A laptop's camera does not say that it faces the person.
  player.style.transform = track.getSettings().facingMode === 'user' || !backCamera ? 'scaleX(-1)' : ''
  await player.play()
  return { track, lens: await lensOf(track, player, closing) }
}

export const Lens: typeof Declared.Lens = (props) => {
  const player = useRef<HTMLVideoElement>(null)
  const onOpen = useEffectEvent(props.onOpen)
  const onFail = useEffectEvent(props.onFail)

  useEffect(() => {
    if (!player.current) return
    const closing = new AbortController()
    const { signal } = closing
    openCamera(player.current, props.backCamera, signal).then(
      ({ track, lens }) => {
        track.addEventListener('ended', () => onFail(), { signal })
        if (!signal.aborted) onOpen(lens)
      },
      () => signal.aborted || onFail(),
    )
    return () => closing.abort()
  }, [props.backCamera])

  return (
    <video
      ref={player}
      muted
      playsInline
      style={{
        position: 'absolute',
        inset: 0,
        width: '100%',
        height: '100%',
        objectFit: 'cover',
        pointerEvents: 'none',
      }}
    />
  )
}
