import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { build } from 'esbuild'
import { runExpo } from '../scripts/expo'
import { makeWhenStale } from '../scripts/freshness'

const FOLDER = 'dist/phone'

/** The address for which the app is built. Each phone replaces it by that of its own back end. */
const PLACEHOLDER = 'http://back-end.phone'

/** Builds the app for Android, with React's complaints, unless the last build is of the present sources. */
export const buildForPhone = () =>
  makeWhenStale({
    folder: FOLDER,
    sources: [
      ...['app', 'contract', 'device', 'index.ts'],
      ...['app.config.ts', 'metro.config.js', 'package-lock.json', '.env'],
    ],
    settings: Object.entries(process.env).filter(([name]) => /^EXPO_PUBLIC_(?!ORIGIN)/.test(name)),
    async make() {
      console.log('Building the Android app …')
      const args = ['--platform', 'android', '--dev', '--no-bytecode', '--no-minify', '--output-dir', FOLDER]
      await runExpo(['export', ...args], { EXPO_PUBLIC_ORIGIN: PLACEHOLDER, NODE_ENV: 'development' })
    },
  })

export async function readApp(origin: string) {
  const folder = join(FOLDER, '_expo/static/js/android')
  const [name = ''] = await readdir(folder)
  return (await readFile(join(folder, name), 'utf8')).replaceAll(PLACEHOLDER, origin)
}

/** The native side as one script, which leaves what it exports in `nativeSide`. */
export async function buildNativeSide() {
  const { outputFiles } = await build({
    entryPoints: ['phone/native/main.ts'],
    bundle: true,
    write: false,
    format: 'iife',
    globalName: 'nativeSide',
    sourcemap: 'inline',
  })
  return outputFiles[0]?.text ?? ''
}
