import { mkdir, readdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Services } from '../context'
import { sql } from '../database/sql'
import type { Settings } from '../settings'
import { assetPath, resizedFolder } from './assets'

/**
 * Where withheld files lie: in the folder of the others, so that a backup includes them, but no address leads there.
 */
export const withheldPath = (settings: Settings, name = '') => assetPath(settings, join('withheld', name))

export async function removeCopies(settings: Settings, name: string) {
  const sizes = await readdir(resizedFolder(settings)).catch(() => [])
  for (const size of sizes) await rm(join(resizedFolder(settings), size, `${name}.webp`), { force: true })
}

/** Takes out of everybody's reach the pictures and clips that only closed listings show, and puts back the others. */
export async function withholdClosed({ database, settings }: Services) {
  await mkdir(withheldPath(settings), { recursive: true })
  const withheld = await readdir(withheldPath(settings))
  const media = await database.query<{ name: string; isClosed: boolean }>(sql`
    select shown.name, bool_and(is_shutdown) as "isClosed"
    from (
      select product, fields->medium->>'$name' as name
      from "productImage" cross join unnest(array['image', 'video']) as medium
    ) as shown join product on _id = shown.product
    where shown.name is not null
    group by shown.name having bool_or(is_shutdown) or shown.name = any(${withheld})`)
  for (const { name, isClosed } of media) {
    if (isClosed === withheld.includes(name)) continue
    const [from, to] = isClosed ? [assetPath, withheldPath] : [withheldPath, assetPath]
    await rename(from(settings, name), to(settings, name)).catch((error) => {
      if (error.code !== 'ENOENT') throw error
    })
    if (isClosed) await removeCopies(settings, name)
  }
}
