import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

// For every build of the app: without a store nobody is asked to rate it there.
process.env.EXPO_PUBLIC_STORE_URL ??= 'https://store.example/tolvane'

// These only end a journey that hangs. On a busy machine a screen can take half a minute.
const patience = {
  retry: process.env.CI ? 1 : 0,
  testTimeout: 600_000,
  hookTimeout: 600_000,
  expect: { poll: { timeout: 60_000 } },
}

/** Vitest begins with the files that are long to read. The visit of all screens is short to read, and takes longest. */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const isLong = ({ moduleId }: TestSpecification) => moduleId.endsWith('/routes.test.ts')
    const sorted = await super.sort(files)
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))]
  }
}

export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
    reporters: ['default', './testing/secondTries.ts'],
    globalSetup: 'journeys/setup.ts',
    // A journey keeps up to three phones busy, and all share the one back end.
    maxWorkers: '75%',
    projects: [
      {
        test: {
          name: 'browser',
          include: ['journeys/*/*.test.ts'],
          exclude: ['journeys/android/**'],
          ...patience,
        },
      },
      {
        test: {
          name: 'android',
          include: ['journeys/android/*.test.ts'],
          ...patience,
        },
      },
    ],
  },
})
