import { cp, readdir, readFile, rm, symlink } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { AndroidConfig } from 'expo/config-plugins'
import { expect, onTestFinished, test } from 'vitest'
import { runExpo } from '../../scripts/expo'
import { temporaryFolder } from '../../testing/testBackend'

/** The project that `npm run android` makes for a back end, beside links to the sources. */
async function generateFor(origin: string) {
  const root = await temporaryFolder()
  onTestFinished(() => rm(root, { recursive: true }))
  for (const name of await readdir('.')) {
    if (name === 'package.json') await cp(name, join(root, name))
    else if (!['android', 'dist', '.expo'].includes(name)) await symlink(resolve(name), join(root, name))
  }
  await runExpo(['prebuild', root, '--platform', 'android', '--no-install'], {
    EXPO_PUBLIC_ORIGIN: origin,
    VERSION_CODE: '29000000',
  })
  const folder = join(root, 'android/app/src/main')
  const { manifest } = await AndroidConfig.Manifest.readAndroidManifestAsync(
    join(folder, 'AndroidManifest.xml'),
  )
  return { folder, manifest, application: manifest.application?.[0] }
}

const withoutPrefix = (name: string) => name.replace('android.permission.', '')

test('the Android project asks for what the app uses, opens its links and keeps its data', async () => {
  const [released, local] = await Promise.all([
    generateFor('https://tolvane.example'),
    generateFor('http://192.0.2.7:8080'),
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
    'READ_EXTERNAL_STORAGE',
    'RECORD_AUDIO',
    'VIBRATE',
    'WRITE_EXTERNAL_STORAGE',
  ])
  expect(names(permissions.filter(isRefused))).toEqual([
    'READ_PHONE_STATE',
    'SYSTEM_ALERT_WINDOW',
    'WRITE_CONTACTS',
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
  expect(await readFile(join(folder, 'res/drawable-hdpi/notification_icon.png'))).not.toHaveLength(0)

  expect(application?.$['android:allowBackup']).toBe('false')
  expect(await readFile(join(folder, '../../build.gradle'), 'utf8')).toContain('versionCode 29000000')
  const plainHttp = [released, local].map((one) => one.application?.$['android:usesCleartextTraffic'])
  expect(plainHttp).toEqual(['false', 'true'])
}, 180_000)
