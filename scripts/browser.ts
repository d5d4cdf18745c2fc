import { existsSync } from 'node:fs'
import { type Browser, chromium, type LaunchOptions } from 'playwright-core'

/** `BROWSER_PATH` when it is set; else on Linux the Chromium that came from npm, elsewhere the installed Chrome. */
export async function launchOptions(): Promise<LaunchOptions> {
  if (process.env.BROWSER_PATH) return { executablePath: process.env.BROWSER_PATH }
  if (process.platform !== 'linux' || process.arch !== 'x64') return { channel: 'chrome' }

  // Told that it runs on a bare host, the package also unpacks the libraries and fonts that one lacks.
  process.env.AWS_EXECUTION_ENV = 'AWS_Lambda_nodejs20.x'
  const { default: packed } = await import('@sparticuz/chromium')
  const executablePath = await packed.executablePath()
  if (existsSync('/etc/fonts')) delete process.env.FONTCONFIG_PATH
  return { executablePath, args: ['--disable-gpu', '--font-render-hinting=none'] }
}

/** Starts a browser with a made-up camera and microphone, which every page may use. */
export async function launchBrowser(...more: string[]): Promise<Browser> {
  const { args = [], ...options } = await launchOptions()
  return chromium.launch({
    ...options,
    args: [...args, '--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream', ...more],
  })
}
