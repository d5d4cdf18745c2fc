import { spawnSync } from 'node:child_process'
import { existsSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { runExpo } from './expo'
import { changedAt, filesBelow } from './freshness'

const FOLDER = 'android'

/** The last file that is made here. What has changed since was changed by somebody else. */
const STAMP = join(FOLDER, '.made')

const GRADLES_OWN = ['.gradle', '.kotlin', '.cxx', 'build', 'local.properties']

function fail(reason: string): never {
  console.error(reason)
  process.exit(1)
}

/** The key that signs the bundle for a store: where it lies, and what opens it. */
function signing() {
  const { ANDROID_KEYSTORE: keystore, ANDROID_KEYSTORE_PASSWORD: password, ...given } = process.env
  if (!keystore) return null
  if (!existsSync(keystore)) fail(`ANDROID_KEYSTORE names no file: ${keystore}`)
  if (!password) fail('Set ANDROID_KEYSTORE_PASSWORD too.')
  return {
    ANDROID_KEYSTORE: resolve(keystore),
    ANDROID_KEY_ALIAS: given.ANDROID_KEY_ALIAS || 'upload',
    ANDROID_KEY_PASSWORD: given.ANDROID_KEY_PASSWORD || password,
  }
}

if (!process.env.EXPO_PUBLIC_ORIGIN)
  fail('Set EXPO_PUBLIC_ORIGIN to the address under which the phone reaches the back end.')
const { GOOGLE_SERVICES_FILE: services } = process.env
if (services && !existsSync(services)) fail(`GOOGLE_SERVICES_FILE names no file: ${services}`)
const key = signing()
const madeAt = existsSync(STAMP) ? changedAt(STAMP) : 0
const others = filesBelow(FOLDER, (name) => !GRADLES_OWN.includes(name)).filter(
  (file) => changedAt(file) > madeAt,
)
if (others.length > 0)
  fail(
    `${FOLDER}/ is made anew each time, and these files have been put there or changed since:\n` +
      `${others.slice(0, 10).join('\n')}\nMove what you need elsewhere and delete the folder.`,
  )

try {
  // Android installs an update only if this number has grown, as the minutes since 1970 do.
  await runExpo(['prebuild', '--platform', 'android', '--no-install'], {
    VERSION_CODE: String(Math.floor(Date.now() / 60_000)),
  })
} finally {
  if (existsSync(FOLDER)) writeFileSync(STAMP, '')
}
console.log(`The Android project is in ${FOLDER}/.`)

if (!process.env.ANDROID_HOME && !process.env.ANDROID_SDK_ROOT) {
  console.log('No Android SDK was found (ANDROID_HOME), so it was not built.')
} else {
  const gradle = process.platform === 'win32' ? 'gradlew.bat' : './gradlew'
  const { status } = spawnSync(gradle, [key ? 'bundleRelease' : 'assembleRelease'], {
    cwd: FOLDER,
    stdio: 'inherit',
    shell: true,
    env: { ...process.env, ...key },
  })
  process.exitCode = status ?? 1
}
