import { type ReactNode, type Ref, useLayoutEffect, useRef } from 'react'
import {
  type Insets,
  Platform,
  Pressable,
  type PressableProps,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { shieldLastTap } from '../../device/input/tapShield'
import { type MessageArgs, type MessageKey, translate } from '../i18n/translate'
import { pressed } from '../store/pressed'
import { color } from './theme'

/** What assistive technology calls a control without a text: a message, or a ready text. */
export type Labelled =
  | { mfKeyLabel: MessageKey; mfArgsLabel?: MessageArgs; accessibilityLabel?: never; hasText?: never }
  | { accessibilityLabel: string; mfKeyLabel?: never; mfArgsLabel?: never; hasText?: never }

type NamedByItsText = { hasText: true; accessibilityLabel?: never; mfKeyLabel?: never; mfArgsLabel?: never }

export interface TouchableBaseProps
  extends Omit<PressableProps, 'style' | 'children' | 'hitSlop' | 'accessibilityLabel' | 'aria-label'> {
  /** "fade" suits buttons and pictures, "highlight" rows and icons without a background of their own. */
  feedback?: keyof typeof FEEDBACK
  hitSlop?: number | Insets
  style?: StyleProp<ViewStyle>
  children?: ReactNode
  ref?: Ref<View>
}

export type TouchableProps = TouchableBaseProps & (Labelled | NamedByItsText)

const FEEDBACK = {
  fade: { hovered: { opacity: 0.88 }, pressed: { opacity: 0.6 } },
  highlight: { hovered: { backgroundColor: color.hover }, pressed: { backgroundColor: color.pressed } },
  none: { hovered: null, pressed: null },
}

const IN_BROWSER = Platform.OS === 'web'

/** Browsers press only buttons with the space bar, although people expect it of these roles too. */
const SPACE_BAR_ROLES = new Set(['checkbox', 'radio', 'switch', 'tab', 'option', 'menuitem'])

/** The browser's pressable ignores `hitSlop`; a child that sticks out does the same. */
function HitArea({ slop }: { slop: number | Insets }) {
  const insets = typeof slop === 'number' ? { top: slop, right: slop, bottom: slop, left: slop } : slop
  const { top = 0, right = 0, bottom = 0, left = 0 } = insets
  return <View style={{ position: 'absolute', top: -top, right: -right, bottom: -bottom, left: -left }} />
}

let lastPressed: unknown

/** A control that leaves on being pressed must not hand the rest of a double tap to what takes its place. */
function useShieldOnLeaving(onPress: PressableProps['onPress']): PressableProps['onPress'] {
  const self = useRef(null)
  useLayoutEffect(
    () => () => {
      if (lastPressed === self) shieldLastTap()
    },
    [],
  )
  if (!onPress) return onPress
  return (event) => {
    lastPressed = self
    pressed(onPress(event))
  }
}

/** The one pressable of the app. It is a button unless `role` says otherwise. */
export function Touchable({
  feedback = 'fade',
  role = 'button',
  hasText: _hasText,
  mfKeyLabel,
  mfArgsLabel,
  accessibilityLabel,
  hitSlop,
  style,
  children,
  ...pressableProps
}: TouchableProps) {
  const { disabled } = pressableProps
  const onPress = useShieldOnLeaving(pressableProps.onPress)
  const look = FEEDBACK[disabled ? 'none' : feedback]
  const spaceBar = IN_BROWSER &&
    SPACE_BAR_ROLES.has(role) && {
      onKeyDown(event: Parameters<NonNullable<typeof onPress>>[0] & { key?: string }) {
        if (event.key !== ' ' || disabled) return
        event.preventDefault()
        onPress?.(event)
      },
    }

  return (
    <Pressable
      testID={mfKeyLabel}
      {...spaceBar}
      {...pressableProps}
      onPress={onPress}
      role={role}
      aria-label={mfKeyLabel ? translate(mfKeyLabel, mfArgsLabel) : accessibilityLabel}
      hitSlop={hitSlop}
      style={({ pressed, hovered }: { pressed: boolean; hovered?: boolean }) => [
        styles.focusRing,
        style,
        hovered && look.hovered,
        pressed && look.pressed,
      ]}
    >
      {IN_BROWSER && hitSlop !== undefined && <HitArea slop={hitSlop} />}
      {children}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  // Only the colour: the browser itself decides to draw the ring, for the keyboard and not for a click.
  focusRing: { outlineColor: color.focus },
})
