import { use, useEffect, useState } from 'react'
import { View, type ViewProps } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { Keyboard } from './keyboard'

export { SafeAreaProvider } from 'react-native-safe-area-context'
export { trapFocus } from './system/focusTrap'
export { setStatusBar } from './system/statusBar'

const NO_INSETS = { top: 0, right: 0, bottom: 0, left: 0 }

/** What the notch and the system's bars cover; nothing outside a `SafeAreaProvider`. */
export const useInsets = () => use(SafeAreaInsetsContext) ?? NO_INSETS

function useIsKeyboardShown() {
  const [isShown, setShown] = useState(false)
  useEffect(() => Keyboard.addListener('keyboardDidShow', () => setShown(true)).remove, [])
  useEffect(() => Keyboard.addListener('keyboardDidHide', () => setShown(false)).remove, [])
  return isShown
}

export interface SafeAreaProps extends ViewProps {
  mode?: 'all' | 'bottomOnly'
  /** Keeps the bottom inset while the keyboard covers that edge anyway. */
  skipKeyboardForceinset?: boolean
}

export function SafeArea({ mode = 'all', skipKeyboardForceinset, style, ...view }: SafeAreaProps) {
  const { top, right, bottom, left } = useInsets()
  const paddingBottom = useIsKeyboardShown() && !skipKeyboardForceinset ? 0 : bottom
  const otherEdges = mode === 'all' && { paddingTop: top, paddingRight: right, paddingLeft: left }
  return <View {...view} style={[{ paddingBottom }, otherEdges, style]} />
}
