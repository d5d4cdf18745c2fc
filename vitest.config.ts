import { defineConfig } from 'vitest/config'
import { longestFirst } from './testing/run/longestFirst.ts'

// These only end a test that hangs. On a busy machine the start of a back end alone can take two minutes.
const patience = {
  // One race in two thousand tests must not hold everybody up. `SecondTries` names it.
  retry: process.env.CI ? 1 : 0,
  testTimeout: 600_000,
  hookTimeout: 600_000,
  expect: { poll: { timeout: 60_000, interval: 20 } },
}

const flows = {
  include: ['{app,backend,device}/**/*.flow.test.{ts,tsx}'],
  globalSetup: 'testing/run/flowSetup.ts',
  ...patience,
}

export default defineConfig({
  define: { __DEV__: 'false', 'process.env.EXPO_OS': '"web"' },
  resolve: {
    alias: {
      'react-native': 'react-native-web',
      // Its default build loads React Native past the alias above.
      'react-native-safe-area-context': 'react-native-safe-area-context/lib/module/index.js',
    },
    extensions: ['.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.mjs', '.js', '.json'],
  },
  test: {
    sequence: { sequencer: longestFirst(/(crashes|startUp|strangers|main|turns|rights)\.flow/) },
    reporters: ['default', './testing/run/secondTries.ts'],
    // Most files would take longer to start in a process of their own than to run.
    pool: 'vmThreads',
    setupFiles: 'testing/run/ownWorld.ts',
    // In such a pool Node would pick a package's modern form where only the old one can be read.
    execArgv: ['--no-experimental-require-module'],
    server: { deps: { inline: [/expo|react-native/] } },
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['{app,backend,contract,device,scripts}/**/*.test.{ts,tsx}'],
          exclude: ['**/*.flow.test.*'],
          env: { EXPO_PUBLIC_ORIGIN: 'http://app.test' },
          ...patience,
        },
      },
      { extends: true, test: { name: 'flows', ...flows, env: { DATABASE_URL: '' } } },
      // Under `scripts/withPostgres.ts` the flows also run on its server.
      ...(process.env.DATABASE_URL ? [{ extends: true as const, test: { name: 'postgres', ...flows } }] : []),
    ],
  },
})
