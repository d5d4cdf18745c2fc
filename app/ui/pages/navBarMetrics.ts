/*
 * Gives the heights of bars by platform, looked up anew at each access.
 */
import { deviceInfo } from '../../../device/phone/platform'

export const navBarMetrics = {
  get navigationBarHeight() {
    return deviceInfo.select({ ios: 44, android: 56 })
  },
  get searchBarHeight() {
    return deviceInfo.select({ ios: 30, android: 32 })
  },
}
