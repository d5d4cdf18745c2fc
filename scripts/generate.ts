// Makes the files that are derived from others and kept out of git: every `generated/` folder.
import { compileMessages } from './compileMessages'
import { drawFlags } from './drawFlags'
import { makeWhenStale } from './freshness'

const PICTURES = 'app/img/generated'

const generators: (() => Promise<void>)[] = [
  compileMessages,
  drawFlags,
  () =>
    makeWhenStale({
      folder: PICTURES,
      sources: ['app/img', 'app/store/vocabulary/colors.ts'],
      make: async () => (await import('../app/img/drawPictures')).drawPictures(PICTURES),
    }),
]

await Promise.all(generators.map((generate) => generate()))
