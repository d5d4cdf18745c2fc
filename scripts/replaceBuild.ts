import { existsSync } from 'node:fs'
import { mkdir, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'

async function filesIn(folder: string) {
  const names = await readdir(folder, { recursive: true })
  const areFiles = await Promise.all(names.map(async (name) => (await stat(join(folder, name))).isFile()))
  return names.filter((_, index) => areFiles[index])
}

/**
 * Puts the build in `draft` in the place of the one in `folder`, which may be served meanwhile. Pages that are open
 * still load scripts of theirs, so those of the last build stay until the next.
 */
export async function replaceBuild(folder: string, draft: string): Promise<void> {
  await mkdir(folder, { recursive: true })
  const list = join(folder, '.files')
  const last = existsSync(list) ? (await readFile(list, 'utf8')).split('\n') : await filesIn(folder)
  const files = await filesIn(draft)
  // The page comes last: it names the others.
  for (const file of files.sort(
    (one, other) => Number(one === 'index.html') - Number(other === 'index.html'),
  )) {
    await mkdir(dirname(join(folder, file)), { recursive: true })
    await rename(join(draft, file), join(folder, file))
  }
  await writeFile(list, files.join('\n'))
  // The same build once more, as after a change of settings.
  if (files.every((file) => last.includes(file))) return
  const kept = new Set(['.files', ...files, ...last])
  for (const file of await filesIn(folder)) if (!kept.has(file)) await rm(join(folder, file))
}
