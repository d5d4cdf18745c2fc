import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { makeWhenStale } from './freshness'

export const WEB_FOLDER = 'dist/web'

export function startExpo(args: string[], environment: Record<string, string> = {}): ChildProcess {
  return spawn(process.execPath, ['node_modules/expo/bin/cli', ...args], {
    stdio: ['ignore', 'pipe', 'inherit'],
    env: { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', ...environment },
  })
}

/** Runs an Expo command to its end. What it prints is shown only when it fails. */
export async function runExpo(args: string[]): Promise<void> {
  const expo = startExpo(args, { NODE_ENV: 'production' })
  let printed = ''
  expo.stdout?.on('data', (text) => {
    printed += text
  })
  const [code] = await once(expo, 'close')
  if (code !== 0) throw new Error(`expo ${args.join(' ')} failed:\n${printed}`)
}

/** Builds the web app unless the last build is of the present sources and settings. */
export function buildWeb(): Promise<void> {
  return makeWhenStale({
    folder: WEB_FOLDER,
    sources: [
      'app',
      'contract',
      'device',
      'public',
      'scripts',
      'index.ts',
      'app.config.ts',
      'metro.config.js',
      'package-lock.json',
      '.env',
    ],
    settings: Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_')),
    async make() {
      console.log('Building the web app …')
      await runExpo(['export', '--platform', 'web', '--output-dir', WEB_FOLDER])
    },
  })
}
