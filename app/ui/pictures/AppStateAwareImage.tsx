import { useSyncExternalStore } from 'react'
import { Image, type ImageProps, View } from 'react-native'
import { AppState } from '../../../device/phone/appState'
import { deviceInfo } from '../../../device/phone/platform'

function subscribe(onChange: () => void) {
  const subscription = AppState.addListener('change', onChange)
  return () => subscription.remove()
}

const shouldRenderPlaceholder = () => deviceInfo.isIOS && AppState.currentState !== 'active'

/** For animated pictures, which iOS would go on decoding while the app is not active. */
export function AppStateAwareImage(props: ImageProps) {
  const isPaused = useSyncExternalStore(subscribe, shouldRenderPlaceholder)
  return isPaused ? <View style={props.style} /> : <Image {...props} />
}
