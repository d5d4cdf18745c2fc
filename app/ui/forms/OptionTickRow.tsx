import { StyleSheet } from 'react-native'
import { MFText } from '../../i18n/MFText'
import type { MessageRef } from '../../i18n/translate'
import tick from '../../img/generated/ic_gifted_form_tick.png'
import { Icon } from '../pictures/Icon'
import { Touchable } from '../Touchable'
import { color, lineBelow, listRow, TOUCH_TARGET, typography } from '../theme'
import { SelectionIcon } from './SelectionIcon'

export type TickType = 'single-tick' | 'circle-tick'

interface Props<Option> extends MessageRef {
  option: Option
  selected?: boolean
  tickType?: TickType
  onPress?(option: Option): void
}

/** One row of a list from which one thing is chosen. */
export function OptionTickRow<Option>({
  option,
  selected = false,
  tickType = 'single-tick',
  onPress,
  ...label
}: Props<Option>) {
  return (
    <Touchable
      hasText
      role="radio"
      aria-checked={selected}
      feedback="highlight"
      style={styles.row}
      onPress={() => onPress?.(option)}
    >
      <MFText {...label} numberOfLines={1} style={styles.label} />
      {tickType === 'circle-tick' ? (
        <SelectionIcon selected={selected} />
      ) : (
        selected && <Icon source={tick} />
      )}
    </Touchable>
  )
}

const styles = StyleSheet.create({
  row: { ...listRow, ...lineBelow, minHeight: TOUCH_TARGET, backgroundColor: color.surface },
  label: { ...typography.body, flex: 1, color: color.heading },
})
