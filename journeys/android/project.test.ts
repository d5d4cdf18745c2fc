import { execFile } from 'node:child_process'
import { chmod, cp, mkdir, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { promisify } from 'node:util'
import { AndroidConfig } from 'expo/config-plugins'
import sharp from 'sharp'
import { expect, onTestFinished, test } from 'vitest'
import { temporaryFolder } from '../../testing/ownBackend/testBackend'

const run = promisify(execFile)

/** A folder of its own beside links to the sources, in which `npm run android` works. */
async function ownFolder() {
  const root = await temporaryFolder()
  onTestFinished(() => rm(root, { recursive: true }))
  for (const name of await readdir('.')) {
    if (name === 'package.json') await cp(name, join(root, name))
    else if (!['android', 'dist', '.expo'].includes(name)) await symlink(resolve(name), join(root, name))
  }
  return root
}

/** Runs scripts/android.ts in the folder, and returns its output. */
async function makeProject(root: string, settings: Record<string, string>) {
  const { ANDROID_HOME, ANDROID_SDK_ROOT, ...env } = process.env
  const command = [resolve('node_modules/tsx/dist/cli.mjs'), 'scripts/android.ts']
  const { stdout, stderr } = await run(process.execPath, command, {
    cwd: root,
    env: { ...env, ...settings },
  }).catch((failure) => failure)
  return `${stdout}${stderr}`
}

async function projectFor(origin: string) {
  const root = await ownFolder()
  await makeProject(root, { EXPO_PUBLIC_ORIGIN: origin })
  const folder = join(root, 'android/app/src/main')
  const { manifest } = await AndroidConfig.Manifest.readAndroidManifestAsync(
    join(folder, 'AndroidManifest.xml'),
  )
  return { folder, manifest, application: manifest.application?.[0] }
}

const withoutPrefix = (name: string) => name.replace('android.permission.', '')

test('the Android project asks for what the app uses, opens its links and keeps its data', async () => {
  const [released, local] = await Promise.all([
    projectFor('https://tolvane.example'),
    projectFor('http://192.0.2.7:8080'),
  ])
  const { folder, manifest, application } = released

  const permissions = (manifest['uses-permission'] ?? []).map(({ $ }) => $ as Record<string, string>)
  const isRefused = (permission: Record<string, string>) => permission['tools:node'] === 'remove'
  const names = (some: typeof permissions) =>
    some.map((one) => withoutPrefix(one['android:name'] ?? '')).sort()
  expect(names(permissions.filter((one) => !isRefused(one)))).toEqual([
    'ACCESS_COARSE_LOCATION',
    'ACCESS_FINE_LOCATION',
    'CAMERA',
    'INTERNET',
    'READ_CONTACTS',
    'RECORD_AUDIO',
    'VIBRATE',
  ])
  expect(names(permissions.filter(isRefused))).toEqual([
    'READ_EXTERNAL_STORAGE',
    'READ_PHONE_STATE',
    'SYSTEM_ALERT_WINDOW',
    'WRITE_CONTACTS',
    'WRITE_EXTERNAL_STORAGE',
  ])

  const filters = application?.activity?.[0]?.['intent-filter'] ?? []
  const links = filters.filter(({ $ }) => $?.['android:autoVerify'] === 'true')
  expect(links.flatMap(({ data = [] }) => data.map(({ $ }) => $['android:host']))).toContain(
    'tolvane.example',
  )
  const prefixes = links.flatMap(({ data = [] }) => data.map(({ $ }) => $['android:pathPrefix']))
  expect(prefixes).toContain('/s/')
  expect(prefixes).not.toContain('/')

  const icon = application?.['meta-data']?.find(
    ({ $ }) => $['android:name'] === 'expo.modules.notifications.default_notification_icon',
  )
  expect(icon?.$['android:resource']).toBe('@drawable/notification_icon')
  // Android draws what is not transparent in one colour, so the letter on the pin has to be a hole.
  const crossOfLetter = { left: 16, top: 13, width: 1, height: 1 }
  const drawn = sharp(join(folder, 'res/drawable-hdpi/notification_icon.png')).extract(crossOfLetter)
  expect((await drawn.raw().toBuffer()).at(-1)).toBe(0)

  expect(application?.$['android:allowBackup']).toBe('false')
  const rules = application?.$['android:dataExtractionRules']?.replace('@xml/', '')
  expect(await readFile(join(folder, `res/xml/${rules}.xml`), 'utf8')).toMatch(
    /<device-transfer>.*"root".*"file".*"database".*"sharedpref".*<\/device-transfer>/,
  )
  expect(await readFile(join(folder, '../../build.gradle'), 'utf8')).toMatch(/versionCode \d{8}\n/)
  const plainHttp = [released, local].map((one) => one.application?.$['android:usesCleartextTraffic'])
  expect(plainHttp).toEqual(['false', 'true'])

  // When Android brings back an app that has ended, it repeats the intent that began its task. The app must drop that
  // link or notification, since it was opened then.
  expect(await readFile(join(folder, 'java/com/tolvane/app/MainActivity.kt'), 'utf8')).toMatch(
    /onCreate\(.*if \(savedInstanceState != null \|\|.*setData\(null\)\.replaceExtras\(.*super\.onCreate\(/s,
  )
})

test('a release is signed with the key in the settings, and no file of somebody else is lost', async () => {
  const root = await ownFolder()
  const key = join(root, 'upload.jks')
  // Stands in for the Java that runs Gradle.
  const java = join(root, 'java/bin/java')
  await mkdir(join(root, 'java/bin'), { recursive: true })
  await writeFile(java, `#!/bin/sh\necho "$ANDROID_KEYSTORE $ANDROID_KEY_ALIAS $ANDROID_KEY_PASSWORD" "$@"\n`)
  await chmod(java, 0o755)
  const settings = {
    ANDROID_HOME: root,
    JAVA_HOME: join(root, 'java'),
    EXPO_PUBLIC_ORIGIN: 'https://tolvane.example',
    ANDROID_KEYSTORE: 'upload.jks',
    ANDROID_KEYSTORE_PASSWORD: 'open sesame',
  }
  expect(await makeProject(root, settings)).toContain('ANDROID_KEYSTORE names no file')
  await writeFile(key, 'a key')
  // A folder in the place of the settings file makes the work fail halfway. The next run must not mind what that left
  // behind.
  expect(await makeProject(root, { ...settings, GOOGLE_SERVICES_FILE: root })).toContain('failed')
  expect(await makeProject(root, settings)).toMatch(
    new RegExp(`^${key} upload open sesame .* bundleRelease$`, 'm'),
  )
  expect(await readFile(join(root, 'android/app/build.gradle'), 'utf8')).not.toContain('open sesame')

  const misplaced = join(root, 'android/app/upload.jks')
  await cp(key, misplaced)
  expect(await makeProject(root, settings)).toContain('android/app/upload.jks')
  expect(await readFile(misplaced, 'utf8')).toBe('a key')
})
