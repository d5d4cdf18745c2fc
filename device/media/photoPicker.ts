import { deviceEvents, deviceState, facility } from '../core/facility'
import { settings } from '../core/settings'
import { ignore } from '../core/settling'
import { afterTap, SystemAlert } from '../overlays/dialogs'
import { readFile } from '../storage/files'
import { type Photo, photos } from './system/photos'

export type { Photo }

/** Every photo is scaled down to this before it travels. */
export const PHOTO_LIMITS = { longestSide: 2048, quality: 0.85 }

const events = deviceEvents<{ photosChosen: [{ photos: Photo[] }] }>()

export const latestPhoto = deviceState((): { url?: string } => ({}))

export const PhotoPicker = facility('PhotoPicker', {
  EVENT_PHOTOS_CHOSEN: 'photosChosen',
  addListener: events.addListener,
  /** Resolves with the photos. When the person cancels there are none, and no event is sent. */
  async show({ multiple = false, maxFiles = Number.POSITIVE_INFINITY } = {}) {
    const limits = { ...PHOTO_LIMITS, count: multiple ? maxFiles : 1 }
    const picked = await afterTap(() => photos.pick(limits)).catch(ignore)
    if (!picked) return []
    const chosen = picked.photos.filter((photo) => photo !== undefined)
    if (chosen.length > 0) {
      latestPhoto().url = chosen.at(-1)?.url
      events.emit('photosChosen', { photos: chosen })
    }
    const tell = (mfKey: string, COUNT: number) =>
      COUNT > 0 && SystemAlert.alert('', settings().text(mfKey, { COUNT }))
    tell('device.unreadable_photos', picked.photos.length - chosen.length)
    tell('device.surplus_photos', picked.leftOut)
    return chosen
  },
  /** The last photo that was taken or picked in this app, as long as its file is there. */
  async getLatestPhoto() {
    const { url } = latestPhoto()
    return url && (await readFile(url).catch(ignore))?.size ? url : null
  },
})
