import { StyleSheet, View } from 'react-native'
import { type MessageKey, translate } from '../../i18n/translate'
import alertIcon from '../../img/generated/icon_alert.png'
import { Icon } from '../pictures/Icon'
import { color, space } from '../theme'

/** What the rows of a form have in common. */
export interface FormFieldProps {
  /** The field may stay empty, and its label says so. True unless given. */
  optional?: boolean
  hideOptionalIfSelectedValue?: boolean
  /** The form has been submitted, so validation marks may show. */
  canRenderAlert?: boolean
  /** This field failed validation. */
  shouldRenderAlert?: boolean
}

export function optionalSuffix(
  { optional = true, hideOptionalIfSelectedValue = true }: FormFieldProps,
  hasValue: boolean,
): MessageKey | undefined {
  return optional && !(hideOptionalIfSelectedValue && hasValue)
    ? 'page.product_details.label.optional'
    : undefined
}

export function ValidationMark({ canRenderAlert, shouldRenderAlert }: FormFieldProps) {
  if (!canRenderAlert || !shouldRenderAlert) return null
  return (
    <View accessible role="img" aria-label={translate('interface.invalid_field')} style={styles.mark}>
      <Icon source={alertIcon} />
    </View>
  )
}

export const formStyles = StyleSheet.create({
  label: { fontSize: 17, color: color.textMuted },
  value: { fontSize: 17, color: color.heading },
  /** Android's look of an input; drawn here because a browser has no underline of its own. */
  underline: { borderBottomWidth: 1, borderBottomColor: color.border },
  /** An input that is part of a row or bar: the caret shows its focus, not a ring of its own. */
  bareInput: { padding: 0, margin: 0, minWidth: 0, outlineStyle: 'solid', outlineWidth: 0 },
})

const styles = StyleSheet.create({ mark: { alignSelf: 'center', marginLeft: space.s } })
