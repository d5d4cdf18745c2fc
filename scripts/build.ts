import { buildWeb, runExpo, WEB_FOLDER } from './expo'

const ANDROID_FOLDER = 'dist/android'

await buildWeb()
console.log('Bundling for Android …')
await runExpo(['export', '--platform', 'android', '--output-dir', ANDROID_FOLDER])
console.log(`The web app is in ${WEB_FOLDER}, the Android bundle in ${ANDROID_FOLDER}.`)
