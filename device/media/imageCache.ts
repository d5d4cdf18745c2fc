import { facility } from '../core/facility'
import { pictureCache } from './system/pictureCache'

export const ImageCache = facility('ImageCache', {
  isInMemoryOrDiskCache: (uri: string) => pictureCache.has(uri).catch(() => false),
  clearCaches: () => pictureCache.clear(),
})
