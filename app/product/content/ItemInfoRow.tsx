import type { ReactNode } from 'react'
import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import iconArrow from '../../img/generated/icon_chevron_right.png'
import { Icon } from '../../ui/pictures/Icon'
import { Touchable } from '../../ui/Touchable'
import { space, TOUCH_TARGET, typography } from '../../ui/theme'

interface Props {
  iconSource: ImageSourcePropType
  /** Makes the whole row a button, with an arrow at its end unless `accessory` stands there. */
  onLinePress?(): void
  accessory?: ReactNode
  children: ReactNode
}

/** One fact about a listing. The icon stands beside the first line of its text. */
export function ItemInfoRow({ iconSource, onLinePress, accessory, children }: Props) {
  const fact = (
    <View style={styles.fact}>
      <Icon source={iconSource} size={typography.small.lineHeight} />
      <View style={styles.texts}>{children}</View>
    </View>
  )
  if (!onLinePress) return <View style={styles.row}>{fact}</View>
  return (
    <Touchable hasText feedback="highlight" style={styles.row} onPress={() => onLinePress()}>
      {fact}
      {accessory ?? <Icon source={iconArrow} />}
    </Touchable>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: TOUCH_TARGET,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
    outlineOffset: -2,
  },
  fact: { flex: 1, flexDirection: 'row', gap: space.m },
  texts: { flex: 1 },
})
