import type { ReactNode } from 'react'
import { type DimensionValue, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Pulse } from '../../../device/screen/pulse'
import { translate } from '../../i18n/translate'
import { color, listRow, radius, space } from '../theme'

const PULSE_MS = 800

interface SkeletonProps {
  style?: StyleProp<ViewStyle>
  /** `Bone`s, laid out like the content that is on its way. */
  children: ReactNode
}

/** The loading state of a list or page: its shapes pulse together and are announced once. */
export function Skeleton({ style, children }: SkeletonProps) {
  return (
    <Pulse
      to={0.5}
      ms={PULSE_MS}
      accessible
      role="progressbar"
      aria-label={translate('interface.loading')}
      style={style}
    >
      {children}
    </Pulse>
  )
}

interface BoneProps {
  width?: DimensionValue
  height?: DimensionValue
  borderRadius?: number
  style?: StyleProp<ViewStyle>
}

/** One grey shape of a `Skeleton`; by default a line of text. */
export function Bone({ width, height = 12, borderRadius = radius.control, style }: BoneProps) {
  return <View style={[styles.bone, { width, height, borderRadius }, style]} />
}

/** The skeleton of a list whose rows are a round picture and two lines. */
export function SkeletonRows({ count = 6 }: { count?: number }) {
  const rows = Array.from({ length: count }, (_, row) => row)
  return (
    <Skeleton>
      {rows.map((row) => (
        <View key={row} style={styles.row}>
          <Bone width={48} height={48} borderRadius={24} />
          <View style={styles.lines}>
            <Bone width={row % 2 ? '40%' : '55%'} />
            <Bone width={row % 3 ? '70%' : '85%'} />
          </View>
        </View>
      ))}
    </Skeleton>
  )
}

const styles = StyleSheet.create({
  bone: { backgroundColor: color.hairline },
  row: { ...listRow, paddingVertical: space.m },
  lines: { flex: 1, gap: space.s },
})
