import { defineConfig } from 'vitest/config'

export default defineConfig({
  define: { __DEV__: 'false', 'process.env.EXPO_OS': '"web"' },
  resolve: {
    alias: { 'react-native': 'react-native-web' },
    extensions: ['.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.mjs', '.js', '.json'],
  },
  test: {
    server: { deps: { inline: [/expo|react-native/] } },
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['{app,backend,contract,device,scripts}/**/*.test.{ts,tsx}'],
          exclude: ['**/*.flow.test.*'],
        },
      },
    ],
  },
})
