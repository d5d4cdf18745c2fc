import { useEffect, useState, useSyncExternalStore } from 'react'
import { AccessibilityInfo, Animated, Platform, StyleSheet, Text, View } from 'react-native'
import { fontFamily } from '../screen/fonts'
import { DialogView } from './DialogView'
import { overlay, TOAST_MS, type Toast } from './overlayState'

const FADE_MS = 150

const subscribe = (onChange: () => void) => overlay().events.addListener('change', onChange).remove

/** Draws alerts, sheets and toasts over everything else in its parent. */
export function DeviceOverlay() {
  const { dialogs, toast } = useSyncExternalStore(subscribe, () => overlay().shown)
  return (
    <View style={styles.overlay}>
      {dialogs.map((dialog) => (
        <DialogView key={dialog.id} dialog={dialog} isCovered={dialog !== dialogs.at(-1)} />
      ))}
      {/* Screen readers announce only what appears in a region that was there before. */}
      <View role="status" style={styles.toasts}>
        {toast && <ToastView key={toast.id} toast={toast} />}
      </View>
    </View>
  )
}

function ToastView({ toast: { text, place } }: { toast: Toast }) {
  const [opacity] = useState(() => new Animated.Value(0))
  useEffect(() => {
    const fade = (toValue: number, delay: number) =>
      Animated.timing(opacity, { toValue, delay, duration: FADE_MS, useNativeDriver: Platform.OS !== 'web' })
    const animation = Animated.sequence([fade(1, 0), fade(0, TOAST_MS - 2 * FADE_MS)])
    animation.start()
    AccessibilityInfo.announceForAccessibility(text)
    return animation.stop
  }, [opacity, text])

  return (
    <View style={[styles.place, typeof place === 'number' ? { top: place } : styles[place]]}>
      <Animated.View style={[styles.toast, { opacity }]}>
        <Text style={styles.text}>{text}</Text>
      </Animated.View>
    </View>
  )
}

const styles = StyleSheet.create({
  overlay: { position: 'absolute', inset: 0, overflow: 'hidden', pointerEvents: 'box-none', zIndex: 1000 },
  toasts: { position: 'absolute', inset: 0, pointerEvents: 'none' },
  place: { position: 'absolute', left: 24, right: 24, alignItems: 'center' },
  middle: { top: 0, bottom: 0, justifyContent: 'center' },
  bottom: { bottom: 96 },
  toast: {
    maxWidth: '100%',
    paddingHorizontal: 20,
    paddingVertical: 12,
    borderRadius: 22,
    backgroundColor: 'rgba(34, 34, 34, 0.94)',
    boxShadow: '0 4px 16px rgba(0, 0, 0, 0.2)',
  },
  text: { fontFamily, fontSize: 14, lineHeight: 20, color: '#FFFFFF', textAlign: 'center' },
})
