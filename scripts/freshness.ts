import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

function filesBelow(path: string): string[] {
  if (!existsSync(path)) return []
  if (!statSync(path).isDirectory()) return [path]
  return readdirSync(path)
    .filter((name) => name !== 'generated' && !name.includes('.test.'))
    .sort()
    .flatMap((name) => filesBelow(join(path, name)))
}

interface Product {
  /** The folder that `make` fills; it is emptied first. */
  folder: string
  /** Files and folders that it is made from. */
  sources: string[]
  /** Anything else that the result depends on. */
  settings?: unknown
  make(): Promise<void>
}

/** Makes a folder anew unless it was made from exactly these sources already. */
export async function makeWhenStale({ folder, sources, settings, make }: Product): Promise<void> {
  const hash = createHash('sha256').update(JSON.stringify(settings ?? null))
  for (const file of sources.flatMap(filesBelow)) hash.update(file).update(readFileSync(file))
  const digest = hash.digest('hex')

  const stamp = join(folder, '.sources')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === digest) return
  rmSync(folder, { recursive: true, force: true })
  mkdirSync(folder, { recursive: true })
  await make()
  writeFileSync(stamp, digest)
}
