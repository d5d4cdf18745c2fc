import latin from '@fontsource/arimo/files/arimo-latin-400-normal.woff2'
import latinBold from '@fontsource/arimo/files/arimo-latin-700-normal.woff2'
import accented from '@fontsource/arimo/files/arimo-latin-ext-400-normal.woff2'
import accentedBold from '@fontsource/arimo/files/arimo-latin-ext-700-normal.woff2'
import ranges from '@fontsource/arimo/unicode.json'
import { ignore } from '../core/settling'

// The stand-ins have Arimo's letter widths, so no line moves when the font arrives.
export const fontFamily = 'Arimo, Arial, "Liberation Sans", Helvetica, sans-serif'

/** A browser fetches a file only for a letter of its range. Where ranges overlap, the later one serves. */
const FACES = [
  { url: accented, weight: '400', unicodeRange: ranges['latin-ext'] },
  { url: accentedBold, weight: '700', unicodeRange: ranges['latin-ext'] },
  { url: latin, weight: '400', unicodeRange: ranges.latin },
  { url: latinBold, weight: '700', unicodeRange: ranges.latin },
]

export function loadFonts(): void {
  for (const { url, ...face } of FACES) {
    const font = new FontFace('Arimo', `url("${url}")`, { ...face, display: 'swap' })
    document.fonts.add(font)
    // Every screen needs these two. Fetched now, they spare the first one a layout in the stand-ins.
    if (face.unicodeRange === ranges.latin) font.load().catch(ignore)
  }
}
