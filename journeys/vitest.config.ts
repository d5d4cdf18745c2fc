import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['journeys/*.test.ts'],
    globalSetup: 'journeys/setup.ts',
    maxWorkers: 3,
    testTimeout: 120_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 15_000 } },
  },
})
