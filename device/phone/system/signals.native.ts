import NetInfo, { type NetInfoState } from '@react-native-community/netinfo'
import * as ScreenOrientation from 'expo-screen-orientation'
import { AppState, type AppStateStatus, BackHandler, Keyboard } from 'react-native'
import type { Connection, Signals } from './signals'

/** Hermes is the only one to know of promises that nobody caught. */
declare const HermesInternal:
  | { enablePromiseRejectionTracker?(options: { allRejections: true; onUnhandled: Rejected }): void }
  | undefined
type Rejected = (id: number, error: unknown) => void

const stateOf = (status: AppStateStatus) =>
  status === 'background' || status === 'inactive' ? status : 'active'

function connectionOf({ type }: NetInfoState): Connection {
  if (type === 'cellular') return 'cell'
  if (type === 'wifi' || type === 'ethernet') return 'wifi'
  return type === 'none' ? 'none' : 'unknown'
}

function orientationOf(orientation: ScreenOrientation.Orientation) {
  const { LANDSCAPE_LEFT, LANDSCAPE_RIGHT } = ScreenOrientation.Orientation
  return orientation === LANDSCAPE_LEFT || orientation === LANDSCAPE_RIGHT ? 'LANDSCAPE' : 'PORTRAIT'
}

export const signals: Signals = {
  appState: () => stateOf(AppState.currentState),
  watchAppState: (onChange) => AppState.addEventListener('change', (status) => onChange(stateOf(status))),
  connection: async () => connectionOf(await NetInfo.fetch()),
  watchConnection: (onChange) => NetInfo.addEventListener((state) => onChange(connectionOf(state))),
  orientation: async () => orientationOf(await ScreenOrientation.getOrientationAsync()),
  watchOrientation: (onChange) =>
    ScreenOrientation.addOrientationChangeListener(({ orientationInfo }) =>
      onChange(orientationOf(orientationInfo.orientation)),
    ),
  lockToPortrait: (isLocked) =>
    isLocked
      ? ScreenOrientation.lockAsync(ScreenOrientation.OrientationLock.PORTRAIT_UP)
      : ScreenOrientation.unlockAsync(),
  watchKeyboard(onChange) {
    Keyboard.addListener('keyboardDidShow', ({ endCoordinates }) => onChange(endCoordinates.height))
    Keyboard.addListener('keyboardDidHide', () => onChange(null))
  },
  dismissKeyboard: () => Keyboard.dismiss(),
  watchBackButton: (onPress) => BackHandler.addEventListener('hardwareBackPress', onPress),
  watchUnhandledErrors(onError) {
    const usualHandler = ErrorUtils.getGlobalHandler()
    ErrorUtils.setGlobalHandler((error, isFatal) => {
      onError(error, isFatal ?? false)
      usualHandler(error, isFatal)
    })
    // Development builds use the one tracker there is for their own warnings.
    if (__DEV__) return
    HermesInternal?.enablePromiseRejectionTracker?.({
      allRejections: true,
      onUnhandled: (_id, error) => onError(error, false),
    })
  },
  failWith: (error) => ErrorUtils.getGlobalHandler()(error, true),
}
