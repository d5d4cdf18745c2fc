import type { ExpoConfig } from 'expo/config'

const { env } = process
const BRAND_RED = '#FF6765'

const picture = (name: string) => `./app/img/generated/${name}@3x.png`

const arimo = (name: string, weight: number) => ({
  path: `./node_modules/@expo-google-fonts/arimo/${name}/Arimo_${name}.ttf`,
  weight,
})

const linkHosts = [env.EXPO_PUBLIC_WEB_ROOT || env.EXPO_PUBLIC_ORIGIN, env.EXPO_PUBLIC_LINK_ROOT].flatMap(
  (root) => (root?.startsWith('https://') ? [new URL(root).hostname] : []),
)

/** Links to these open the app. A mailed link to a new password, the terms and the like stay in the browser. */
const linkPaths = [
  ...['/', '/search'].map((path) => ({ path })),
  ...['/s/', '/l/', '/open/', '/groups/'].map((pathPrefix) => ({ pathPrefix })),
  ...['/.*/i/.*', '/.*/search'].map((pathPattern) => ({ pathPattern })),
]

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
    versionCode: Number(env.VERSION_CODE) || 1,
    adaptiveIcon: { foregroundImage: picture('launcher_foreground'), backgroundColor: BRAND_RED },
    // A Firebase project's google-services.json.
    googleServicesFile: env.GOOGLE_SERVICES_FILE || undefined,
    config: { googleMaps: { apiKey: env.EXPO_PUBLIC_MAP_KEY || undefined } },
    // Libraries ask for these; the app has no use for them.
    blockedPermissions: [
      'READ_EXTERNAL_STORAGE',
      'READ_PHONE_STATE',
      'SYSTEM_ALERT_WINDOW',
      'WRITE_CONTACTS',
      'WRITE_EXTERNAL_STORAGE',
    ].map((name) => `android.permission.${name}`),
    // The phone's backup would carry off the cached chats.
    allowBackup: false,
    intentFilters: [...new Set(linkHosts)].map((host) => ({
      action: 'VIEW',
      autoVerify: true,
      category: ['BROWSABLE', 'DEFAULT'],
      data: linkPaths.map((path) => ({ scheme: 'https', host, ...path })),
    })),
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
    [
      'expo-notifications',
      { icon: picture('notification_icon'), color: BRAND_RED, defaultChannel: 'default' },
    ],
    './device/phone/androidProject.cjs',
  ],
} satisfies ExpoConfig
