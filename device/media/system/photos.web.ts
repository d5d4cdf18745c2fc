import { ignore, queue } from '../../core/settling'
import { saveFile, usableUrl } from '../../storage/files'
import { chooseFiles } from '../../storage/system/chooseFiles'
import { framing } from './framing'
import type * as Declared from './photos'

export async function writePhoto(source: Blob | HTMLVideoElement, limits: Declared.PhotoLimits) {
  const picture = source instanceof Blob ? await createImageBitmap(source) : source
  const full = 'videoWidth' in picture ? { width: picture.videoWidth, height: picture.videoHeight } : picture
  const { crop, size } = framing(full, limits)
  const canvas = Object.assign(document.createElement('canvas'), size)
  const context = canvas.getContext('2d')
  if (context) {
    // Transparent parts would turn black in a JPEG.
    context.fillStyle = 'white'
    context.fillRect(0, 0, size.width, size.height)
    context.imageSmoothingQuality = 'high'
    context.drawImage(
      picture,
      crop.originX,
      crop.originY,
      crop.width,
      crop.height,
      0,
      0,
      size.width,
      size.height,
    )
  }
  if ('close' in picture) picture.close()
  const jpeg = await new Promise<Blob | null>((resolve) =>
    canvas.toBlob(resolve, 'image/jpeg', limits.quality),
  )
  if (!context || !jpeg) throw new Error('The photo could not be written')
  return { ...(await saveFile(jpeg, { name: 'photo.jpg' })), ...size }
}

export const photos: typeof Declared.photos = {
  async pick({ count, ...limits }) {
    const files = await chooseFiles({ accept: 'image/*', multiple: count > 1 })
    // Twenty photos unpacked at once are more than a phone's memory holds.
    const inTurn = queue()
    const written = files.slice(0, count).map((file) => inTurn(() => writePhoto(file, limits)).catch(ignore))
    return { photos: await Promise.all(written), leftOut: files.length - written.length }
  },

  // A browser's picker closes with its page, so nothing can be chosen afterwards.
  pickedLate: async () => [],

  async stillOf(clipUrl, limits) {
    const player = Object.assign(document.createElement('video'), {
      muted: true,
      playsInline: true,
      preload: 'auto',
    })
    player.src = await usableUrl(clipUrl)
    try {
      await new Promise((resolve, reject) => {
        // Some browsers have no frame to draw until they were sent to one.
        player.onloadedmetadata = () => {
          player.currentTime = 0.001
        }
        player.onseeked = resolve
        player.onerror = () => reject(new Error('The clip cannot be played'))
      })
      return await writePhoto(player, limits)
    } finally {
      player.removeAttribute('src')
      player.load()
    }
  },

  saveClip: (bytes) => saveFile(new Blob([bytes], { type: 'video/mp4' }), { name: 'video.mp4' }),
}
