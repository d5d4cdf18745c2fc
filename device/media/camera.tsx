import { useEffect, useState } from 'react'
import { StyleSheet, View, type ViewProps } from 'react-native'
import { deviceEvents, deviceState, facility } from '../core/facility'
import { ignore } from '../core/settling'
import { readFile } from '../storage/files'
import { latestPhoto, PHOTO_LIMITS, type Photo } from './photoPicker'
import { type FlashMode, Lens, type OpenLens, type Segment } from './system/lens'

export type { FlashMode, Segment }

const PROGRESS_INTERVAL_MS = 100

const events = deviceEvents<{
  camera_session_did_run: []
  camera_session_did_fail: []
  supportedFlashModesIdentified: [modes: FlashMode[]]
  supportedTorchModesIdentified: [modes: ('on' | 'off')[]]
  cameraFocusFinished: [{ success: boolean }]
  onVideoCaptureProgress: [seconds: number]
}>()

interface Session {
  /** One function for each mounted view, in their order: it tells the view that it has the camera. The first has it. */
  turns: (() => void)[]
  lens?: OpenLens
  stopRecording?(): Promise<Segment>
}

/**
 * How long a recording is. Only the film can tell: a phone's camera begins some time after it was asked, and does not
 * say when.
 */
async function lengthOf(url: string) {
  const { secondsOf } = await import('./clipEditing')
  return secondsOf(await (await readFile(url)).arrayBuffer())
}

const session = deviceState((): Session => ({ turns: [] }))

function openLens() {
  const { lens } = session()
  if (!lens) throw new Error('The camera is not running')
  return lens
}

/** Drives the camera of the `CameraView` that shows. */
export const Camera = facility('Camera', {
  addListener: events.addListener,

  /** One picture: whole, and the square in its middle. */
  async capture(): Promise<{ full: Photo; cropped: Photo }> {
    const [full, cropped] = await openLens().takePhoto([PHOTO_LIMITS, { ...PHOTO_LIMITS, square: true }])
    if (!full || !cropped) throw new Error('The photo was not written')
    latestPhoto().url = cropped.url
    return { full, cropped }
  },

  async setFocus(width: number, height: number, x: number, y: number) {
    const success = await session()
      .lens?.focus({ x: x / width, y: y / height })
      .catch(ignore)
    events.emit('cameraFocusFinished', { success: success ?? false })
  },
  resetFocus: () => void session().lens?.focus().catch(ignore),
  setFlashMode: (mode: FlashMode) => session().lens?.setFlashMode(mode),
  setTorch: (isOn: boolean) => session().lens?.setTorch(isOn),
  setVideoMode: (isOn: boolean) => session().lens?.setVideoMode(isOn),

  /** Throws where the device cannot record. */
  startCaptureVideo() {
    if (session().stopRecording) return
    let rollingSince: number | undefined
    const stop = openLens().record(() => {
      rollingSince = Date.now()
    })
    const askedAt = Date.now()
    const seconds = () => (Date.now() - (rollingSince ?? askedAt)) / 1000
    const ticks = setInterval(
      () => rollingSince && events.emit('onVideoCaptureProgress', seconds()),
      PROGRESS_INTERVAL_MS,
    )
    session().stopRecording = async () => {
      clearInterval(ticks)
      const counted = seconds()
      const url = await stop()
      return { url, duration: (await lengthOf(url).catch(ignore)) ?? counted }
    }
  },

  /** Only the first call for a segment answers; later ones reject. */
  async stopCaptureVideo(): Promise<Segment> {
    const { stopRecording } = session()
    session().stopRecording = undefined
    if (!stopRecording) throw new Error('Nothing is being recorded')
    return stopRecording()
  },
})

function onOpen(lens: OpenLens) {
  session().lens = lens
  events.emit('supportedFlashModesIdentified', lens.flashModes)
  events.emit('supportedTorchModesIdentified', lens.hasTorch ? ['on', 'off'] : [])
  events.emit('camera_session_did_run')
}

function dropLens() {
  session().lens = undefined
  Camera.stopCaptureVideo().catch(ignore)
}

function onFail() {
  dropLens()
  events.emit('camera_session_did_fail')
}

/** A device runs one camera at a time, so a view waits until those before it have gone. */
function useTurn() {
  const [hasTurn, setHasTurn] = useState(false)
  useEffect(() => {
    const { turns } = session()
    const begin = () => setHasTurn(true)
    if (turns.push(begin) === 1) begin()
    return () => {
      const place = turns.indexOf(begin)
      turns.splice(place, 1)
      if (place > 0) return
      dropLens()
      turns[0]?.()
    }
  }, [])
  return hasTurn
}

/** The live picture. Mount it only once the camera is allowed. */
export function CameraView({ backCamera, style, ...view }: ViewProps & { backCamera: boolean }) {
  const hasTurn = useTurn()
  return (
    <View {...view} style={[styles.view, style]}>
      {hasTurn && <Lens backCamera={backCamera} onOpen={onOpen} onFail={onFail} />}
    </View>
  )
}

CameraView.setIsVideoMode = (isOn: boolean) => Camera.setVideoMode(isOn)

const styles = StyleSheet.create({ view: { overflow: 'hidden', backgroundColor: 'black' } })
