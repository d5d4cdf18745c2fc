/*
 * Turns the rows of the table files into image files and browser modules. All tables are read into
 * one map first, so a name used twice stops the run before a file is written. Then the pictures
 * are drawn side by side, each by its own call of draw, which picks PNG or GIF by whether the
 * picture has frames. Paths to the tables are relative, so the working directory has to be the
 * project's root, and the target folder must exist already.
 */
import { readdir, writeFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import sharp from 'sharp'
import type { Picture, PictureTable } from './recipes'
import { svgAddress } from './svgAddress'

const TABLES = 'app/img/tables'
const DENSITIES = { '': 1, '@2x': 2, '@3x': 3 }
const SVG_DOTS_PER_INCH = 72
const FRAME_MS = 180
const DECLARATION = `declare const picture: import('react-native').ImageSourcePropType\nexport default picture\n`

async function readTables(): Promise<Map<string, Picture>> {
  const pictures = new Map<string, Picture>()
  for (const file of await readdir(TABLES)) {
    // Every export of a table file is read as a table, so a helper exported from there would have
    // its entries taken for pictures.
    const exported: Record<string, PictureTable> = await import(pathToFileURL(resolve(TABLES, file)).href)
    for (const [name, picture] of Object.values(exported).flatMap((table) => Object.entries(table))) {
      if (pictures.has(name)) throw new Error(`The picture "${name}" stands in two tables.`)
      pictures.set(name, picture)
    }
  }
  return pictures
}

const drawingOf = ({ width, height, body }: Picture) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" preserveAspectRatio="none">${body}</svg>`

/**
 * The density makes sharp render the vectors at the final size instead of enlarging pixels: 20
 * points at scale 3 become 60 pixels.
 */
const still = (picture: Picture, scale: number) =>
  sharp(Buffer.from(drawingOf(picture)), { density: SVG_DOTS_PER_INCH * scale })
    .png()
    .toBuffer()

async function loop(picture: Picture, scale: number) {
  // The picture's own body is the first frame; frames holds only what follows it.
  const bodies = [picture.body, ...(picture.frames ?? [])]
  const frames = await Promise.all(bodies.map((body) => still({ ...picture, body }, scale)))
  return sharp(frames, { join: { animated: true } })
    .gif({ delay: frames.map(() => FRAME_MS) })
    .toBuffer()
}

async function draw(path: string, picture: Picture): Promise<void> {
  const { width, height, frames } = picture
  const [ending, paint] = frames ? ['gif', loop] : ['png', still]
  for (const [suffix, scale] of Object.entries(DENSITIES))
    await writeFile(`${path}${suffix}.${ending}`, await paint(picture, scale))
  // Browsers get one file for all screens, so a loop is embedded at triple density while width and
  // height stay in points.
  const uri = frames
    ? `data:image/gif;base64,${(await loop(picture, DENSITIES['@3x'])).toString('base64')}`
    : svgAddress(drawingOf(picture))
  await writeFile(`${path}.js`, `export default ${JSON.stringify({ uri, width, height })}\n`)
  await writeFile(`${path}.${ending}.d.ts`, DECLARATION)
}

/**
 * Draws every row of the files in `tables/`: as PNG in three densities for phones, as a module that holds the
 * drawing itself for browsers (see metro.config.js), and with a declaration, so that importing a name without
 * a row fails the type check.
 */
export async function drawPictures(folder: string): Promise<void> {
  const pictures = await readTables()
  await Promise.all([...pictures].map(([name, picture]) => draw(join(folder, name), picture)))
}
