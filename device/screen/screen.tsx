import { type ReactNode, use, useEffect, useMemo, useState } from 'react'
import { KeyboardAvoidingView, StyleSheet, View, type ViewProps } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { Keyboard } from './keyboard'

export { SafeAreaProvider } from 'react-native-safe-area-context'
export { setStatusBar } from './system/statusBar'

const NO_INSETS = { top: 0, right: 0, bottom: 0, left: 0 }

/** What the notch and the system's bars cover; nothing outside a `SafeAreaProvider`. */
export const useInsets = () => use(SafeAreaInsetsContext) ?? NO_INSETS

export function useIsKeyboardShown() {
  const [isShown, setShown] = useState(false)
  useEffect(() => Keyboard.addListener('keyboardDidShow', () => setShown(true)).remove, [])
  useEffect(() => Keyboard.addListener('keyboardDidHide', () => setShown(false)).remove, [])
  return isShown
}

/** Gives its room to the keyboard. */
export const KeyboardHiddenView = (view: ViewProps) => (useIsKeyboardShown() ? null : <View {...view} />)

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

/** Stands over something that keeps clear of the bottom edge itself. */
export function OffBottomEdge({ children }: { children: ReactNode }) {
  const insets = useInsets()
  const above = useMemo(() => ({ ...insets, bottom: 0 }), [insets])
  return <SafeAreaInsetsContext value={above}>{children}</SafeAreaInsetsContext>
}

/**
 * Ends above the keyboard. A browser shrinks its window for that; Android, which draws the app from edge to edge, no
 * longer does. This stands around the whole app, so no screen or dialog makes room by itself.
 */
export function AboveKeyboard({ children }: { children: ReactNode }) {
  return (
    <KeyboardAvoidingView behavior="padding" style={styles.fill}>
      {/* Layers are placed absolutely, and would pass over their parent's padding. */}
      <View collapsable={false} style={styles.fill}>
        {children}
      </View>
    </KeyboardAvoidingView>
  )
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
