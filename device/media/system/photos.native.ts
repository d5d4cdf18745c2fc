import { File } from 'expo-file-system'
import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'
import { launchImageLibraryAsync } from 'expo-image-picker'
import { fulfilledOf } from '../../core/settling'
import { saveFile } from '../../storage/files'
import type * as Declared from './photos'

export const photos: typeof Declared.photos = {
  async pick({ count, longestSide, quality }) {
    const { assets } = await launchImageLibraryAsync({
      allowsMultipleSelection: count > 1,
      selectionLimit: Number.isFinite(count) ? count : 0,
    })
    return fulfilledOf(
      (assets ?? []).slice(0, count).map(async (asset) => {
        const context = ImageManipulator.manipulate(asset.uri)
        if (Math.max(asset.width, asset.height) > longestSide) {
          context.resize(asset.width > asset.height ? { width: longestSide } : { height: longestSide })
        }
        const image = await context.renderAsync()
        const { uri, width, height } = await image.saveAsync({ format: SaveFormat.JPEG, compress: quality })
        // Among the app's own files it is forgotten at logout.
        const written = new File(uri)
        const file = await saveFile(written, { name: 'photo.jpg' })
        written.delete()
        return { ...file, width, height }
      }),
    )
  },
}
