import { useEffect, useRef } from 'react'
import { StyleSheet, View, type ViewProps } from 'react-native'
import { useTapShield } from '../input/useTapShield'
import { trapFocus } from './system/focusTrap'

interface Props extends ViewProps {
  isActive: boolean
  /** Must stay the same function, or the focus is taken anew. */
  onEscape(): void
}

/** A modal part of the screen: it takes the keyboard's focus, keeps it while active, and gives it back. */
export function FocusKeeper({ isActive, onEscape, style, ...viewProps }: Props) {
  const view = useRef<View>(null)
  useTapShield(isActive)
  useEffect(
    () => (isActive && view.current ? trapFocus(view.current, onEscape) : undefined),
    [isActive, onEscape],
  )
  return (
    <View
      ref={view}
      role="dialog"
      aria-modal
      tabIndex={-1}
      {...viewProps}
      style={[style, styles.noFocusRing]}
    />
  )
}

const styles = StyleSheet.create({ noFocusRing: { outlineStyle: 'solid', outlineWidth: 0 } })
