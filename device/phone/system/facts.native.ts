import { nativeApplicationVersion, nativeBuildVersion } from 'expo-application'
import { getIsoCountryCodeAsync } from 'expo-cellular'
import { getRandomValues } from 'expo-crypto'
import * as Device from 'expo-device'
import { getLocales } from 'expo-localization'
import { Dimensions, PixelRatio, Platform, StatusBar } from 'react-native'
import type { Facts } from './facts'

export const facts: Facts = {
  hardware() {
    const { width, height, scale } = Dimensions.get('window')
    return {
      os: Platform.OS === 'ios' ? 'ios' : 'android',
      apiLevel: Device.platformApiLevel ?? 0,
      systemVersion: Device.osVersion ?? '',
      model: Device.modelName ?? '',
      isTablet: Device.deviceType === Device.DeviceType.TABLET,
      isEmulator: !Device.isDevice,
      window: { width, height },
      pixelRatio: scale,
    }
  },
  build: () => ({ version: nativeApplicationVersion ?? '', number: nativeBuildVersion ?? '' }),
  statusBarHeight: () => PixelRatio.getPixelSizeForLayoutSize(StatusBar.currentHeight ?? 0),
  languages: () => getLocales().map((locale) => locale.languageTag),
  region: () => getLocales()[0].regionCode ?? '',
  simCountry: async () => (await getIsoCountryCodeAsync().catch(() => null)) ?? '',
  randomBytes: (count) => getRandomValues(new Uint8Array(count)),
}
