import { File, Paths } from 'expo-file-system'
import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'
import { getPendingResultAsync, type ImagePickerAsset, launchImageLibraryAsync } from 'expo-image-picker'
import { createVideoPlayer } from 'expo-video'
import { uuid } from '../../core/ids'
import { ignore, queue } from '../../core/settling'
import { saveFile } from '../../storage/files'
import { framing } from './framing'
import type * as Declared from './photos'

/** Moves a file to those of the app, which are deleted at logout. */
export async function moveToOwnFiles(uri: string, name: string) {
  const written = new File(uri)
  const file = await saveFile(written, { name })
  written.delete()
  return file
}

export async function writePhoto(
  source: Parameters<typeof ImageManipulator.manipulate>[0],
  limits: Declared.PhotoLimits,
) {
  const upright = await ImageManipulator.manipulate(source).renderAsync()
  const { crop, size } = framing(upright, limits)
  const image = await ImageManipulator.manipulate(upright).crop(crop).resize(size).renderAsync()
  const { uri } = await image.saveAsync({ format: SaveFormat.JPEG, compress: limits.quality })
  upright.release()
  image.release()
  return { ...(await moveToOwnFiles(uri, 'photo.jpg')), ...size }
}

async function writeChosen(assets: ImagePickerAsset[], count: number, limits: Declared.PhotoLimits) {
  // Twenty photos unpacked at once are more than a phone's memory holds.
  const inTurn = queue()
  const written = assets.slice(0, count).map(({ uri }) => inTurn(() => writePhoto(uri, limits)).catch(ignore))
  const photos = await Promise.all(written)
  // The picker leaves copies of the originals behind, with the place in them.
  for (const copy of assets.map(({ uri }) => new File(uri))) if (copy.exists) copy.delete()
  return { photos, leftOut: assets.length - written.length }
}

export const photos: typeof Declared.photos = {
  async pick({ count, ...limits }) {
    const { assets: chosen } = await launchImageLibraryAsync({
      allowsMultipleSelection: count > 1,
      selectionLimit: Number.isFinite(count) ? count : 0,
    })
    return writeChosen(chosen ?? [], count, limits)
  },

  async pickedLate(limits) {
    const result = await getPendingResultAsync()
    const chosen = result && 'assets' in result ? result.assets : null
    return (await writeChosen(chosen ?? [], Number.POSITIVE_INFINITY, limits)).photos
  },

  async stillOf(clipUrl, limits) {
    const player = createVideoPlayer(null)
    try {
      await player.replaceAsync(clipUrl)
      const [frame] = await player.generateThumbnailsAsync(0)
      if (!frame) throw new Error('The clip has no frame')
      return await writePhoto(frame, limits)
    } finally {
      player.release()
    }
  },

  saveClip(bytes) {
    const file = new File(Paths.cache, `${uuid()}.mp4`)
    file.write(new Uint8Array(bytes))
    return moveToOwnFiles(file.uri, 'video.mp4')
  },
}
