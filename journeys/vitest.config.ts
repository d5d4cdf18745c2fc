import { defineConfig } from 'vitest/config'
import { longestFirst } from '../testing/run/longestFirst.ts'

// Set for every build of the app: without the address of a store, the app asks nobody for a rating there.
process.env.EXPO_PUBLIC_STORE_URL ??= 'https://store.example/tolvane'

// Only a journey that hangs meets these limits. On a busy machine a screen can take half a minute.
const patience = {
  retry: process.env.CI ? 1 : 0,
  testTimeout: 600_000,
  hookTimeout: 600_000,
  expect: { poll: { timeout: 60_000 } },
}

export default defineConfig({
  test: {
    sequence: { sequencer: longestFirst(/routes\.test/) },
    reporters: ['default', './testing/run/secondTries.ts'],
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
