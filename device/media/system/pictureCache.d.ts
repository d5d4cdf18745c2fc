export interface PictureCache {
  has(uri: string): Promise<boolean>
  clear(): Promise<void>
}

export const pictureCache: PictureCache
