import type { PictureCache } from './pictureCache'

/** The browser keeps pictures by itself but does not tell which; those of this visit are certain. */
export const loadedPictures = new Set<string>()

export const pictureCache: PictureCache = {
  has: async (uri) => loadedPictures.has(uri),
  clear: async () => loadedPictures.clear(),
}
