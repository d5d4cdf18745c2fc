import { readdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import { catalogue } from './index'

// Spreading lets a later file overwrite an earlier one's text without a word from the type checker.
test('every key of every file is in the catalogue, and no two files define the same key', async () => {
  const files = readdirSync(import.meta.dirname).filter((file) => !file.startsWith('index.'))
  const modules: Record<string, object>[] = await Promise.all(
    files.map((file) => import(`${import.meta.dirname}/${file}`)),
  )
  const keys = modules.flatMap((module) => Object.values(module)).flatMap(Object.keys)

  expect(keys.sort()).toEqual(Object.keys(catalogue).sort())
})
