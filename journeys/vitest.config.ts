import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['journeys/*/*.test.ts'],
    globalSetup: 'journeys/setup.ts',
    // A journey keeps up to three phones busy, and all share the one back end.
    maxWorkers: '50%',
    testTimeout: 180_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 15_000 } },
  },
})
