import { existsSync } from 'node:fs'
import { type Browser, chromium } from 'playwright-core'

/** `BROWSER_PATH` when it is set; else on Linux the Chromium that came from npm, elsewhere the installed Chrome. */
export async function launchBrowser(): Promise<Browser> {
  if (process.env.BROWSER_PATH) return chromium.launch({ executablePath: process.env.BROWSER_PATH })
  if (process.platform !== 'linux' || process.arch !== 'x64') return chromium.launch({ channel: 'chrome' })

  // Told that it runs on a bare host, the package also unpacks the libraries and fonts that one lacks.
  process.env.AWS_EXECUTION_ENV = 'AWS_Lambda_nodejs20.x'
  const { default: packed } = await import('@sparticuz/chromium')
  const executablePath = await packed.executablePath()
  if (existsSync('/etc/fonts')) delete process.env.FONTCONFIG_PATH
  return chromium.launch({ executablePath, args: ['--disable-gpu', '--font-render-hinting=none'] })
}
