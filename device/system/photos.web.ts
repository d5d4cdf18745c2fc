import { saveFile } from '../files'
import { fulfilledOf } from '../settling'
import type * as Declared from './photos'

function chooseFiles(multiple: boolean) {
  if (navigator.userActivation?.isActive === false)
    throw new DOMException('The chooser needs a tap', 'NotAllowedError')
  const input = Object.assign(document.createElement('input'), {
    type: 'file',
    accept: 'image/*',
    multiple,
    hidden: true,
  })
  // Safari tells nothing about a field that is not on the page.
  document.body.append(input)
  return new Promise<File[]>((resolve) => {
    input.onchange = input.oncancel = () => {
      resolve([...(input.files ?? [])])
      input.remove()
    }
    input.click()
  })
}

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
    const files = await chooseFiles(count > 1)
    return fulfilledOf(files.slice(0, count).map((file) => rewrite(file, longestSide, quality)))
  },
}
