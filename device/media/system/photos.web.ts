import { fulfilledOf } from '../../core/settling'
import { saveFile } from '../../storage/files'
import { chooseFiles } from '../../storage/system/chooseFiles'
import type * as Declared from './photos'

async function rewrite(file: File, longestSide: number, quality: number) {
  const picture = await createImageBitmap(file)
  const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height))
  const size = {
    width: Math.round(picture.width * scale) || 1,
    height: Math.round(picture.height * scale) || 1,
  }
  const canvas = Object.assign(document.createElement('canvas'), size)
  const context = canvas.getContext('2d')
  if (context) {
    // A JPEG would turn what is transparent black.
    context.fillStyle = 'white'
    context.fillRect(0, 0, size.width, size.height)
    context.imageSmoothingQuality = 'high'
    context.drawImage(picture, 0, 0, size.width, size.height)
  }
  picture.close()
  const jpeg = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality))
  if (!context || !jpeg) throw new Error('The photo could not be written')
  return { ...(await saveFile(jpeg, { name: 'photo.jpg' })), ...size }
}

export const photos: typeof Declared.photos = {
  async pick({ count, longestSide, quality }) {
    const files = await chooseFiles({ accept: 'image/*', multiple: count > 1 })
    return fulfilledOf(files.slice(0, count).map((file) => rewrite(file, longestSide, quality)))
  },
}
