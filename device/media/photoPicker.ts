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

const picker = deviceState(() => ({ isOpen: false }))

const readable = (photos: (Photo | undefined)[]) => photos.filter((photo) => photo !== undefined)

export const latestPhoto = deviceState((): { url?: string } => ({}))

export const PhotoPicker = facility('PhotoPicker', {
  EVENT_PHOTOS_CHOSEN: 'photosChosen',
  addListener: events.addListener,
  /** Resolves with the photos. When the person cancels there are none, and no event is sent. */
  async show({ multiple = false, maxFiles = Number.POSITIVE_INFINITY } = {}) {
    const limits = { ...PHOTO_LIMITS, count: multiple ? maxFiles : 1 }
    picker().isOpen = true
    const picked = await afterTap(() => photos.pick(limits)).catch(ignore)
    picker().isOpen = false
    if (!picked) return []
    const chosen = readable(picked.photos)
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
  /** Whether the picker covers the app. The system may end the app behind it. */
  isOpen: () => picker().isOpen,
  /** The photos chosen after the system had ended the app behind its picker. Only the first call gets them. */
  takeLate: async () => readable(await photos.pickedLate(PHOTO_LIMITS)),
  /** The last photo that was taken or picked in this app, as long as its file is there. */
  async getLatestPhoto() {
    const { url } = latestPhoto()
    return url && (await readFile(url).catch(ignore))?.size ? url : null
  },
})
