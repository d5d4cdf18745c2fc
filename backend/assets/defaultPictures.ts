import sharp from 'sharp'
import { asset } from '../../contract/values'
import type { Settings } from '../settings'
import { assetPath, writeWhole } from './assets'

const LISTING_PICTURE = 'dummy-product.png'
const PROFILE_PICTURE = 'defaultProfilePic.v4.png'

const SHAPES = {
  [LISTING_PICTURE]: `
    <g fill="none" stroke="#b9b9c0" stroke-width="3" stroke-linejoin="round" stroke-linecap="round">
      <rect x="29" y="32" width="42" height="36" rx="5"/>
      <circle cx="42" cy="44" r="3.5"/>
      <path d="M33 67l21-19 17 14"/>
    </g>`,
  [PROFILE_PICTURE]: `
    <g fill="#c4c4cb"><circle cx="50" cy="39" r="17"/><ellipse cx="50" cy="92" rx="33" ry="30"/></g>`,
}

const png = (name: string) => asset({ name, contentType: 'image/png', url: '' })

/** These two replace the pictures of closed accounts and of their listings. */
export const DEFAULT_LISTING_PICTURE = png(LISTING_PICTURE)
export const DEFAULT_PROFILE_PICTURE = png(PROFILE_PICTURE)

/** The pictures of removed listings and of people without one. The app looks for them beside any asset. */
export async function writeDefaultPictures(settings: Settings): Promise<void> {
  for (const [name, shapes] of Object.entries(SHAPES)) {
    const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="480" viewBox="0 0 100 100">
      <rect width="100" height="100" fill="#ededf0"/>${shapes}</svg>`
    await writeWhole(assetPath(settings, name), await sharp(Buffer.from(drawing)).png().toBuffer())
  }
}
