import Constants from 'expo-constants'
import { Dimensions } from 'react-native'
import type { Facts } from './facts'
import { orientationNow } from './signals.web'

/** On a wider window the page keeps the app in a column, so no browser gets the layouts of a tablet. */
const COLUMN_WIDTH = 480

export const facts: Facts = {
  hardware() {
    // Styles ask for the platform while their module loads, and that also happens where there is no browser.
    const { userAgent = '', maxTouchPoints = 0 } = globalThis.navigator ?? {}
    const { width, height, scale } = Dimensions.get('window')
    // An iPad describes itself as a Mac, but no Mac has a touch screen.
    const isApple = /iPhone|iPad|iPod/.test(userAgent) || (/Macintosh/.test(userAgent) && maxTouchPoints > 1)
    return {
      os: isApple ? 'ios' : 'android',
      apiLevel: 34,
      systemVersion:
        /(?:Android |OS |Version\/|NT )(\d[\d._]*)/.exec(userAgent)?.[1]?.replace(/_/g, '.') ?? '',
      model: `Browser (${/\(([^;)]+)/.exec(userAgent)?.[1] ?? 'unknown'})`,
      isTablet: false,
      isEmulator: false,
      window: { width, height },
      orientation: orientationNow(),
      maxWidth: COLUMN_WIDTH,
      pixelRatio: scale,
    }
  },
  build: () => ({
    version: Constants.expoConfig?.version ?? '',
    number: String(Constants.expoConfig?.android?.versionCode ?? 1),
  }),
  statusBarHeight: () => 0,
  languages: () => [...navigator.languages],
  region: () => /-([a-z]{2})\b/i.exec(navigator.language)?.[1] ?? '',
  simCountry: async () => null,
  randomBytes: (count) => crypto.getRandomValues(new Uint8Array(count)),
}
