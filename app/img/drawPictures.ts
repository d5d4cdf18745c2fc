import { readdir, writeFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import sharp from 'sharp'
import type { Picture, PictureTable } from './recipes'
import { svgAddress } from './svgAddress'

const TABLES = 'app/img/tables'
const DENSITIES = { '': 1, '@2x': 2, '@3x': 3 }
const SVG_DOTS_PER_INCH = 72
const DECLARATION = `declare const picture: import('react-native').ImageSourcePropType\nexport default picture\n`

async function readTables(): Promise<Map<string, Picture>> {
  const pictures = new Map<string, Picture>()
  for (const file of await readdir(TABLES)) {
    const exported: Record<string, PictureTable> = await import(pathToFileURL(resolve(TABLES, file)).href)
    for (const [name, picture] of Object.values(exported).flatMap((table) => Object.entries(table))) {
      if (pictures.has(name)) throw new Error(`The picture "${name}" stands in two tables.`)
      pictures.set(name, picture)
    }
  }
  return pictures
}

function draw(path: string, { width, height, body }: Picture): Promise<unknown>[] {
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" preserveAspectRatio="none">${body}</svg>`
  const at = (scale: number) => sharp(Buffer.from(drawing), { density: SVG_DOTS_PER_INCH * scale })
  return [
    ...Object.entries(DENSITIES).map(([suffix, scale]) => at(scale).toFile(`${path}${suffix}.png`)),
    writeFile(
      `${path}.js`,
      `export default ${JSON.stringify({ uri: svgAddress(drawing), width, height })}\n`,
    ),
    writeFile(`${path}.png.d.ts`, DECLARATION),
  ]
}

/**
 * Draws every row of the files in `tables/`: as PNG in three densities for phones, as a module that holds the
 * drawing itself for browsers (see metro.config.js), and with a declaration, so that importing a name without
 * a row fails the type check.
 */
export async function drawPictures(folder: string): Promise<void> {
  const pictures = await readTables()
  await Promise.all([...pictures].flatMap(([name, picture]) => draw(join(folder, name), picture)))
}
