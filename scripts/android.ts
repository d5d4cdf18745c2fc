import { spawnSync } from 'node:child_process'
import { runExpo } from './expo'

// Android takes an update for one only when this number has grown: the minutes since 1970 do.
await runExpo(['prebuild', '--platform', 'android', '--no-install'], {
  VERSION_CODE: String(Math.floor(Date.now() / 60_000)),
})
console.log('The Android project is in android/.')

if (!process.env.ANDROID_HOME && !process.env.ANDROID_SDK_ROOT) {
  console.log('No Android SDK was found (ANDROID_HOME), so it was not built.')
} else if (!process.env.EXPO_PUBLIC_ORIGIN) {
  console.error('Set EXPO_PUBLIC_ORIGIN to the address under which the phone reaches the back end.')
  process.exitCode = 1
} else {
  const gradle = process.platform === 'win32' ? 'gradlew.bat' : './gradlew'
  process.exitCode =
    spawnSync(gradle, ['assembleRelease'], { cwd: 'android', stdio: 'inherit', shell: true }).status ?? 1
}
