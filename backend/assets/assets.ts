import { randomUUID } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { mkdir, open, rename, rm, statfs, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import sharp from 'sharp'
import { type Asset, asset } from '../../contract/values'
import type { Context, RunningSettings } from '../context'
import { sql } from '../database/sql'
import { malformed, Refusal } from '../refusals'
import type { Settings } from '../settings'
import { type Asker, threadWork } from '../waitingLines'
import { clearNotesOfClip } from './clipCleaning'

/**
 * How long a picture may go without a record that names it. After that no record can take it up any more, and it is
 * removed.
 */
export const UNUSED_LIFE = '7 days'

export const MAX_ASSET_BYTES = 50 * 1024 * 1024
/** The app sends a quarter of this at most. */
const MAX_PICTURE_PIXELS = 16_000_000

/** A file is what its first bytes say, whatever its sender says. */
export const FORMATS = [
  { extension: '.jpg', contentType: 'image/jpeg', start: /^\xff\xd8\xff/ },
  { extension: '.png', contentType: 'image/png', start: /^\x89PNG/ },
  { extension: '.webp', contentType: 'image/webp', start: /^RIFF.{4}WEBP/s },
  { extension: '.mp4', contentType: 'video/mp4', start: /^.{4}ftyp(?!hei|avif|mif1)/s },
]

/** Finds the uploads that a visitor takes along into an account. */
export const assetOwnerIndex = 'create index on asset (owner_id)'

export const assetUrl = ({ publicUrl }: RunningSettings, name: string) => `${publicUrl}files/${name}`

export const assetPath = ({ dataFolder }: Settings, name: string) => join(dataFolder, 'files', name)

/** Holds a folder for each size. */
export const resizedFolder = ({ dataFolder }: Settings) => join(dataFolder, 'resized')

/** Pictures leave so much of the disk to what people write: without room for that nobody could even log in. */
const ROOM_FOR_WORDS = 256 * 1024 * 1024

export async function demandRoom({ dataFolder }: Pick<Settings, 'dataFolder'>) {
  const { bavail, bsize } = await statfs(dataFolder)
  if (bavail * bsize < ROOM_FOR_WORDS) throw new Error('The disk is too full for uploads')
}

/** Where an upload lies while it arrives: on the same disk as its later place. */
export const draftPath = (settings: Settings) => assetPath(settings, `${randomUUID()}.draft`)

/** Moves a finished draft to its place. Whenever the process ends, either the whole file is there or none. */
async function putInPlace(draft: string, file: string): Promise<void> {
  const handle = await open(draft, 'r+')
  try {
    await handle.sync()
  } finally {
    await handle.close()
  }
  await rename(draft, file)
}

export async function writeWhole(file: string, content: Buffer): Promise<void> {
  await mkdir(dirname(file), { recursive: true })
  const draft = `${file}.${randomUUID()}.draft`
  try {
    await writeFile(draft, content)
    await putInPlace(draft, file)
  } catch (error) {
    // On a full disk what is left of each try would take the room that somebody makes.
    await rm(draft, { force: true })
    throw error
  }
}

/**
 * Removes what cameras and editors write into a picture, such as where it was taken, which would undo the blurring of
 * places.
 */
async function clearNotesOfPicture(file: string, asker: Asker): Promise<void> {
  const picture = sharp(file, { limitInputPixels: MAX_PICTURE_PIXELS })
  const cleared = async () => {
    const { exif, xmp, iptc, comments } = await picture.metadata()
    return exif || xmp || iptc || comments
      ? threadWork(asker, () => picture.autoOrient().toBuffer())
      : undefined
  }
  const content = await cleared().catch((error) => {
    throw error instanceof Refusal ? error : malformed('the picture cannot be read')
  })
  if (content) await writeFile(file, content)
}

/** Gives the file at `draft` a new name that ends like the one sent. `recordAsset` makes it usable. */
export async function takeUpload(
  settings: Settings,
  sentName: string,
  draft: string,
  sender: Asker,
): Promise<Asset> {
  const start = (await buffer(createReadStream(draft, { end: 15 }))).toString('latin1')
  const format = FORMATS.find((it) => it.start.test(start))
  if (!format) throw malformed('only JPEG, PNG, WebP and MP4 files are accepted', 415)
  const { extension, contentType } = format
  const stem = sentName
    .slice(0, 80)
    .replace(/\.\w*$/, '')
    .replace(/[^\w-]+/g, '-')
  const name = `${randomUUID()}-${stem}${extension}`
  if (contentType.startsWith('image/')) await clearNotesOfPicture(draft, sender)
  else await clearNotesOfClip(draft)
  await putInPlace(draft, assetPath(settings, name))
  return asset({ name, contentType, url: '' })
}

export async function recordAsset({ query }: Context, written: Asset, ownerId?: string): Promise<Asset> {
  await query(
    sql`insert into asset (name, content_type, owner_id) values (${written.name}, ${written.contentType}, ${ownerId})`,
  )
  return written
}

/** The person's own asset of a name that a caller sent, ready to be put into a record. The examples' belong to nobody. */
export async function requireAsset(
  { query }: Context,
  name: string,
  kind: 'image' | 'video',
  personId: string | undefined,
): Promise<Asset> {
  const [row] = await query<{ content_type: string; is_unused: boolean }>(sql`
    select content_type, unused_since is not null as is_unused from asset
    where name = ${name} and coalesce(owner_id, ${personId}) = ${personId}
      and (unused_since > now() - ${UNUSED_LIFE}::text::interval) is not false`)
  if (!row?.content_type.startsWith(kind)) throw malformed(`no uploaded ${kind} has this name`)
  if (row.is_unused) await query(sql`update asset set unused_since = null where name = ${name}`)
  return asset({ name, contentType: row.content_type, url: '' })
}
