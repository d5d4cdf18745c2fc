import { existsSync } from 'node:fs'
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { dirname, join, relative } from 'node:path'
import { filesBelow } from './freshness'

const filesIn = (folder: string) => filesBelow(folder, () => true).map((file) => relative(folder, file))

/**
 * Puts the build in `draft` in the place of the one in `folder`, which may be served meanwhile. Pages that are open
 * still load scripts of theirs, so those of the last build stay until the next.
 */
export async function replaceBuild(folder: string, draft: string): Promise<void> {
  await mkdir(folder, { recursive: true })
  const list = join(folder, '.files')
  const last = existsSync(list) ? (await readFile(list, 'utf8')).split('\n') : filesIn(folder)
  const files = filesIn(draft)
  // The page comes last: it names the others.
  for (const file of files.sort(
    (one, other) => Number(one === 'index.html') - Number(other === 'index.html'),
  )) {
    await mkdir(dirname(join(folder, file)), { recursive: true })
    await rename(join(draft, file), join(folder, file))
  }
  await writeFile(list, files.join('\n'))
  // The same build has come once more, as after a change of settings.
  if (files.every((file) => last.includes(file))) return
  const kept = new Set(['.files', ...files, ...last])
  for (const file of filesIn(folder)) if (!kept.has(file)) await rm(join(folder, file))
}
