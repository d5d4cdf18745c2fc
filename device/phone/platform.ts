import { deviceState, facility } from '../core/facility'
import { facts } from './system/facts'

export const SMALL_SCREEN_HEIGHT = 600

const OLD_IOS_MODELS = [
  ...['', ' 2', ' 3', ' 4', ' 5'].map((suffix) => `iPod Touch${suffix}`),
  ...['', ' 3G', ' 3GS', ' 4', ' 4S', ' 5', ' 5c', ' 5s', ' 6', ' 6 Plus'].map((suffix) => `iPhone${suffix}`),
  ...['', ' 2', ' 3', ' 4', ' Mini', ' Mini 2', ' Mini 3', ' Mini 4', ' Air'].map(
    (suffix) => `iPad${suffix}`,
  ),
]

const hardware = deviceState(() => facts.hardware())

/** A browser on an iPhone or iPad counts as "ios", every other one as "android". */
export const platform = {
  get OS() {
    return hardware().os
  },
  get apiLevel() {
    return hardware().apiLevel
  },
  get isPad() {
    return hardware().os === 'ios' && hardware().isTablet
  },
  isTV: false,
}

export const deviceInformation = facility('deviceInformation', {
  getAppVersion: async () => facts.build().version,
  getBuildNumber: async () => facts.build().number,
  getSystemVersion: async () => hardware().systemVersion,
  getModel: async () => hardware().model,
  isTablet: async () => hardware().isTablet,
  isEmulator: async () => hardware().isEmulator,
  /** The room that the app had at the start, or would have had with the device held in that way. */
  getWindow(heldIn?: string) {
    const { window, orientation, maxWidth = Number.POSITIVE_INFINITY } = hardware()
    const measuredIn = orientation ?? (window.width > window.height ? 'LANDSCAPE' : 'PORTRAIT')
    const isTurned = heldIn !== undefined && (heldIn === 'PORTRAIT') !== (measuredIn === 'PORTRAIT')
    const [width, height] = isTurned ? [window.height, window.width] : [window.width, window.height]
    return { width: Math.min(width, maxWidth), height }
  },
  get pixelRatio() {
    return hardware().pixelRatio
  },
})

function isIPhoneWithSide(...sides: number[]) {
  const { width, height } = hardware().window
  return deviceInfo.isIOS && !platform.isPad && (sides.includes(width) || sides.includes(height))
}

export const deviceInfo = {
  get OS() {
    return platform.OS
  },
  get isIOS() {
    return platform.OS === 'ios'
  },
  get isAndroid() {
    return platform.OS === 'android'
  },
  get isIPad() {
    return platform.isPad
  },
  get isIPhone4(): boolean {
    return deviceInfo.isIOS && hardware().model.includes('iPhone 4')
  },
  get androidVersion(): number | false {
    return deviceInfo.isAndroid && platform.apiLevel
  },
  get isPostLollipop(): boolean {
    return deviceInfo.isAndroid && platform.apiLevel >= 23
  },
  get isPostAndroidM(): boolean {
    return deviceInfo.isAndroid && platform.apiLevel >= 24
  },
  get isEqualToOrGraterThanIOSVersion9(): boolean {
    return deviceInfo.isIOS && Number.parseInt(hardware().systemVersion, 10) >= 9
  },
  get isAnOldPhone(): boolean {
    return deviceInfo.isIOS ? OLD_IOS_MODELS.includes(hardware().model) : !deviceInfo.isPostLollipop
  },
  get isIPhoneX(): boolean {
    return isIPhoneWithSide(812)
  },
  get isIPhoneXMax(): boolean {
    return isIPhoneWithSide(896)
  },
  get isIPhone12(): boolean {
    return isIPhoneWithSide(844, 390)
  },
  get isIPhone12ProMax(): boolean {
    return isIPhoneWithSide(926, 428)
  },
  get isTablet() {
    return hardware().isTablet
  },
  get isSmallScreen() {
    return hardware().window.height < SMALL_SCREEN_HEIGHT
  },
  get isEmulator() {
    return hardware().isEmulator
  },
  select: <Ios, Android = Ios>(choices: { ios: Ios; android: Android }): Ios | Android =>
    choices[platform.OS],
}
