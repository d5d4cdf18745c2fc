// Large, and therefore a script of its own: import it with `import()` only, and let it import nothing of ours.
import {
  BufferSource,
  BufferTarget,
  Conversion,
  canEncodeVideo,
  EncodedAudioPacketSource,
  EncodedPacketSink,
  EncodedVideoPacketSource,
  Input,
  type InputTrack,
  MATROSKA,
  MP4,
  Mp4OutputFormat,
  Output,
  QTFF,
  type Rotation,
  WEBM,
} from 'mediabunny'

const open = (bytes: ArrayBuffer) =>
  new Input({ source: new BufferSource(bytes), formats: [MP4, QTFF, WEBM, MATROSKA] })

const newMp4 = () =>
  new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target: new BufferTarget() })

function bytesOf({ target: { buffer } }: ReturnType<typeof newMp4>) {
  if (!buffer) throw new Error('The clip was not written')
  return buffer
}

/** H.264 plays everywhere. Where the device cannot make it, the recording stays as it is. */
async function widelyPlayable(bytes: ArrayBuffer) {
  const input = open(bytes)
  const codec = await (await input.getPrimaryVideoTrack())?.getCodec()
  if (codec === 'avc' || !(await canEncodeVideo('avc'))) return input
  const output = newMp4()
  const conversion = await Conversion.init({ input, output, video: { codec: 'avc' }, showWarnings: false })
  if (conversion.discardedTracks.length > 0) return input
  await conversion.execute()
  return open(bytesOf(output))
}

async function tracksOf(bytes: ArrayBuffer) {
  const input = await widelyPlayable(bytes)
  const video = await input.getPrimaryVideoTrack()
  if (!video) throw new Error('The segment has no picture')
  return { video, audio: await input.getPrimaryAudioTrack() }
}

export async function secondsOf(bytes: ArrayBuffer) {
  const video = await open(bytes).getPrimaryVideoTrack()
  if (!video) throw new Error('The clip has no picture')
  return (await video.computeDuration()) - (await video.getFirstTimestamp())
}

/** The track's packets, moved so that what stood at `from` stands at `to`. Sound before `from` is left out. */
async function* moved(track: InputTrack, from: number, to: number) {
  for await (const packet of new EncodedPacketSink(track).packets()) {
    if (packet.timestamp >= from) yield packet.clone({ timestamp: packet.timestamp - from + to })
  }
}

/**
 * One MP4 of the segments in their order, turned clockwise. Picture and sound are copied as they are, and
 * nothing else is: not the place that a camera may have noted.
 */
export async function joinSegments(files: readonly ArrayBuffer[], { degrees = 0, mute = false } = {}) {
  const segments = await Promise.all(files.map(tracksOf))
  const firstVideo = segments[0]?.video
  const videoCodec = await firstVideo?.getCodec()
  if (!firstVideo || !videoCodec) throw new Error('There is nothing to join')
  const audioCodec = mute ? null : await segments.find(({ audio }) => audio)?.audio?.getCodec()

  const output = newMp4()
  const picture = new EncodedVideoPacketSource(videoCodec)
  const sound = audioCodec ? new EncodedAudioPacketSource(audioCodec) : null
  output.addVideoTrack(picture, {
    rotation: (((await firstVideo.getRotation()) + degrees) % 360) as Rotation,
  })
  if (sound) output.addAudioTrack(sound)
  await output.start()

  let end = 0
  for (const { video, audio } of segments) {
    const [from, to] = [await video.getFirstTimestamp(), end]
    const pictureConfig = (await video.getDecoderConfig()) ?? undefined
    for await (const packet of moved(video, from, to)) {
      await picture.add(packet, { decoderConfig: pictureConfig })
      end = Math.max(end, packet.timestamp + Math.max(packet.duration, 0.001))
    }
    if (!sound || !audio) continue
    const soundConfig = (await audio.getDecoderConfig()) ?? undefined
    for await (const packet of moved(audio, from, to)) {
      if (packet.timestamp < end) await sound.add(packet, { decoderConfig: soundConfig })
    }
  }
  await output.finalize()
  return bytesOf(output)
}
