import { readFile } from 'node:fs/promises'
import { type Asset, asset } from '../../../contract/values'
import { assetPath, writeWhole } from '../../assets/assets'
import type { Settings } from '../../settings'
import { fixedId } from '../fixedId'
import type { Picture } from './drawPictures'

export interface StoredPicture {
  image: Asset
  /** The clip of which it is the still. */
  video?: Asset | null
  width: number
  height: number
}

/** Under a fixed name, so that a start that broke off leaves nothing behind that the next does not use. */
export async function storePicture(
  settings: Settings,
  key: string,
  picture: Picture,
): Promise<StoredPicture> {
  const name = `${fixedId(key)}.jpg`
  await writeWhole(assetPath(settings, name), picture.jpeg)
  return {
    image: asset({ name, contentType: 'image/jpeg', url: '' }),
    width: picture.width,
    height: picture.height,
  }
}

export const CLIPS_FOLDER = new URL('../clips/', import.meta.url)

export async function storeClip(settings: Settings, file: string): Promise<Asset> {
  const name = `${fixedId(file)}.mp4`
  await writeWhole(assetPath(settings, name), await readFile(new URL(file, CLIPS_FOLDER)))
  return asset({ name, contentType: 'video/mp4', url: '' })
}
