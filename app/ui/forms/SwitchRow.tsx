import { useEffect, useRef } from 'react'
import { Animated, type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageKey, MessageRef } from '../../i18n/translate'
import { NATIVE_DRIVER } from '../animation'
import { Touchable } from '../Touchable'
import { color, shadow, space, TOUCH_TARGET, textAtLeast, typography } from '../theme'
import { formStyles } from './formRows'

const TRACK = { width: 48, height: 28, padding: 2 }
const THUMB_SIZE = TRACK.height - 2 * TRACK.padding

/** The picture of a switch. The row around it is the control, so that all of it can be pressed. */
function SwitchMark({ checked }: { checked: boolean }) {
  const toValue = checked ? TRACK.width - TRACK.height : 0
  const translateX = useRef(new Animated.Value(toValue)).current

  useEffect(() => {
    Animated.timing(translateX, { toValue, duration: 150, useNativeDriver: NATIVE_DRIVER }).start()
  }, [translateX, toValue])

  return (
    <View style={[styles.track, checked && styles.trackOn]}>
      <Animated.View style={[styles.thumb, { transform: [{ translateX }] }]} />
    </View>
  )
}

interface Props extends MessageRef {
  checked: boolean
  onCheck?: (checked: boolean) => void
  /** A smaller line under the label. */
  mfKeyDescription?: MessageKey
  style?: StyleProp<ViewStyle>
  labelStyle?: StyleProp<TextStyle>
}

export function SwitchRow({ checked, onCheck, mfKeyDescription, style, labelStyle, ...label }: Props) {
  return (
    <Touchable
      hasText
      role="switch"
      aria-checked={checked}
      testID={label.mfKey}
      feedback="none"
      style={[styles.size, style, styles.row]}
      onPress={() => onCheck?.(!checked)}
    >
      <View style={styles.words}>
        <MFText {...label} style={[formStyles.label, labelStyle]} />
        {mfKeyDescription && <MFText mfKey={mfKeyDescription} style={typography.caption} />}
      </View>
      <SwitchMark checked={checked} />
    </Touchable>
  )
}

const styles = StyleSheet.create({
  size: { minHeight: TOUCH_TARGET, paddingVertical: space.s },
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    gap: space.m,
  },
  words: textAtLeast(120),
  track: { ...TRACK, marginLeft: 'auto', borderRadius: TRACK.height / 2, backgroundColor: color.border },
  trackOn: { backgroundColor: color.brand },
  thumb: {
    width: THUMB_SIZE,
    height: THUMB_SIZE,
    borderRadius: THUMB_SIZE / 2,
    backgroundColor: color.surface,
    ...shadow,
  },
})
