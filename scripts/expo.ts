import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join, sep } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress } from 'node:zlib'
import { whenStale } from './freshness'
import { replaceBuild } from './replaceBuild'

export const WEB_FOLDER = 'dist/web'

/**
 * Settings for the web build: exports as plain values, not getters, make a tenth less script. They rule out circles of
 * imports.
 */
const PLAIN_EXPORTS = { EXPO_UNSTABLE_LIVE_BINDINGS: '0' }

export function startExpo(args: string[], environment: Record<string, string> = {}): ChildProcess {
  return spawn(process.execPath, ['node_modules/expo/bin/cli', ...args], {
    stdio: ['ignore', 'pipe', 'inherit'],
    env: { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', ...environment },
  })
}

/** Runs an Expo command to its end. What it prints is shown only when it fails. */
export async function runExpo(args: string[], environment: Record<string, string> = {}): Promise<void> {
  const expo = startExpo(args, { NODE_ENV: 'production', ...environment })
  let printed = ''
  expo.stdout?.on('data', (text) => {
    printed += text
  })
  const [code] = await once(expo, 'close')
  if (code !== 0) throw new Error(`expo ${args.join(' ')} failed:\n${printed}`)
}

/** Lists in the page the scripts and fonts that it does not load itself, so that `keepLaterFiles` finds them. */
async function listLaterFiles(folder: string): Promise<void> {
  const pageFile = join(folder, 'index.html')
  const page = await readFile(pageFile, 'utf8')
  const addresses = (await readdir(folder, { recursive: true }))
    .map((file) => `/${file.replaceAll(sep, '/')}`)
    .filter((address) => /^\/_expo\/.*\.js$|\.woff2$/.test(address) && !page.includes(address))
  await writeFile(
    pageFile,
    page.replace('</head>', `<meta name="later-files" content="${addresses.join(' ')}"></head>`),
  )
}

/**
 * Puts a compressed copy beside each script. The strongest compression takes seconds, too long to do it for a request.
 */
async function packScripts(folder: string): Promise<void> {
  const files = await readdir(join(folder, '_expo'), { recursive: true })
  const scripts = files.filter((file) => file.endsWith('.js')).map((file) => join(folder, '_expo', file))
  await Promise.all(
    scripts.map(async (file) =>
      writeFile(`${file}.br`, await promisify(brotliCompress)(await readFile(file))),
    ),
  )
}

/**
 * Builds the web app unless the last build is of the present sources and settings. A benchmark names another
 * entry and folder, and gets its page built in the same way.
 */
export function buildWeb({ entry = 'index.ts', folder = WEB_FOLDER } = {}): Promise<void> {
  return whenStale({
    folder,
    sources: [
      'app',
      'contract',
      'device',
      'public',
      'scripts',
      entry,
      'app.config.ts',
      'metro.config.js',
      'package-lock.json',
      '.env',
    ],
    settings: Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_')),
    async make() {
      console.log(`Building ${folder === WEB_FOLDER ? 'the web app' : entry} …`)
      const draft = await mkdtemp(`${folder}-`)
      try {
        await runExpo(['export', '--platform', 'web', '--output-dir', draft], {
          ...PLAIN_EXPORTS,
          WEB_ENTRY: entry,
        })
        await listLaterFiles(draft)
        await packScripts(draft)
        await replaceBuild(folder, draft)
      } finally {
        await rm(draft, { recursive: true, force: true })
      }
    },
  })
}
