import { useSyncExternalStore } from 'react'
import { AppState, Image, type ImageProps, Platform, View } from 'react-native'

function subscribe(onChange: () => void) {
  const subscription = AppState.addEventListener('change', onChange)
  return () => subscription.remove()
}

const shouldRenderPlaceholder = () => Platform.OS === 'ios' && AppState.currentState !== 'active'

/** For animated pictures, which iOS would go on decoding while the app is not active. */
export function AppStateAwareImage(props: ImageProps) {
  const isPaused = useSyncExternalStore(subscribe, shouldRenderPlaceholder)
  return isPaused ? <View style={props.style} /> : <Image {...props} />
}
