import type { ExpoConfig } from 'expo/config'

const { env } = process
const BRAND_RED = '#FF6765'

const picture = (name: string) => `./app/img/generated/${name}@3x.png`

const arimo = (name: string, weight: number) => ({
  path: `./node_modules/@expo-google-fonts/arimo/${name}/Arimo_${name}.ttf`,
  weight,
})

/** Links to these hosts open the app. */
const linkHosts = [env.EXPO_PUBLIC_WEB_ROOT || env.EXPO_PUBLIC_ORIGIN, env.EXPO_PUBLIC_LINK_ROOT].flatMap(
  (root) => (root?.startsWith('https://') ? [{ scheme: 'https', host: new URL(root).hostname }] : []),
)

export default {
  name: 'Tolvane',
  slug: 'tolvane',
  version: '1.0.0',
  scheme: 'tolvane',
  platforms: ['android', 'web'],
  orientation: 'portrait',
  icon: picture('launcher_icon'),
  android: {
    package: env.EXPO_PUBLIC_BUNDLE_ID || 'com.tolvane.app',
    adaptiveIcon: { foregroundImage: picture('launcher_foreground'), backgroundColor: BRAND_RED },
    config: { googleMaps: { apiKey: env.EXPO_PUBLIC_MAP_KEY || undefined } },
    // Libraries ask for these; the app has no use for them.
    blockedPermissions: ['READ_PHONE_STATE', 'WRITE_CONTACTS', 'SYSTEM_ALERT_WINDOW'].map(
      (name) => `android.permission.${name}`,
    ),
    intentFilters: linkHosts.map((data) => ({ action: 'VIEW', category: ['BROWSABLE', 'DEFAULT'], data })),
  },
  web: { output: 'single', favicon: picture('app_icon') },
  plugins: [
    [
      'expo-font',
      {
        android: {
          fonts: [
            { fontFamily: 'Arimo', fontDefinitions: [arimo('400Regular', 400), arimo('700Bold', 700)] },
          ],
        },
      },
    ],
    ['expo-splash-screen', { image: picture('logo_white'), imageWidth: 96, backgroundColor: BRAND_RED }],
    './device/phone/androidManifest.cjs',
  ],
} satisfies ExpoConfig
