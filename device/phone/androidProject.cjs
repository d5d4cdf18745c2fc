const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins')

/** Android tells an app only about those other apps whose schemes its manifest names. */
const SCHEMES = ['fb', 'fb-messenger', 'whatsapp', 'twitter', 'instagram', 'pinterest']

const named = (name) => [{ $: { 'android:name': name } }]

module.exports = (config) =>
  withAndroidManifest(config, (project) => {
    const { manifest } = project.modResults
    const [queries = {}] = manifest.queries ?? []
    const others = (queries.intent ?? []).filter(
      ({ data }) => !SCHEMES.includes(data?.[0]?.$['android:scheme']),
    )
    const own = SCHEMES.map((scheme) => ({
      action: named('android.intent.action.VIEW'),
      data: [{ $: { 'android:scheme': scheme } }],
    }))
    // A release refuses plain http, which is all that a back end in the local network speaks.
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(project.modResults)
    const isPlain = process.env.EXPO_PUBLIC_ORIGIN?.startsWith('http://') ?? false
    application.$['android:usesCleartextTraffic'] = String(isPlain)
    manifest.queries = [{ ...queries, intent: [...others, ...own] }]
    return project
  })
