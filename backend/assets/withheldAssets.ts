import { mkdir, readdir, rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { Settings } from '../settings'
import { assetPath, resizedFolder } from './assets'

/** Beside the others, for whoever backs them up, and reached by no address. */
export const withheldPath = (settings: Settings, name: string) =>
  join(dirname(assetPath(settings, name)), 'withheld', name)

export async function removeCopies(settings: Settings, name: string) {
  const sizes = await readdir(resizedFolder(settings)).catch(() => [])
  for (const size of sizes) await rm(join(resizedFolder(settings), size, `${name}.webp`), { force: true })
}

/** Takes pictures and clips out of everybody's reach, or puts them back. Doing it again changes nothing. */
export async function withholdAssets(settings: Settings, names: readonly string[], isWithheld: boolean) {
  for (const name of names) {
    const [shown, withheld] = [assetPath(settings, name), withheldPath(settings, name)]
    await mkdir(dirname(withheld), { recursive: true })
    await rename(...(isWithheld ? ([shown, withheld] as const) : ([withheld, shown] as const))).catch(
      (error) => {
        if (error.code !== 'ENOENT') throw error
      },
    )
    if (isWithheld) await removeCopies(settings, name)
  }
}
