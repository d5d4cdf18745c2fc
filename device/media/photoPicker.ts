import { deviceEvents, deviceState, facility } from '../core/facility'
import { ignore } from '../core/settling'
import { afterTap } from '../overlays/dialogs'
import { readFile } from '../storage/files'
import { type Photo, photos } from './system/photos'

export type { Photo }

const events = deviceEvents<{ photosChosen: [{ photos: Photo[] }] }>()

const latest = deviceState((): { url?: string } => ({}))

export const PhotoPicker = facility('PhotoPicker', {
  EVENT_PHOTOS_CHOSEN: 'photosChosen',
  addListener: events.addListener,
  /** Resolves with the photos. When the person cancels there are none, and no event is sent. */
  async show({ multiple = false, maxFiles = Number.POSITIVE_INFINITY } = {}) {
    const limits = { count: multiple ? maxFiles : 1, longestSide: 2048, quality: 0.85 }
    const chosen = (await afterTap(() => photos.pick(limits)).catch(ignore)) ?? []
    if (chosen.length > 0) {
      latest().url = chosen.at(-1)?.url
      events.emit('photosChosen', { photos: chosen })
    }
    return chosen
  },
  /** The last photo that was picked in this app, as long as its file is there. */
  async getLatestPhoto() {
    const { url } = latest()
    return url && (await readFile(url).catch(ignore))?.size ? url : null
  },
})
