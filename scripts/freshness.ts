import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const isSource = (name: string) => name !== 'generated' && !name.includes('.test.')

export function filesBelow(path: string, isMeant = isSource): string[] {
  if (!existsSync(path)) return []
  if (!statSync(path).isDirectory()) return [path]
  const names = readdirSync(path).filter(isMeant).sort()
  return names.flatMap((name) => filesBelow(join(path, name), isMeant))
}

export const changedAt = (file: string) => statSync(file).ctimeMs

interface Product {
  /** The folder that `make` fills. */
  folder: string
  /** Files and folders that it is made from. */
  sources: string[]
  /** Anything else that the result depends on. */
  settings?: unknown
  make(): Promise<void>
}

/** Runs `make` unless the folder was made from exactly these sources already. */
export async function whenStale({ folder, sources, settings, make }: Product): Promise<void> {
  const hash = createHash('sha256').update(JSON.stringify(settings ?? null))
  for (const file of sources.flatMap((path) => filesBelow(path))) hash.update(file).update(readFileSync(file))
  const digest = hash.digest('hex')

  const stamp = join(folder, '.sources')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === digest) return
  rmSync(stamp, { force: true })
  mkdirSync(folder, { recursive: true })
  await make()
  writeFileSync(stamp, digest)
}

/** Like `whenStale`, but also removes the files in the folder that `make` has not written again. */
export const makeWhenStale = ({ make, ...product }: Product): Promise<void> =>
  whenStale({
    ...product,
    // The folder stays in place: the bundler of `npm run dev` loses sight of one that is removed and made again.
    async make() {
      const before = new Map(filesBelow(product.folder).map((file) => [file, changedAt(file)]))
      await make()
      for (const file of filesBelow(product.folder)) if (before.get(file) === changedAt(file)) rmSync(file)
    },
  })
