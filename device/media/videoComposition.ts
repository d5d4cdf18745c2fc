import { deviceEvents, deviceState, facility } from '../core/facility'
import { ignore } from '../core/settling'
import { readFile } from '../storage/files'
import { PHOTO_LIMITS } from './photoPicker'
import type { Segment } from './system/lens'
import { photos } from './system/photos'

export interface VideoThumbnail {
  image: { imageUrl: string; imageWidth: number; imageHeight: number; imageSize: number }
  videoId: string
}

export interface EditedClip {
  videoUrl: string
  videoId: string
  videoSize: number
}

const events = deviceEvents<{ onVideoCroppedRotated: [EditedClip] }>()

/** The addresses of the clips, by their id. */
const clips = deviceState(() => ({ joined: new Map<string, string>(), edited: new Map<string, string>() }))

async function addressOf(version: 'joined' | 'edited', videoId: string) {
  const url = clips()[version].get(videoId)
  if (!url) throw new Error('There is no such clip')
  return url
}

async function rewrite(urls: readonly string[], changes?: { degrees: number; mute: boolean }) {
  const { joinSegments } = await import('./clipEditing')
  const files = await Promise.all(urls.map(async (url) => (await readFile(url)).arrayBuffer()))
  return photos.saveClip(await joinSegments(files, changes))
}

async function join(segments: readonly Segment[], videoId: string) {
  const only = segments.length === 1 && segments[0]
  const { url } = only || (await rewrite(segments.map((segment) => segment.url)))
  clips().joined.set(videoId, url)
  return url
}

async function edit(videoId: string, degrees: number, mute: boolean, editEdited: boolean) {
  const clip = await rewrite([await addressOf(editEdited ? 'edited' : 'joined', videoId)], { degrees, mute })
  const { url, width, height, size } = await photos.stillOf(clip.url, { ...PHOTO_LIMITS, square: true })
  clips().edited.set(videoId, clip.url)
  return { clip, image: { imageUrl: url, imageWidth: width, imageHeight: height, imageSize: size } }
}

export const VideoCompositionModule = facility('VideoCompositionModule', {
  EVENT_ON_VIDEO_CROPPED_ROTATED: 'onVideoCroppedRotated',
  addListener: events.addListener,

  compositeVideos(
    segments: readonly Segment[],
    videoId: string,
    callback: (error: unknown, result?: string) => void,
  ) {
    join(segments, videoId).then((url) => callback(null, url), callback)
  },
  getCompositedVideoPath: (videoId: string) => addressOf('joined', videoId),
  getEditedVideoPath: (videoId: string) => addressOf('edited', videoId),

  /** Calls back only after all the work, so that the event with the finished clip is sure to follow the thumbnail. */
  async editVideo(
    videoId: string,
    degrees: number,
    mute: boolean,
    editEdited: boolean,
    callback: (thumbnail?: VideoThumbnail) => void,
  ) {
    const edited = await edit(videoId, degrees, mute, editEdited).catch(ignore)
    if (!edited) return callback()
    const { clip, image } = edited
    callback({ image, videoId })
    setTimeout(() =>
      events.emit('onVideoCroppedRotated', { videoId, videoUrl: clip.url, videoSize: clip.size }),
    )
  },
})
