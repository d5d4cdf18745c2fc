import { type GestureResponderEvent, StyleSheet, View } from 'react-native'
import { DOUBLE_TAP_MS, REACH, shieldMsAfter, type Tap } from './doubleTap'
import type * as Declared from './tapShield'

let lastTap: Tap | undefined
let shielded: (Tap & { until: number }) | undefined

function noteTap({ nativeEvent }: GestureResponderEvent) {
  lastTap = { x: nativeEvent.pageX, y: nativeEvent.pageY, at: Date.now() }
}

const isShielded = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) =>
  shielded !== undefined &&
  Date.now() < shielded.until &&
  Math.hypot(pageX - shielded.x, pageY - shielded.y) < REACH

export const shieldLastTap: typeof Declared.shieldLastTap = () => {
  if (lastTap && Date.now() - lastTap.at < DOUBLE_TAP_MS)
    shielded = { ...lastTap, until: Date.now() + shieldMsAfter(lastTap) }
}

export const TapShield: typeof Declared.TapShield = ({ children }) => (
  <View style={styles.fill} onTouchEndCapture={noteTap} onStartShouldSetResponderCapture={isShielded}>
    {children}
  </View>
)

const styles = StyleSheet.create({ fill: { flex: 1 } })
