import { StyleSheet } from 'react-native'
import { color, space, typography } from '../theme'
import { PrimaryButton, type PrimaryButtonProps } from './PrimaryButton'

interface Props extends PrimaryButtonProps {
  /** "primary" is for the one main action of a screen. */
  kind?: keyof typeof KINDS
}

const KINDS = {
  primary: { ink: color.onBrand, box: null },
  secondary: {
    ink: color.text,
    box: { backgroundColor: color.surface, borderWidth: 1, borderColor: color.border, boxShadow: 'none' },
  },
  text: { ink: color.brandText, box: { backgroundColor: 'transparent', boxShadow: 'none' } },
}

/** A `PrimaryButton` in the app's standard size and looks, for wherever a screen prescribes none. */
export function Button({ kind = 'primary', style, textStyle, ...buttonProps }: Props) {
  const { ink, box } = KINDS[kind]
  const { disabled } = buttonProps
  return (
    <PrimaryButton
      loadingColor={ink}
      disabledColor={kind === 'primary' ? color.hairline : undefined}
      {...buttonProps}
      style={[styles.box, box, disabled && styles.flat, style]}
      textStyle={[styles.title, { color: disabled ? color.iconMuted : ink }, textStyle]}
    />
  )
}

const styles = StyleSheet.create({
  box: { minHeight: 48, paddingHorizontal: space.xl, paddingVertical: space.s },
  flat: { boxShadow: 'none' },
  title: typography.body,
})
