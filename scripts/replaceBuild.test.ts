import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { mkdtemp } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { replaceBuild } from './replaceBuild'

test('a new build takes the place of the last, whose scripts stay for the pages that are open', async () => {
  const place = await mkdtemp(join(tmpdir(), 'tolvane-'))
  onTestFinished(() => rmSync(place, { recursive: true }))
  const folder = join(place, 'web')
  for (const version of ['1', '2', '3', '3']) {
    const draft = join(place, 'draft')
    mkdirSync(join(draft, 'js'), { recursive: true })
    writeFileSync(join(draft, 'index.html'), version)
    writeFileSync(join(draft, `js/${version}.js`), '')
    await replaceBuild(folder, draft)
  }
  expect(readFileSync(join(folder, 'index.html'), 'utf8')).toBe('3')
  expect(['1', '2', '3'].filter((version) => existsSync(join(folder, `js/${version}.js`)))).toEqual([
    '2',
    '3',
  ])
})
