import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['journeys/*.test.ts'],
    globalSetup: 'journeys/setup.ts',
    maxWorkers: 3,
    // Only in CI, so that a journey that fails now and then still shows at the desk.
    retry: process.env.CI ? 1 : 0,
    testTimeout: 120_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 15_000 } },
  },
})
