import { type GestureResponderEvent, StyleSheet, View } from 'react-native'
import { CAUSED_WITHIN_MS, REACH, SHIELD_MS, type Tap } from './doubleTap'
import type * as Declared from './tapShield'

let lastTap: Tap | undefined
let shielded: Tap | undefined

function noteTap({ nativeEvent }: GestureResponderEvent) {
  lastTap = { x: nativeEvent.pageX, y: nativeEvent.pageY, at: Date.now() }
}

const isShielded = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) =>
  shielded !== undefined &&
  Date.now() - shielded.at < SHIELD_MS &&
  Math.hypot(pageX - shielded.x, pageY - shielded.y) < REACH

export const shieldLastTap: typeof Declared.shieldLastTap = () => {
  if (lastTap && Date.now() - lastTap.at < CAUSED_WITHIN_MS) shielded = { ...lastTap, at: Date.now() }
}

export const TapShield: typeof Declared.TapShield = ({ children }) => (
  <View style={styles.fill} onTouchEndCapture={noteTap} onStartShouldSetResponderCapture={isShielded}>
    {children}
  </View>
)

const styles = StyleSheet.create({ fill: { flex: 1 } })
