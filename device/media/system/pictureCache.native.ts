import { Image } from 'expo-image'
import type { PictureCache } from './pictureCache'

export const pictureCache: PictureCache = {
  has: async (uri) => (await Image.getCachePathAsync(uri)) !== null,
  async clear() {
    await Promise.all([Image.clearMemoryCache(), Image.clearDiskCache()])
  },
}
