// What the Android project has beyond Expo's template and what the packages add to it.
const { mkdir, writeFile } = require('node:fs/promises')
const { join } = require('node:path')
const {
  AndroidConfig,
  withAndroidManifest,
  withAppBuildGradle,
  withDangerousMod,
  withMainActivity,
} = require('expo/config-plugins')

/** Android tells an app only about those other apps whose schemes its manifest names. */
const SCHEMES = ['fb', 'fb-messenger', 'whatsapp', 'twitter', 'instagram', 'pinterest']

const named = (name) => [{ $: { 'android:name': name } }]

function askForOtherApps(manifest) {
  const [queries = {}] = manifest.queries ?? []
  const others = (queries.intent ?? []).filter(
    ({ data }) => !SCHEMES.includes(data?.[0]?.$['android:scheme']),
  )
  const own = SCHEMES.map((scheme) => ({
    action: named('android.intent.action.VIEW'),
    data: [{ $: { 'android:scheme': scheme } }],
  }))
  manifest.queries = [{ ...queries, intent: [...others, ...own] }]
}

const withManifest = (config) =>
  withAndroidManifest(config, (project) => {
    askForOtherApps(project.modResults.manifest)
    // A release refuses plain http, which is all that a back end in the local network speaks.
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(project.modResults)
    const isPlain = process.env.EXPO_PUBLIC_ORIGIN?.startsWith('http://') ?? false
    application.$['android:usesCleartextTraffic'] = String(isPlain)
    application.$['android:dataExtractionRules'] = '@xml/nothing_leaves'
    return project
  })

/**
 * A new phone takes over the files of the old one even without a backup, but not the key to what is encrypted among
 * them: the app would find a session that it can't read.
 */
const withoutTransfer = (config) =>
  withDangerousMod(config, [
    'android',
    async (project) => {
      const places = ['root', 'file', 'database', 'sharedpref'].flatMap((place) => [place, `device_${place}`])
      const excluded = [...places, 'external']
        .map((domain) => `<exclude domain="${domain}" path="."/>`)
        .join('')
      const folder = join(project.modRequest.platformProjectRoot, 'app/src/main/res/xml')
      await mkdir(folder, { recursive: true })
      await writeFile(
        join(folder, 'nothing_leaves.xml'),
        `<data-extraction-rules><cloud-backup>${excluded}</cloud-backup><device-transfer>${excluded}</device-transfer></data-extraction-rules>\n`,
      )
      return project
    },
  ])

/** Puts lines in front of `place`, a text that the template's file must hold exactly once. */
function insertBefore(file, place, lines) {
  const [before, after, ...more] = file.contents.split(place)
  if (after === undefined || more.length > 0) throw new Error(`${file.path} has not one "${place}"`)
  file.contents = before + lines + place + after
}

const FORGET_OLD_INTENT = `    // Android brings an ended app back with the intent that began its task: that link or notification was opened then.
    val isFromHistory = (intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0
    if (savedInstanceState != null || isFromHistory) intent.setData(null).replaceExtras(Bundle())
`

const TAKE_NEW_INTENT = `  /** A link that brings an ended app back comes after the old intent, and before React Native listens. */
  override fun onNewIntent(intent: Intent) {
    setIntent(intent)
    super.onNewIntent(intent)
  }

`

const withActivity = (config) =>
  withMainActivity(config, (project) => {
    const file = project.modResults
    insertBefore(file, 'import android.os.Build\n', 'import android.content.Intent\n')
    insertBefore(file, '    super.onCreate(null)\n', FORGET_OLD_INTENT)
    insertBefore(file, '  override fun onCreate(', TAKE_NEW_INTENT)
    return project
  })

/** Read when Gradle runs, so that no password is written down here. */
const SIGN_RELEASE = `
if (System.getenv('ANDROID_KEYSTORE')) android {
    signingConfigs {
        release {
            storeFile file(System.getenv('ANDROID_KEYSTORE'))
            storePassword System.getenv('ANDROID_KEYSTORE_PASSWORD')
            keyAlias System.getenv('ANDROID_KEY_ALIAS')
            keyPassword System.getenv('ANDROID_KEY_PASSWORD')
        }
    }
    buildTypes.release.signingConfig = signingConfigs.release
}
`

const withSigning = (config) =>
  withAppBuildGradle(config, (project) => {
    project.modResults.contents += SIGN_RELEASE
    return project
  })

module.exports = (config) => withSigning(withActivity(withoutTransfer(withManifest(config))))
